#include "ftcommon/transport/transfer_calls.h"

#include "ftcommon/helpers/please_wait.h"
#include "ftcommon/settings/nvo_profile.h"
#include "runtime/core/text.h"
#include "runtime/windows/dialogs.h"

static constexpr char download_failed[] = "文件下载失败！";

bool transfer_calls::call(const char *failure, bool ab_tip1, bool ab_tip2, const std::function<bool()> &method)
{
    return (ab_tip2 ? while_waiting(method) : method()) || refuse(failure, ab_tip1);
}

bool transfer_calls::refuse(const QString &reason, bool ab_tip)
{
    if (ab_tip) rt::message_box("错误信息", reason);
    return false;
}

int transfer_calls::port_number(const QString &port)
{
    const qint64 number = rt::to_integer(port);
    return std::in_range<int>(number) ? int(number) : 0;
}

bool transfer_calls::of_setproxyservertype(const QString &as_proxytype, const QString &as_proxyhost, const QString &as_proxyport,
                                           const QString &as_username, const QString &as_userpasswd, bool ab_tip1, bool ab_tip2)
{
    return call("代理方式连接服务器参数设置错误！", ab_tip1, ab_tip2, [&] {
        const bool takes_user = nvo_profile::of_proxy_get_state(as_proxytype) == 1;
        control_.setproxyservertype(nvo_profile::of_proxy_get_value(as_proxytype), takes_user ? as_username : "",
                                    takes_user ? as_userpasswd : "");
        return !nvo_profile::of_proxy_get_use(as_proxytype) || control_.setproxyipport(as_proxyhost, port_number(as_proxyport));
    });
}

bool transfer_calls::of_isservercanconnect(const QString &as_server, int al_port, bool ab_tip1, bool ab_tip2)
{
    return call("无法连接服务器！", ab_tip1, ab_tip2, [&] { return control_.isservercanconnect(as_server, al_port); });
}

bool transfer_calls::of_addonefile(const QString &as_surfilename, const QString &as_destfilename, bool ab_tip1, bool ab_tip2)
{
    return call("文件压缩失败！", ab_tip1, ab_tip2, [&] { return control_.addonefile(as_surfilename, as_destfilename); });
}

bool transfer_calls::of_extracefile(const QString &as_zipfile, const QString &as_extracedir, const QString &as_password, bool ab_tip1,
                                    bool ab_tip2)
{
    return call("文件解压失败！", ab_tip1, ab_tip2, [&] { return control_.extracefile(as_zipfile, as_extracedir, as_password); });
}

bool transfer_calls::of_postfileto80andsavefile(const QString &as_server, int al_port, const QString &as_urlobj, const QString &as_postfile,
                                                const QString &as_savefile, bool ab_tip1, bool ab_tip2)
{
    return call(exchange_failed, ab_tip1, ab_tip2,
                [&] { return control_.postfileto80andsavefile(as_server, al_port, as_urlobj, as_postfile, as_savefile); });
}

bool transfer_calls::of_postfiletosslandsavefile(const QString &as_server, int al_port, const QString &as_urlobj,
                                                 const QString &as_postfile, const QString &as_savefile, bool ab_tip1, bool ab_tip2)
{
    return call(exchange_failed, ab_tip1, ab_tip2,
                [&] { return control_.postfiletosslandsavefile(as_server, al_port, as_urlobj, as_postfile, as_savefile); });
}

bool transfer_calls::of_gethttptofile(const QString &as_url, const QString &as_filename, bool ab_tip1, bool ab_tip2)
{
    return call(download_failed, ab_tip1, ab_tip2, [&] { return control_.gethttptofile(as_url, as_filename); });
}

bool transfer_calls::of_getssltofile(const QString &as_server, int al_port, const QString &as_urlobj, const QString &as_savepathfilename,
                                     bool ab_tip1, bool ab_tip2)
{
    return call(download_failed, ab_tip1, ab_tip2,
                [&] { return control_.getssltofile(as_server, al_port, as_urlobj, as_savepathfilename); });
}
