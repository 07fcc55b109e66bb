#include "runtime/rows/definition.h"
#include "runtime/windows/registry.h"

namespace {

rt::definition d_systemerror()
{
    rt::definition form;
    form.background = rt::colour::button_face;
    form.detail.height = 1112;
    const auto add = [&form](const QString &label, const QString &column, int width, int y, int height) {
        const rt::edit_style edit = height > 56 ? rt::lines_edit() : rt::text_edit();
        form.columns.push_back(rt::text_column(column, width));
        form.detail.objects.push_back(rt::text_object(column + "_t", label, {101, y, 357, 56}, {.align = rt::alignment::right}));
        form.detail.objects.push_back(rt::field(column, {512, y, 1486, height}, {.border = rt::border::lowered, .edit = edit}));
    };
    // clang-format off
    add("错误代码：", "errornum",     10,  52,  56);
    add("错误信息：", "message",     255, 152, 144);
    add("对象名称：", "where",       255, 340,  56);
    add("部件名称：", "object",      255, 440,  56);
    add("所在事件：", "objectevent", 255, 540,  56);
    add("所在行号：", "line",        255, 640,  56);
    add("综合信息：", "detail",      255, 740, 336);
    // clang-format on
    return form;
}

const rt::registered<rt::definition> registration("d_systemerror", d_systemerror);

} // namespace
