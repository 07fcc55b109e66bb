#pragma once

#include "ftcommon/settings/exchange_settings.h"
#include "ftcommon/transport/transfer_calls.h"

/// What each program's `uo_internet` rests on: whole downloads and exchanges with the server of its settings. The
/// program reads and checks these; without a proxy type it goes straight to the server.
class exchange_transport : public transfer_calls
{
public:
    exchange_settings settings;

    /// Whether the settings are complete; `ab_tip` tells the operator what is missing.
    virtual bool of_checkparameter(bool ab_tip) = 0;

    /// Both save into the program's own folder.
    bool of_downloadhttpfile(const QString &as_url, const QString &as_filename, bool ab_tip1, bool ab_tip2 = false);
    bool of_downloadsslfile(const QString &as_filename, bool ab_tip1, bool ab_tip2 = false);

    /// Both zip the request, post it and unpack the reply.
    bool of_interactivehttpdata(const QString &as_uploadxml, const QString &as_uploadzip, const QString &as_downloadzip,
                                const QString &as_downloaddir, bool ab_tip1, bool ab_tip2 = false);
    bool of_interactivessldata(const QString &as_uploadxml, const QString &as_uploadzip, const QString &as_downloadzip,
                               const QString &as_downloaddir, bool ab_tip1, bool ab_tip2 = false);

protected:
    /// `folder` is the program's own, "temp/hub"; `url_object` the server's service, "/SkpDo".
    exchange_transport(rt::host *where, const QString &own_name, const QString &folder, const QString &url_object);

    static inline const QString is_uploadxml = "Upload.Xml", is_uploadzip = "Upload.Zip";
    static inline const QString is_downloadxml = "Download.Xml", is_downloadzip = "Download.Zip";
    const QString is_pathname, is_urlobj;

    /// The path of a file in the program's own folder, which is made when it is missing.
    QString work_file(const QString &name) const;
    void remove_work_files(const QStringList &names);

    /// Checks the settings and sets the proxy up.
    bool prepare(bool ab_tip1, bool ab_tip2);
    /// As `prepare`; the server must also answer at that port.
    bool reach(const QString &port, bool ab_tip1, bool ab_tip2);
};
