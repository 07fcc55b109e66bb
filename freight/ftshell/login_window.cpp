#include "ftshell/login_window.h"

#include "ftcommon/suite/suite_users.h"
#include "runtime/core/text.h"
#include "runtime/database/transaction.h"
#include "runtime/windows/dialogs.h"

namespace {

constexpr int most_failures = 3;

/// What the window offers a user next time.
struct remembered
{
    bool id = false, password = false;
};

remembered read_flags(const QString &isidkl)
{
    if (rt::gbk_length(isidkl) != 2 || isidkl[0] != '1') return {};
    return {true, isidkl[1] == '1'};
}

/// Stored ones too: some may still end in a full-width blank.
QString as_id(const QString &text) { return rt::trim_invisible(text).toUpper(); }

bool tell_read_failure()
{
    rt::message_box("错误信息", "读取数据失败！");
    return false;
}

void tell_no_right_to_change() { rt::message_box("错误信息", "您的用户名或口令不正确,无权修改口令！"); }

} // namespace

login_window::login_window(rt::extent inside) : w_ancestor("w_welcome", "", inside, rt::window_kind::response, {.title_bar = false})
{
    open += [this] {
        cb_ok.disable();
        cb_modify.disable();
        post([this] { ue_open(); });
    };
    // clang-format off
    ddlb_userid.modified         += [this] { follow_id(); };
    ddlb_userid.selectionchanged += [this] { follow_id(); };
    ddlb_userid.losefocus        += [this] { look_again(); };
    cbx_yhid.clicked             += [this] {
        cbx_yhkl.set_checked(false);
        cbx_yhkl.enable(cbx_yhid.checked());
    };
    cb_ok.clicked     += [this] { log_in(); };
    cb_modify.clicked += [this] { begin_change(); };
    cb_cancel.clicked += [this] { cancel(); };
    // clang-format on
}

void login_window::ue_open()
{
    read_users();
    for (long row = 1; row <= ids_yhxx.row_count(); ++row) {
        const QString id = ids_yhxx.text(row, "yhid");
        if (!id.isEmpty() && read_flags(ids_yhxx.text(row, "isidkl")).id) ddlb_userid.add_item(id);
    }
    if (ddlb_userid.count() == 1) ddlb_userid.select(1);
    if (ddlb_userid.has_focus()) ddlb_userid.select_text();
    wf_modify_state();
}

void login_window::follow_id()
{
    read_users();
    wf_modify_state();
}

/// An id that was unknown a moment ago may have been added since.
void login_window::look_again()
{
    if (!cb_ok.is_enabled() && ids_yhxx.retrieve() > 0) wf_modify_state();
}

/// The boxes, the password and the buttons follow the id.
void login_window::wf_modify_state()
{
    const QString id = as_id(ddlb_userid.text());
    if (ddlb_userid.text() != id) ddlb_userid.set_text(id);
    const long user = ids_yhxx.find(1, ids_yhxx.row_count(), [&](const rt::row &row) { return as_id(row.text("yhid")) == id; });
    cb_ok.enable(user > 0);
    cb_modify.enable(user > 0);

    const remembered offered = read_flags(ids_yhxx.text(user, "isidkl"));
    cbx_yhid.set_checked(offered.id);
    cbx_yhkl.set_checked(offered.password);
    cbx_yhkl.enable(offered.id);
    QString password = ids_yhxx.text(user, "yhkl");
    if (offered.password && iuo_cmd.of_cipher_des(password)) sle_password.set_text(password);
}

void login_window::log_in()
{
    if (ib_modify && !wf_modify_passwd()) return;
    const long user = matching_user([this] { count_failure(); });
    if (user == 0) return;
    begin_session(ids_yhxx, user, sle_password.text());
    remember_choice(user);
    if (const int result = wf_run_system()) close_with(QString::number(result));
}

void login_window::count_failure()
{
    if (++ii_count > most_failures) {
        close_with("0");
        return;
    }
    rt::message_box("提示信息", "用户名和用户口令不正确，请重新输入！");
    ddlb_userid.set_focus();
}

/// The login goes on when this cannot be stored.
void login_window::remember_choice(long user)
{
    const bool id = cbx_yhid.checked(), password = id && cbx_yhkl.is_enabled() && cbx_yhkl.checked();
    ids_yhxx.set(user, "isidkl", QString(id ? "1" : "0") + (password ? "1" : "0"));
    save_users();
}

void login_window::begin_change()
{
    const auto refuse = [this] {
        tell_no_right_to_change();
        ddlb_userid.set_focus();
    };
    if (matching_user(refuse) == 0) return;
    show_change_state(true);
    sle_newpwd1.set_focus();
}

bool login_window::wf_modify_passwd()
{
    const QString wanted = sle_newpwd1.text();
    if (wanted != sle_newpwd2.text()) {
        rt::message_box("提示信息", "两次新口令输入不一致！");
        sle_newpwd1.set_focus();
        return false;
    }
    if (wanted.isEmpty()) { // who changed his mind keeps the old one
        show_change_state(false);
        return true;
    }
    cb_modify.enable();
    QString enciphered = wanted;
    const long user = matching_user(tell_no_right_to_change);
    if (user == 0 || !encipher(enciphered)) return false;

    ids_yhxx.set(user, "yhkl", enciphered);
    if (!save_users()) {
        rt::message_box("出错信息", "数据保存失败！");
        return false;
    }
    sle_password.set_text(wanted);
    return true;
}

void login_window::cancel()
{
    if (ib_modify)
        show_change_state(false);
    else
        close_with("0");
}

void login_window::show_change_state(bool on)
{
    ib_modify = on;
    cb_modify.enable(!on);
    for (rt::control *one : std::initializer_list<rt::control *> {&st_userid, &ddlb_userid, &st_password, &sle_password}) one->show(!on);
    for (rt::control *one : std::initializer_list<rt::control *> {&st_newpwd1, &sle_newpwd1, &st_newpwd2, &sle_newpwd2}) one->show(on);
}

long login_window::matching_user(const std::function<void()> &refuse)
{
    const QString id = as_id(ddlb_userid.text());
    QString password = sle_password.text();
    if (!encipher(password) || !read_users()) return 0;
    const long user = ids_yhxx.find(1, ids_yhxx.row_count(),
                                    [&](const rt::row &row) { return as_id(row.text("yhid")) == id && row.text("yhkl") == password; });
    if (user == 0) refuse();
    return user;
}

bool login_window::encipher(QString &password)
{
    const QString refusal = nvo_cipher::refusal_of(password);
    if (refusal.isEmpty()) return iuo_cmd.of_cipher_enc(password) || tell_read_failure();
    rt::message_box("错误信息", refusal);
    return false;
}

bool login_window::read_users() { return ids_yhxx.retrieve() >= 0 || tell_read_failure(); }

bool login_window::save_users() { return rt::save_all({&ids_yhxx}); }
