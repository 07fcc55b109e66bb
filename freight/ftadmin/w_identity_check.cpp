/*
 * Compares the typed password with the operator's own and reports the outcome through
 * close_with(): a match ends the window at once, the third wrong entry ends it as refused.
 */
#include "ftadmin/w_identity_check.h"

#include "ftcommon/suite/suite_users.h"
#include "runtime/database/transaction.h"
#include "runtime/windows/dialogs.h"

w_identity_check::w_identity_check(const QString &class_name)
    : w_ancestor(class_name, "", {1262, 628}, rt::window_kind::response, {.title_bar = false})
{
    // clang-format off
    cb_affirm.clicked += [this] { check_password(); };
    cb_cancel.clicked += [this] { close_with("0"); };
    // clang-format on
}

void w_identity_check::check_password()
{
    constexpr int tries = 3;
    if (is_own_password(sle_password.text())) {
        close_with("1");
        return;
    }
    // A failed read is not counted as a wrong entry.
    if (rt::sqlca.code == -1) return rt::message_box("错误信息", "读取数据失败！");
    sle_password.set_focus();
    st_msg.show();
    if (++ii_count == tries) close_with("0");
}
