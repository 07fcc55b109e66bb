#pragma once

#include "outside/server/certificate.h"
#include "outside/server/exchange_server.h"
#include "runtime/core/files.h"
#include "runtime/core/settings.h"

#include <QThread>

#include <gtest/gtest.h>

/// The exchange server on free loopback ports, in a thread of its own, since its clients block theirs. The settings of the
/// test's installation lead to it. Comes after the test's session; link `server`.
class running_server
{
public:
    running_server()
    {
        thread_.start();
        inside_.moveToThread(&thread_);
        in_its_thread([this] {
            server_ = std::make_unique<exchange_server>();
            EXPECT_EQ(server_->start(0, 0).toStdString(), "");
            http_port = server_->http_port();
            https_port = server_->https_port();
        });
        rt::make_folder("ini");
        set("Host", host);
        set("HttpPort", QString::number(http_port));
        set("SSLPort", QString::number(https_port));
        set("ProxyType", "直连");
    }

    ~running_server()
    {
        stop();
        thread_.quit();
        thread_.wait();
    }

    /// "KPXXSC=refuse:1", as the program takes it.
    void fault(const QString &fault)
    {
        in_its_thread([&] { EXPECT_TRUE(server_->add_fault(fault)); });
    }

    void stop()
    {
        in_its_thread([this] { server_.reset(); });
    }

    static void set(const QString &key, const QString &value) { EXPECT_TRUE(rt::write_setting("ini/config.ini", "VORN", key, value)); }
    static void set_transfer(const QString &key, const QString &value)
    {
        EXPECT_TRUE(rt::write_setting("ini/outside.ini", "Transfer", key, value));
    }

    const QString host = "127.0.0.1";
    int http_port = 0, https_port = 0;

private:
    template <class Work>
    void in_its_thread(Work work)
    {
        QMetaObject::invokeMethod(&inside_, work, Qt::BlockingQueuedConnection);
    }

    QThread thread_;
    QObject inside_;
    std::unique_ptr<exchange_server> server_;
};
