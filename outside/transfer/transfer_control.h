#pragma once

#include <QString>

/// Packs and unpacks zip archives and moves files over HTTP and HTTPS. Each call waits for its end and tells whether it
/// succeeded; a failed one leaves its target as it was. Trusted certificates, patience and the largest archive stand in
/// the section Transfer of `ini/outside.ini`.
class transfer_control
{
public:
    /// 0 HTTP, 1 SOCKS4, 2 SOCKS5, any other: no proxy.
    bool setproxyservertype(int kind, const QString &user, const QString &password);
    bool setproxyipport(const QString &host, int port);
    bool isservercanconnect(const QString &host, int port) const;

    bool addonefile(const QString &file, const QString &archive) const;
    bool extracefile(const QString &archive, const QString &folder, const QString &password) const;

    bool postfileto80andsavefile(const QString &host, int port, const QString &url_object, const QString &file,
                                 const QString &reply_file) const;
    bool postfiletosslandsavefile(const QString &host, int port, const QString &url_object, const QString &file,
                                  const QString &reply_file) const;
    bool gethttptofile(const QString &address, const QString &file) const;
    bool getssltofile(const QString &host, int port, const QString &url_object, const QString &file) const;

private:
    class request;

    struct proxy_server
    {
        int kind = -1;
        QString user {}, password {};
        QString host {};
        int port = 0;
    } proxy_;
};
