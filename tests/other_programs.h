#pragma once

#include "runtime/core/files.h"

#include <QDeadlineTimer>
#include <QFile>
#include <QThread>

/// Waits for a file that another program makes, whole at once; false when it does not come even on a very busy machine.
inline bool appears(const QString &file)
{
    for (const QDeadlineTimer patience(120'000); !rt::file_exists(file) && !patience.hasExpired();) QThread::msleep(5);
    return rt::file_exists(file);
}

/// Plays the desktop's browser while it lives, and notes what it is to open.
class fake_browser
{
public:
    fake_browser()
    {
        rt::write_file("xdg-open", "#!/bin/sh\ncd \"$VORN_HOME\" && printf %s \"$1\" >noted && /bin/mv noted opened\n");
        QFile::setPermissions(rt::path("xdg-open"), QFile::ReadOwner | QFile::ExeOwner);
        qputenv("PATH", QFile::encodeName(rt::path(".")) + ":" + usual_path_);
    }
    ~fake_browser() { qputenv("PATH", usual_path_); }
    fake_browser(const fake_browser &) = delete;

    /// The latest, once.
    QString opened() const
    {
        if (!appears("opened")) return "nothing";
        const QString what = QString::fromUtf8(rt::read_file("opened").value_or(""));
        rt::remove_file("opened");
        return what;
    }

private:
    const QByteArray usual_path_ = qgetenv("PATH");
};
