/*
 * Builds the form for one user from the definition of suite_users(), narrowed to a single id and
 * given seven rows of label and field. The caller sets the tab orders of id and type and the
 * password's format, so a window can fix those two fields or mask the password.
 */
#include "ftadmin/user_form.h"

#include "ftcommon/suite/suite_users.h"

rt::definition user_form(int id_tab, int type_tab, const QString &password_format)
{
    rt::definition form = suite_users();
    form.select += " WHERE yhid = :as_yhid";
    form.arguments = {{"as_yhid"}};
    form.detail.height = 1032;

    int y = 128;
    const auto line = [&](const QString &label, const QString &column, rt::cell_look look) {
        if (look.tab) {
            look.border = rt::border::lowered;
            look.background = rt::colour::window_background;
        }
        // The label is named after the column with _t added, as isenter_t, by which w_xtgl_czy.cpp
        // finds it.
        form.detail.objects.push_back(rt::text_object(column + "_t", label, {59, y, 722, 56}, {.align = rt::alignment::right}));
        form.detail.objects.push_back(rt::field(column, {864, y, 1175, 56}, look));
        // The rows start at 128, 264 and so on to 944; the last ends at 944 + 56 = 1000, inside
        // the height of 1032.
        y += 136;
    };
    // clang-format off
    line("用户ＩＤ：",               "yhid",    {.tab = id_tab, .edit = rt::upper_case_edit()});
    line("用户名称：",               "yhmc",    {.tab = 20, .edit = rt::text_edit()});
    line("用户口令：",               "yhkl",    {.tab = 30, .format = password_format, .edit = rt::password_edit(8)});
    line("用户类型：",               "yhlx",    {.tab = type_tab, .edit = user_types()});
    line("是否用回车代替Tab键：",    "isenter", {.tab = 50, .edit = enter_as_tab()});
    line("发票剩余张数提示（张）：", "fpsyzs",  {.tab = 60, .edit = rt::mask_edit("####")});
    line("报税剩余天数提示（天）：", "bssyts",  {.tab = 70, .edit = rt::mask_edit("####")});
    // clang-format on
    return form;
}
