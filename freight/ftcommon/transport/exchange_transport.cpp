#include "ftcommon/transport/exchange_transport.h"

#include "ftcommon/helpers/work_folder.h"

#include <QDir>

exchange_transport::exchange_transport(rt::host *where, const QString &own_name, const QString &folder, const QString &url_object)
    : transfer_calls(where, own_name), is_pathname(own_work_folder(folder)), is_urlobj(url_object)
{
}

QString exchange_transport::work_file(const QString &name) const
{
    make_work_folder(is_pathname);
    return is_pathname + "/" + name;
}

/// An archive can bring a folder of such a name, which would stand in the way of every later exchange.
void exchange_transport::remove_work_files(const QStringList &names)
{
    for (const QString &name : names)
        if (!rt::remove_file(work_file(name))) QDir(rt::path(work_file(name))).removeRecursively();
}

bool exchange_transport::prepare(bool ab_tip1, bool ab_tip2)
{
    return of_checkparameter(ab_tip1)
        && of_setproxyservertype(settings.proxy_type, settings.proxy_host, settings.proxy_port, settings.user_name, settings.password,
                                 ab_tip1, ab_tip2);
}

bool exchange_transport::reach(const QString &port, bool ab_tip1, bool ab_tip2)
{
    return prepare(ab_tip1, ab_tip2) && of_isservercanconnect(settings.host, port_number(port), ab_tip1, ab_tip2);
}

bool exchange_transport::of_downloadhttpfile(const QString &as_url, const QString &as_filename, bool ab_tip1, bool ab_tip2)
{
    return reach(settings.http_port, ab_tip1, ab_tip2) && of_gethttptofile(as_url, work_file(as_filename), ab_tip1, ab_tip2);
}

bool exchange_transport::of_downloadsslfile(const QString &as_filename, bool ab_tip1, bool ab_tip2)
{
    return reach(settings.ssl_port, ab_tip1, ab_tip2)
        && of_getssltofile(settings.host, port_number(settings.ssl_port), is_urlobj, work_file(as_filename), ab_tip1, ab_tip2);
}

bool exchange_transport::of_interactivehttpdata(const QString &as_uploadxml, const QString &as_uploadzip, const QString &as_downloadzip,
                                                const QString &as_downloaddir, bool ab_tip1, bool ab_tip2)
{
    return reach(settings.http_port, ab_tip1, ab_tip2) && of_addonefile(as_uploadxml, as_uploadzip, ab_tip1, ab_tip2)
        && of_postfileto80andsavefile(settings.host, port_number(settings.http_port), is_urlobj, as_uploadzip, as_downloadzip, ab_tip1,
                                      ab_tip2)
        && of_extracefile(as_downloadzip, as_downloaddir, "", ab_tip1, ab_tip2);
}

bool exchange_transport::of_interactivessldata(const QString &as_uploadxml, const QString &as_uploadzip, const QString &as_downloadzip,
                                               const QString &as_downloaddir, bool ab_tip1, bool ab_tip2)
{
    return reach(settings.ssl_port, ab_tip1, ab_tip2) && of_addonefile(as_uploadxml, as_uploadzip, ab_tip1, ab_tip2)
        && of_postfiletosslandsavefile(settings.host, port_number(settings.ssl_port), is_urlobj, as_uploadzip, as_downloadzip, ab_tip1,
                                       ab_tip2)
        && of_extracefile(as_downloadzip, as_downloaddir, "", ab_tip1, ab_tip2);
}
