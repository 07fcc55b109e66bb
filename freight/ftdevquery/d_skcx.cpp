#include "runtime/rows/definition.h"
#include "runtime/windows/registry.h"

/// The four views of the tax-control disk. Every column is a text.
namespace {

using rt::alignment;

rt::cell_look bold(alignment align, rt::border border = rt::border::none, bool visible = true)
{
    return {.visible = visible, .align = align, .size = 10, .bold = true, .border = border, .one_line = true};
}

struct line
{
    QString column;
    int length;
    QString label;
    bool shown = true;
};

/// One labelled value under the other; `label` and `value` are the places of the first.
rt::definition form(rt::place label, rt::place value, int step, const std::vector<line> &lines)
{
    rt::definition made {.background = rt::colour::button_face, .detail = {1364}};
    for (const line &one : lines) {
        made.columns.push_back(rt::text_column(one.column, one.length));
        made.detail.objects.push_back(rt::text_object(one.column + "_t", one.label, label, bold(alignment::right, {}, one.shown)));
        made.detail.objects.push_back(rt::field(one.column, value, bold(alignment::left, rt::border::lowered, one.shown)));
        if (one.shown) value.y = label.y += step;
    }
    return made;
}

// clang-format off
rt::definition d_skcx_yhjbxx()
{
    return form({256, 140, 649, 72}, {951, 140, 1920, 72}, 160, {
        {"skpbh",     100, "税控盘编号："},
        {"nsrsbh",    100, "纳税人识别号："},
        {"nsrmc",     200, "纳税人名称："},
        {"nsrbm",     100, "纳税人编码："},
        {"zgswjg_dm", 100, "主管税务机关代码："},
        {"zgswjg_mc", 200, "主管税务机关名称："},
        {"qysj",      100, "启用时间："},
        {"qtkzxx",    200, "其他的控制信息："},
    });
}

rt::definition d_skcx_jksj()
{
    return form({101, 140, 1115, 72}, {1243, 140, 1733, 72}, 156, {
        {"kpzzrq",          100, "开票终止日期："},
        {"dzfpkpjexe",      100, "单张发票开票金额限额（元）："},
        {"zcfpljjexe",      100, "正数发票累计金额限额（元）：",         /*shown=*/false},
        {"tpljjexe",        100, "负数发票累计金额限额（元）：",         /*shown=*/false},
        {"mxsbbzyskmmybsf", 100, "发票明细报送标志与税控码密钥标识符：", /*shown=*/false},
        {"sbsjqsrq",        100, "数据报送起始日期："},
        {"sbsjzzrq",        100, "数据报送终止日期："},
        {"fplx",            100, "发票种类："},
        {"kxgnbz1",         200, "开负数发票时检查原发票是否存在："},
        {"kxgnbz2",         200, "开具发票时检查原子用户是否存在：",     /*shown=*/false},
        {"fpyjbz",          100, "发票验旧标志："},
        {"szsy",            100, "税种索引：",                           /*shown=*/false},
        {"tpxdts",          100, "开负数发票限定天数：",                 /*shown=*/false},
        {"kplx",            200, "开票类型："},
    });
}

rt::definition d_skcx_syzk()
{
    return form({87, 128, 1289, 64}, {1431, 128, 1582, 64}, 144, {
        {"qsrq",        100, "数据报送起始日期："},
        {"zzrq",        100, "当前日期："},
        {"zsfpje",      100, "所属期内已开具正数发票累计金额（元）："},
        {"fsfpje",      100, "所属期内已开具负数发票累计金额（元）："},
        {"zsfpfs",      100, "所属期内已开具正数发票份数："},
        {"fsfpfs",      100, "所属期内已开具负数发票份数："},
        {"zffpfs",      100, "所属期内作废发票份数："},
        {"space",       200, "税控盘中剩余空间："},
        {"curinvotype", 200, "当前发票类型："},
        {"curinvotemp", 600, "当前发票模板：", /*shown=*/false},
    });
}

const struct { const char *name, *label; int y, label_x, label_width, x, width; } section_totals[] = {
    {"t_wkfpdm", "当前未开发票代码：",    68,   64, 672,  777, 741},
    {"t_wkfphm", "当前未开发票号码：",   176,   64, 672,  777, 741},
    {"t_syfpzs", "当前剩余的发票总数：",  68, 1682, 736, 2455, 667},
    {"t_fpds",   "发票段数：",           176, 1682, 736, 2455, 667},
};

const struct { const char *name, *head_name, *head; int x, width; alignment align = alignment::centre; } section_columns[] = {
    {"xh",    "t_xh",     "序号",           50, 155},
    {"lgrq",  "t_lgrq",   "领购日期",      229, 434},
    {"lgry",  "t_lgry",   "领购人员",      686, 699, alignment::left},
    {"fpdm",  "t_fpdm",   "发票代码",     1408, 503},
    {"fphm",  "t_fpqshm", "发票起始号码", 1934, 389},
    {"fpfs",  "t_fpfs",   "发票份数",     2345, 389},
    {"fpsys", "t_syfps",  "剩余发票数",   2757, 389},
};
// clang-format on

rt::definition d_skcx_fpdxx()
{
    rt::definition list {.background = rt::colour::button_face, .header = {508}, .detail = {92}};
    std::vector<rt::object> &header = list.header.objects;
    for (const auto &one : section_totals) {
        const QString name = one.name;
        header.push_back(rt::text_object(name + "_1", one.label, {one.label_x, one.y, one.label_width, 72}, bold(alignment::right)));
        header.push_back(rt::text_object(name, {}, {one.x, one.y, one.width, 72}, bold(alignment::left, rt::border::lowered)));
    }
    header.push_back(rt::text_object("t_1", QString(76, '='), {32, 304, 3127, 72}, {.align = alignment::centre, .size = 12, .bold = true}));
    for (const auto &one : section_columns) {
        list.columns.push_back(rt::text_column(one.name, 200));
        header.push_back(rt::text_object(one.head_name, one.head, {one.x, 416, one.width, 72}, bold(alignment::centre)));
        list.detail.objects.push_back(rt::field(one.name, {one.x, 16, one.width, 64}, bold(one.align, rt::border::lowered)));
    }
    return list;
}

const rt::registered<rt::definition> views[] = {
    {"d_skcx_fpdxx", d_skcx_fpdxx},
    {"d_skcx_yhjbxx", d_skcx_yhjbxx},
    {"d_skcx_jksj", d_skcx_jksj},
    {"d_skcx_syzk", d_skcx_syzk},
};

} // namespace
