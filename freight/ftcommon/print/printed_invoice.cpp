#include "ftcommon/print/printed_invoice.h"

#include "ftcommon/invoice/invoice_tables.h"
#include "globals.h"

using rt::alignment;
using rt::place;

namespace {

constexpr int band_height = 2284;
const QString typewriter = "Courier New";

rt::cell_look small(alignment align = alignment::left) { return {.align = align, .one_line = true}; }
rt::cell_look large(alignment align = alignment::left) { return {.align = align, .face = typewriter, .size = 12, .one_line = true}; }

rt::object small_value(const QString &column, place at) { return rt::field(column, at, small()); }
rt::object large_value(const QString &column, place at, alignment align = alignment::left) { return rt::field(column, at, large(align)); }
rt::object small_text(const QString &name, place at, alignment align = alignment::left)
{
    return rt::text_object(name, "", at, small(align));
}
rt::object large_text(const QString &name, place at, alignment align = alignment::left)
{
    return rt::text_object(name, "", at, large(align));
}
rt::object sign(const QString &name, const QString &text, place at, int size)
{
    return rt::text_object(name, text, at, {.align = alignment::centre, .size = size});
}
rt::object caption(const QString &name, const QString &text, place at, alignment align = alignment::centre)
{
    return rt::text_object(name, text, at, {.align = align});
}

std::vector<rt::object> values()
{
    // clang-format off
    std::vector<rt::object> objects {
        rt::field("jddm", {146,  8, 677, 68}, {.size = 11}),
        rt::field("jdhm", {146, 88, 677, 68}, {.size = 11}),
        large_text("t_year",  {2921, 60, 165, 68}, alignment::centre),
        large_text("t_month", {3163, 60,  82, 68}, alignment::centre),
        large_text("t_day",   {3323, 60,  82, 68}, alignment::centre),
        sign("t_12", "年", {3095, 68, 59, 60}, 10),
        sign("t_15", "月", {3255, 68, 59, 60}, 10),
        sign("t_14", "日", {3415, 68, 59, 60}, 10),

        small_value("cyrmc",  { 530, 240, 1175, 56}),
        large_value("cyrsbh", { 567, 320, 1138, 76}),
        small_value("spfmc",  { 530, 468, 1175, 56}),
        large_value("spfsbh", { 567, 536, 1138, 76}),
        small_value("shrmc",  { 530, 696, 1175, 56}),
        large_value("shrsbh", { 567, 768, 1138, 76}),
        small_value("fhrmc",  {2222, 680, 1294, 56}),
        large_value("fhrsbh", {2286, 764, 1230, 76}),
        large_text("t_skm_01", {1865, 220, 1650, 76}),
        large_text("t_skm_02", {1865, 324, 1650, 76}),
        large_text("t_skm_03", {1865, 428, 1650, 76}),
        large_text("t_skm_04", {1865, 532, 1650, 76}),

        small_value("dz",    { 855,  896, 2661,  56}),
        rt::field("qtxm1",   {2359, 1004, 1157, 556}),

        large_text("t_hjje",  { 402, 1612, 800, 76}),
        large_text("t_slv",   {1390, 1612,  96, 72}, alignment::right),
        sign("t_slv0", "%",   {1490, 1612,  46, 72}, 12),
        large_text("t_se",    {1774, 1612, 535, 76}),
        large_value("jqbh",   {2665, 1612, 814, 76}, alignment::centre),
        rt::picture_object("p_rmb", ".\\image\\sign.bmp", {567, 1740, 69, 60}),
        small_text("t_jshj_dx", { 645, 1740, 1710, 56}),
        large_text("t_jshj_xx", {2642, 1732,  873, 76}),

        small_value("czch",      { 347, 1860,  855,  56}),
        small_value("ccdw",      {1522, 1860,  183,  56}),
        rt::field("bz",          {1847, 1848, 1669, 324}),
        small_value("zgswjg_mc", { 539, 1996, 1166,  56}),
        large_value("zgswjg_dm", { 567, 2088, 1138,  76}),
        small_value("skr",       { 393, 2208,  681,  56}),
        small_value("fhr",       {1376, 2208,  498,  56}),
        small_value("kpr",       {2121, 2208,  631,  56}),

        rt::field("kprq", {1001, 2828, 635, 76}, {.visible = false, .face = typewriter, .size = 12, .format = "yyyy年mm月dd日"}),
    };
    // clang-format on

    constexpr int columns[] = {151, 841, 1531}, lines = 6;
    constexpr int to_amount = 343;
    static_assert(gi_num_qtxm1 <= std::size(columns) * lines, "the paper has no room for so many fee items");
    for (int i = 0; i < 3; ++i) {
        const QString number = QString("0%1").arg(i + 1);
        objects.push_back(caption("t_fyxm_" + number, "费用项目", {columns[i], 1012, 338, 56}));
        objects.push_back(caption("t_fyje_" + number, "金额", {columns[i] + to_amount, 1012, 329, 56}));
    }
    for (int i = 0; i < gi_num_qtxm1; ++i) {
        const QString number = QString("%1").arg(i + 1, 2, 10, QChar('0'));
        const int x = columns[i % 3], y = 1092 + i / 3 * 80;
        objects.push_back(small_text("t_xmmc_" + number, {x, y, 338, 56}));
        objects.push_back(small_text("t_je_" + number, {x + to_amount, y, 329, 56}, alignment::right));
    }
    return objects;
}

std::vector<rt::object> captions()
{
    // clang-format off
    return {
        rt::text_object("t_bt", "货物运输业增值税专用发票", {1065, 8, 1399, 108}, {.align = alignment::centre, .size = 18, .bold = true}),
        rt::text_object("t_show", "作废", {3173, 236, 293, 144}, {.align = alignment::centre, .face = "华文中宋", .size = 20, .bold = true, .colour = rt::colour::dark_red}),
        caption("kprq_t",      "开票日期：",           {2629,   76, 274,  56}, alignment::right),
        caption("cyrmc_t",     "承运人及",             {  59,  228, 370,  56}),
        caption("cyrsbh_t",    "纳税人识别号",         {  59,  320, 370,  56}),
        caption("t_3",         "密 码 区",             {1723,  284,  64, 240}, alignment::right),
        caption("spfmc_t",     "实际受票方及",         {  59,  456, 370,  56}),
        caption("spfsbh_t",    "纳税人识别号",         {  59,  548, 370,  56}),
        caption("shrmc_t",     "收货人及",             {  59,  680, 370,  56}),
        caption("shrsbh_t",    "纳税人识别号",         {  59,  772, 370,  56}),
        caption("fhrmc_t",     "发货人及",             {1737,  680, 366,  56}),
        caption("fhrsbh_t",    "纳税人识别号",         {1737,  772, 366,  56}),
        caption("dz_t",        "起运地、经由、到达地", {  59,  896, 640,  56}),
        caption("t_1",         "费用项目及金额",       {  50, 1108,  59, 340}),
        caption("t_2",         "运输货物信息",         {2245, 1140,  59, 288}),
        caption("t_5",         "合计金额",             {  59, 1620, 233,  56}),
        caption("t_6",         "税率",                 {1234, 1620, 110,  56}),
        caption("t_7",         "税额",                 {1577, 1620, 119,  56}),
        caption("jqbh_t",      "机器编号",             {2341, 1620, 233,  56}),
        caption("t_8",         "价税合计(大写)",       {  50, 1740, 389,  56}),
        caption("t_4",         "（小写）",             {2359, 1740, 224,  56}),
        caption("czch_t",      "车种车号",             {  59, 1860, 233,  56}, alignment::right),
        caption("ccdw_t",      "车船吨位",             {1234, 1860, 233,  56}),
        caption("bz_t",        "备  注",               {1723, 1936,  64, 152}),
        caption("zgswjg_mc_t", "主管税务机关",         {  59, 2000, 370,  56}),
        caption("zgswjg_dm_t", "及代码",               {  59, 2092, 370,  56}),
        caption("skr_t",       "收款人：",             {  96, 2208, 242,  56}),
        caption("fhr_t",       "复核人：",             {1079, 2208, 242,  56}),
        caption("kpr_t",       "开票人：",             {1833, 2208, 242,  56}),
        caption("t_11",        "承运人： （章）",      {2597, 2208, 411,  56}, alignment::left),
    };
    // clang-format on
}

/// `l_1` to `l_33`; the first four are the frame.
std::vector<rt::object> ruling()
{
    struct line
    {
        int x1, y1, x2, y2;
    };
    // clang-format off
    const line lines[] = {
        {  32,  180, 3520,  180}, {  32, 2192, 3525, 2192}, {  32,  176,   32, 2192}, {3525,  180, 3525, 2192},
        {  37,  416, 1710,  416}, {  37,  636, 3525,  636}, {  37,  864, 3525,  864}, {  37,  972, 3525,  972},
        {  37, 1576, 3525, 1576}, {  37, 1712, 3525, 1712}, {  37, 1816, 3525, 1816}, {  37, 1952, 1710, 1952},
        { 448,  184,  448,  864}, {1710,  184, 1710,  864}, {1801,  184, 1801,  636}, {2121,  640, 2121,  864},
        { 119,  976,  119, 1576}, {2226,  976, 2226, 1576}, {2313,  976, 2313, 1712}, { 311, 1580,  311, 1712},
        {1207, 1580, 1207, 1712}, {1362, 1580, 1362, 1712}, {1554, 1580, 1554, 1712}, {1710, 1580, 1710, 1712},
        {2592, 1580, 2592, 1712}, { 448, 1716,  448, 1816}, { 311, 1820,  311, 1952}, {1207, 1820, 1207, 1952},
        {1486, 1820, 1486, 1952}, { 448, 1956,  448, 2192}, {1710, 1820, 1710, 2192}, {1801, 1820, 1801, 2192},
        { 718,  868,  718,  976},
    };
    // clang-format on
    std::vector<rt::object> objects;
    for (const line &one : lines) {
        const bool frame = objects.size() < 4;
        objects.push_back(rt::line_object(QString("l_%1").arg(objects.size() + 1), {one.x1, one.y1, one.x2 - one.x1, one.y2 - one.y1},
                                          {.pen = frame ? 2 : 1, .dotted = true}));
    }
    return objects;
}

/// Below the band, until a form is lowered.
std::vector<rt::object> strip()
{
    // clang-format off
    return {
        rt::text_object("t_jddm", "", {453, 2476, 594, 84}, {.face = typewriter, .size = 14}),
        rt::text_object("t_9", "No.", {2505, 2476, 169, 84}, {.face = typewriter, .size = 14}),
        rt::text_object("t_jdhm", "", {2697, 2476, 594, 84}, {.face = typewriter, .size = 14}),
        rt::text_object("t_10", "此联不作报销、扣税凭证使用", {1358, 2644, 850, 60}, {.face = "楷体_GB2312", .size = 10}),
    };
    // clang-format on
}

void remove(rt::definition &invoice, const QStringList &names)
{
    std::erase_if(invoice.detail.objects, [&](const rt::object &one) { return names.contains(one.name); });
}

} // namespace

rt::definition printed_invoice(invoice_paper paper)
{
    rt::definition invoice = invoice_table();
    invoice.background = rt::colour::white;
    invoice.detail = {band_height, values()};
    const auto add = [&](std::vector<rt::object> objects, bool visible) {
        for (rt::object &one : objects) {
            one.look.visible = visible;
            invoice.detail.objects.push_back(std::move(one));
        }
    };
    add(ruling(), paper == invoice_paper::plain);
    add(captions(), paper == invoice_paper::plain);
    add(strip(), false);
    return invoice;
}

rt::definition lowered(rt::definition invoice)
{
    constexpr int by = 144;
    const bool plain_paper = invoice.find("t_bt")->look.visible;
    for (rt::object &one : invoice.detail.objects)
        if (one.at.y < band_height) one.at.y += by;
    invoice.detail.height = band_height + 148;
    invoice.find("t_bt")->at.y = 12;
    invoice.find("t_show")->at = {974, 152, 293, 144};
    invoice.find("t_10")->look = {};
    invoice.find("t_10")->at = {1335, 216, 850, 56};
    for (const char *name : {"t_jddm", "t_9", "t_jdhm"}) invoice.find(name)->at.y = 32;
    for (const char *name : {"t_jddm", "t_9", "t_jdhm", "t_10"}) invoice.find(name)->look.visible = plain_paper;
    return invoice;
}

rt::definition with_wide_date(rt::definition invoice)
{
    struct wide
    {
        const char *name;
        int x, width, height, size;
    };
    for (const wide &one : {wide {"t_year", 2921, 183, 76, 12},
                            {"t_month", 3182, 91, 76, 12},
                            {"t_day", 3351, 91, 76, 12},
                            {"t_12", 3104, 69, 60, 11},
                            {"t_15", 3287, 69, 60, 11},
                            {"t_14", 3447, 69, 60, 11}}) {
        rt::object &changed = *invoice.find(one.name);
        changed.at = {one.x, changed.at.y, one.width, one.height};
        changed.look.align = alignment::left;
        changed.look.size = one.size;
    }
    return invoice;
}

rt::definition with_whole_date(rt::definition invoice, place date)
{
    remove(invoice, {"t_year", "t_12", "t_month", "t_15", "t_day", "t_14", "t_slv0"});
    invoice.find("kprq")->at = date;
    invoice.find("kprq")->look.visible = true;
    invoice.find("t_slv")->look.align = alignment::centre;
    invoice.find("t_10")->look.visible = false;
    return invoice;
}

rt::definition with_places(rt::definition invoice, const std::vector<placed_object> &places)
{
    for (const auto &[name, at] : places) invoice.find(name)->at = at;
    return invoice;
}
