// The exchange server as a program, for developers, tests and demonstrations.

#include "outside/server/exchange_server.h"

#include <QCommandLineParser>
#include <QCoreApplication>
#include <QLoggingCategory>

#include <cstdio>

// Reads the options, starts the server and hands control to Qt's event loop. Whatever is wrong
// with the options is gathered in one flag, so the help text appears once, however many mistakes
// there are, and the exit code is 2. A server that can't start gives its reason and the exit code
// 1.
int main(int argc, char **argv)
{
    QCoreApplication application(argc, argv);
    QLoggingCategory::setFilterRules("qt.httpserver=false");
    QCommandLineParser given;
    given.addOptions({{"http", "The plain port; 0 takes any free one.", "PORT", QString::number(exchange_server::usual_http_port)},
                      {"https", "The encrypted port.", "PORT", QString::number(exchange_server::usual_https_port)},
                      {"packages", "Where the upgrade packages lie.", "FOLDER", "office/packages"},
                      {"fault", "What goes wrong with a message's id, index, package or *.", "NAME=FAULT[:TIMES]"}});
    bool is_understood = given.parse(application.arguments()) && given.positionalArguments().isEmpty();
    // Text that is no 16-bit number, such as 70000, clears the flag and yields 0. Both ports must
    // therefore be read before the flag is tested.
    const auto port = [&](const char *option) {
        bool is_port = false;
        const quint16 number = given.value(option).toUShort(&is_port);
        is_understood &= is_port;
        return number;
    };
    const quint16 http = port("http"), https = port("https");
    exchange_server server(given.value("packages"));
    for (const QString &fault : given.values("fault")) is_understood &= server.add_fault(fault);
    if (!is_understood) {
        std::fputs(qPrintable(given.helpText()), stderr);
        return 2;
    }

    if (const QString reason = server.start(http, https); !reason.isEmpty()) {
        std::fprintf(stderr, "%s\n", qUtf8Printable(reason));
        return 1;
    }
    std::printf("http %d https %d\n", server.http_port(), server.https_port());
    // Output into a pipe is held back until its buffer is full, so without this a waiting program
    // would not see the ports.
    std::fflush(stdout);
    return application.exec();
}
