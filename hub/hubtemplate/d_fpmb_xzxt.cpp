#include "runtime/rows/definition.h"
#include "runtime/windows/registry.h"

namespace {

/// The installed issuing programs.
rt::definition d_fpmb_xzxt()
{
    rt::definition programs;
    programs.columns = {
        rt::text_column("fplx", 20),     rt::text_column("name", 200), rt::text_column("taxapp", 20), rt::text_column("version", 20),
        rt::text_column("database", 20), rt::text_column("table", 20), rt::text_column("path", 200),  rt::text_column("xzbz", 1),
    };
    programs.background = rt::colour::button_face;
    const rt::cell_look hidden {.visible = false};
    // clang-format off
    rt::lay_out_list(programs, {
        {"序号",           "compute_serial", 183,  {.align = rt::alignment::centre}, rt::row_number},
        {"选择",           "xzbz",           183,  {.tab = 10, .align = rt::alignment::centre, .edit = rt::check_edit()}},
        {"发票种类",       "name",           1769},
        {"发票类型",       "fplx",           270,  hidden},
        {"税务应用",       "taxapp",         270,  hidden},
        {"程序版本信息",   "version",        375,  hidden},
        {"数据库版本信息", "database",       439,  hidden},
        {"数据表版本信息", "table",          430,  hidden},
        {"文件路径",       "path",           279,  hidden},
    });
    // clang-format on
    return programs;
}

const rt::registered<rt::definition> registration("d_fpmb_xzxt", d_fpmb_xzxt);

} // namespace
