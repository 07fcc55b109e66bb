#include "fthelp/w_cssz.h"

#include "globals.h"
#include "runtime/core/files.h"
#include "runtime/core/text.h"
#include "runtime/windows/dialogs.h"

static const rt::registered<w_cssz> registration("w_cssz");

namespace {

void tell_saved(bool saved) { rt::message_box(saved ? "提示信息" : "出错信息", saved ? "数据保存成功！" : "数据保存失败！"); }

} // namespace

w_cssz::w_cssz() : w_ancestor("w_cssz", "参数设置", {2309, 1452}, rt::window_kind::response)
{
    open += [this] {
        wf_select_backup();
        wf_select_internet();
        post([this] { ue_open(); });
    };
    // clang-format off
    closequery                       += [this] { return refuse_without_folder(); };
    cb_exit.clicked                  += [this] { close_window(); };
    cb_backup_browse.clicked         += [this] { browse(); };
    cb_backup_save.clicked           += [this] { save_backup_folder(); };
    ddlb_proxy_type.selectionchanged += [this] { enable_proxy_fields(); };
    cb_internet_save.clicked         += [this] { save_exchange_settings(); };
    cb_internet_test.clicked         += [this] { test_connection(); };
    // clang-format on
}

void w_cssz::ue_open()
{
    const QString *asked = parameter<QString>();
    if (!asked || !asked->startsWith("02")) return;
    tab_cssz.select(2);
    const std::size_t number = asked->right(2).toUInt();
    if (number > 0 && number < fields.size()) fields[number].control->set_focus();
}

int w_cssz::refuse_without_folder()
{
    if (rt::folder_exists(iuo_profile.of_vorn_read_backuppath()) || !iuo_profile.can_be_written()) return 0;
    tab_cssz.select(1);
    rt::message_box("提示信息", "请选择备份路径！");
    return 1;
}

// --- The backup folder

void w_cssz::wf_select_backup() { sle_backup.set_text(iuo_profile.of_vorn_read_backuppath()); }

void w_cssz::browse()
{
    sle_backup.set_focus();
    const QString chosen = rt::choose_folder("请选择备份路径", gs_sysdir);
    if (!rt::trim(chosen).isEmpty()) sle_backup.set_text(chosen);
}

void w_cssz::save_backup_folder()
{
    const QString folder = rt::trim(sle_backup.text());
    if (!rt::folder_exists(folder)) {
        rt::message_box("提示信息", "请选择备份路径！");
        return sle_backup.set_focus();
    }
    tell_saved(iuo_profile.of_vorn_write_backuppath(folder));
}

// --- The exchange server

void w_cssz::wf_select_internet()
{
    exchange_settings stored = exchange_settings::read(iuo_profile);
    stored.drop_unused();
    sle_internet_host.set_text(stored.host);
    em_internet_httpport.set_text(stored.http_port);
    em_internet_sslport.set_text(stored.ssl_port);
    iuo_profile.of_proxy_set_value(ddlb_proxy_type, stored.proxy_type);
    show_proxy(stored);
    enable_proxy_fields();
}

void w_cssz::show_proxy(const exchange_settings &settings)
{
    sle_proxy_host.set_text(settings.proxy_host);
    em_proxy_port.set_text(settings.proxy_port);
    sle_user_name.set_text(settings.user_name);
    sle_user_passwd.set_text(settings.password);
}

void w_cssz::enable_proxy_fields()
{
    const bool uses_server = iuo_profile.of_proxy_get_use(ddlb_proxy_type.text());
    const bool takes_user = iuo_profile.of_proxy_get_state(ddlb_proxy_type.text()) == 1;
    sle_proxy_host.enable(uses_server);
    em_proxy_port.enable(uses_server);
    sle_user_name.enable(takes_user);
    sle_user_passwd.enable(takes_user);
}

exchange_settings w_cssz::entered() const
{
    return {
        .host = rt::trim_invisible(sle_internet_host.text()),
        .http_port = em_internet_httpport.text().trimmed(),
        .ssl_port = em_internet_sslport.text().trimmed(),
        .proxy_type = ddlb_proxy_type.text().trimmed(),
        .proxy_host = rt::trim_invisible(sle_proxy_host.text()),
        .proxy_port = em_proxy_port.text().trimmed(),
        .user_name = rt::trim_invisible(sle_user_name.text()),
        .password = sle_user_passwd.text(),
    };
}

bool w_cssz::is_complete(const exchange_settings &settings)
{
    const exchange_setting missing = first_missing(settings);
    return missing == exchange_setting::none || refuse(missing, fields[std::size_t(missing)].request);
}

bool w_cssz::is_storable(const exchange_settings &settings)
{
    const exchange_setting strange = first_unstorable(settings);
    return strange == exchange_setting::none
        || refuse(strange, fields[std::size_t(strange)].caption->text().remove("：") + "含有无法识别的字符！");
}

bool w_cssz::refuse(exchange_setting which, const QString &message)
{
    rt::message_box("提示信息", message);
    fields[std::size_t(which)].control->set_focus();
    return false;
}

void w_cssz::save_exchange_settings()
{
    exchange_settings settings = entered();
    if (!is_complete(settings)) return;
    settings.drop_unused();
    if (!is_storable(settings)) return;
    show_proxy(settings);
    tell_saved(settings.write(iuo_profile));
}

/// With the settings as they stand on the page, saved or not.
void w_cssz::test_connection()
{
    const exchange_settings typed = entered();
    if (!is_complete(typed)) return;
    if (!ole_internet.of_setproxyservertype(typed.proxy_type, typed.proxy_host, typed.proxy_port, typed.user_name, typed.password, true))
        return;
    if (!server_answers(typed.host, typed.http_port)) return rt::message_box("错误信息", "使用普通端口号无法连接服务器！");
    if (!server_answers(typed.host, typed.ssl_port)) return rt::message_box("错误信息", "使用加密端口号无法连接服务器！");
    rt::message_box("提示信息", "恭喜，已成功连接服务器！");
}

bool w_cssz::server_answers(const QString &host, const QString &port)
{
    const rt::wait_pointer waiting;
    return ole_internet.of_isservercanconnect(host, ole_internet.port_number(port), false);
}
