/*
 * Starts tinyproxy or microsocks as a child process on a loopback port and holds the caller until
 * that port takes connections, so a test can use the proxy as soon as it has the object. The two
 * factories pick the port and the arguments, the private constructor launches and waits, and the
 * destructor kills the process and reaps it.
 */
#pragma once

#include "outside/transfer/transfer_control.h"
#include "runtime/core/files.h"

#include <QDeadlineTimer>
#include <QProcess>
#include <QThread>

#include <gtest/gtest.h>

#include <netinet/in.h>
#include <unistd.h>

/// A real proxy server on a free loopback port, for as long as this lives.
class running_proxy
{
public:
    static constexpr char user[] = "clerk";

    /// `more` is a line of its configuration.
    static running_proxy http(const QString &more = {})
    {
        const int port = free_port();
        const QString file = rt::path(QString("proxy%1.conf").arg(port));
        rt::write_text(file, QString("Listen 127.0.0.1\nPort %1\nTimeout 60\n%2\n").arg(port).arg(more));
        return running_proxy(port, "tinyproxy", {"-d", "-c", file});
    }

    static running_proxy socks5(bool wants_login)
    {
        const int port = free_port();
        const QStringList login {"-u", user, "-P", "secret"};
        return running_proxy(port, "microsocks",
                             QStringList {"-i", "127.0.0.1", "-p", QString::number(port)} + (wants_login ? login : QStringList()));
    }

    ~running_proxy()
    {
        process_.kill();
        process_.waitForFinished();
    }

    const int port;

private:
    // QProcess can be neither copied nor moved, so the factories have to return this constructor's
    // result directly, built in the caller's object.
    running_proxy(int at, const QString &program, const QStringList &arguments) : port(at)
    {
        process_.setStandardOutputFile(QProcess::nullDevice());
        process_.setStandardErrorFile(QProcess::nullDevice());
        process_.start(program, arguments);
        EXPECT_TRUE(process_.waitForStarted()) << program.toStdString();
        // Tries a connection every 10 ms, for 30 seconds at most, since a started process need not
        // be listening yet.
        for (QDeadlineTimer patience(30'000); !transfer_control().isservercanconnect("127.0.0.1", port) && !patience.hasExpired();)
            QThread::msleep(10);
    }

    /// Not one of those that the system gives away by itself: another program could have it before the proxy does.
    static int free_port()
    {
        // The search begins at a port derived from the process id, so that tests run side by side
        // tend to start apart: id 12345 gives 20000 + 2345 = 22345.
        constexpr int first = 20'000, count = 10'000;
        for (int port = first + ::getpid() % count;; ++port) {
            sockaddr_in address {};
            address.sin_family = AF_INET;
            address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
            address.sin_port = htons(uint16_t(port));
            const int probe = ::socket(AF_INET, SOCK_STREAM, 0);
            const bool is_free = ::bind(probe, reinterpret_cast<sockaddr *>(&address), sizeof address) == 0;
            ::close(probe);
            if (is_free) return port;
        }
    }

    QProcess process_;
};
