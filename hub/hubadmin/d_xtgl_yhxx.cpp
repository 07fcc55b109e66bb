/*
 * Builds the user list and registers it along with two variants of one user form, for adding and
 * for changing. The list takes its SELECT from suite_users() and adds its own filter and layout.
 */
#include "ftadmin/user_form.h"
#include "ftcommon/suite/suite_users.h"
#include "runtime/windows/registry.h"

/// The list of users, and the forms in which one is added and changed.
namespace {

/// The users of one type, or with "0" of all.
rt::definition user_list()
{
    rt::definition list = suite_users();
    // This is appended as text, so the SELECT of suite_users() must end where a WHERE can follow.
    // With 1 the first test picks the rows whose yhlx is 1; with 0 the second test holds for each
    // row, whatever its type.
    list.select += " WHERE yhlx = :as_yhlx OR :as_yhlx = '0'";
    list.arguments = {{"as_yhlx"}};
    list.background = rt::colour::window_background;
    using enum rt::alignment;
    // clang-format off
    rt::lay_out_list(list, {
        {"行号",                   "compute_serial", 133, {.align = centre}, rt::row_number},
        {"选择",                   "xzbz",           133, {.tab = 10, .align = centre, .edit = rt::check_edit()}},
        {"用户ＩＤ",               "yhid",           398, {.align = centre}},
        {"用户名称",               "yhmc",           425},
        {"用户类型",               "yhlx",           238, {.align = centre, .edit = user_types()}},
        {"是否用回车键代替Tab键",  "isenter",        576, {.align = centre, .edit = enter_as_tab()}},
        {"发票剩余张数提示（张）", "fpsyzs",         603, {.align = right}},
        {"报税剩余天数提示（天）", "bssyts",         608, {.align = right}},
        {"用户口令",               "yhkl",           256, {.visible = false}},
        {"是否显示用户ＩＤ和名称", "isidkl",         658, {.visible = false}},
    });
    // clang-format on
    return list;
}

const rt::registered<rt::definition> list("d_xtgl_yhxx_show", user_list);
const rt::registered<rt::definition> add_form("d_xtgl_yhxx_register", [] { return user_form(10, 40, ""); });
const rt::registered<rt::definition> change_form("d_xtgl_yhxx_modify", [] { return user_form(0, 0, "*********"); });

} // namespace
