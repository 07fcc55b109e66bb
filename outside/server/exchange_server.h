#pragma once

#include <QString>

#include <memory>

/// The tax office online, on 127.0.0.1 alone: business messages and upgrade packages over HTTP and HTTPS. It needs the
/// event loop of the thread that made it.
class exchange_server
{
public:
    static constexpr quint16 usual_http_port = 8080, usual_https_port = 8443;

    explicit exchange_server(const QString &packages = "office/packages");
    ~exchange_server();

    /// Port 0 takes any free one. Gives the reason when the server can't start, else "".
    QString start(quint16 http, quint16 https);
    int http_port() const;
    int https_port() const;

    /// "NAME=FAULT" or "NAME=FAULT:TIMES", where NAME is a message's id, "index", "package" or "*". False when it is neither.
    bool add_fault(const QString &fault);

private:
    class listener;
    std::unique_ptr<listener> listener_;
};
