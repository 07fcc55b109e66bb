#pragma once

#include "runtime/windows/application.h"

#include <cstdio>
#include <unistd.h>

/// Ends the program with a word on what went wrong.
inline void expect(bool done, const QString &what, const QString &reason = {})
{
    if (!done) throw rt::runtime_error(1, what + (reason.isEmpty() ? "" : ": " + reason));
}

/// Runs a program that works through the suite's libraries without a window.
inline int run_sample_program(int argc, char **argv, std::function<void()> work)
{
    constexpr int patience_seconds = 300;
    qputenv("QT_QPA_PLATFORM", "offscreen");
    ::alarm(patience_seconds); // nobody sees a message box here, nor answers it

    rt::application program("sample");
    program.open += [&work] {
        work();
        rt::halt();
    };
    program.systemerror += [] {
        std::fprintf(stderr, "%s\n", rt::error.text.toUtf8().constData());
        std::_Exit(EXIT_FAILURE);
    };
    return program.run(argc, argv);
}
