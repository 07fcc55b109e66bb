#pragma once

#include "runtime/core/files.h"

#include <QDeadlineTimer>
#include <QDir>
#include <QHash>
#include <QProcess>
#include <QStandardPaths>
#include <QTemporaryDir>
#include <QThread>

#include <cups/cups.h>
#include <gtest/gtest.h>

#include <csignal>
#include <sys/prctl.h>

/// A real print scheduler of the test's own, with the user's print settings beside it. Its queues are paused, so what they take
/// stays to be looked at. One a process: the programs' client library asks but once where the scheduler is.
class running_spooler
{
public:
    /// The laser printer has two trays and leaves the edges blank; "closed" takes no job, "others" none of this user.
    static constexpr char laser[] = "laser", closed[] = "closed", others[] = "others", spare[] = "spare";

    running_spooler()
    {
        for (const char *part : {"ppd", "spool", "cache", "state", "home"}) EXPECT_TRUE(QDir(root_).mkpath(part));
        EXPECT_TRUE(QFile::link(root_, root_ + "/home/.cups")); // newer clients keep root's settings beside the scheduler's
        qputenv("CUPS_SERVER", socket_.toUtf8());
        qputenv("CUPS_SERVERROOT", root_.toUtf8());
        qputenv("HOME", (root_ + "/home").toUtf8());
        qputenv("DBUS_SYSTEM_BUS_ADDRESS", "unix:path=/nowhere"); // through which it would find the network's printers

        const QString program = QStandardPaths::findExecutable("cupsd", {"/usr/sbin", UNPACKED_SCHEDULER "/usr/sbin"});
        const QString parts = QFileInfo(program).dir().filePath("..");
        rt::write_text(root_ + "/cups-files.conf",
                       QString("ServerRoot %1\nServerBin %2/lib/cups\nDataDir %2/share/cups\nCacheDir %1/cache\n"
                               "StateDir %1/state\nRequestRoot %1/spool\nPrintcap %1/printcap\n"
                               "AccessLog %1/log\nErrorLog %1/log\nPageLog %1/log\n")
                           .arg(root_, parts));
        rt::write_text(root_ + "/cupsd.conf", "Listen " + socket_ + "\nBrowsing No\n<Policy default>\n<Limit All>\n</Limit>\n</Policy>\n");
        rt::write_text(root_ + "/printers.conf", queue(laser, "Accepting Yes") + queue(closed, "Accepting No")
                                                     + queue(others, "Accepting Yes\nAllowUser somebody_else")
                                                     + queue(spare, "Accepting Yes"));
        rt::write_text(root_ + "/ppd/laser.ppd", laser_driver);

        scheduler_.setChildProcessModifier([] { ::prctl(PR_SET_PDEATHSIG, SIGTERM); });
        scheduler_.start(program, {"-f", "-c", root_ + "/cupsd.conf", "-s", root_ + "/cups-files.conf"});
        EXPECT_TRUE(scheduler_.waitForStarted()) << "there is no cupsd; ./test gets one";
        for (QDeadlineTimer patience(30'000); !answers() && !patience.hasExpired();) QThread::msleep(5);
    }

    ~running_spooler()
    {
        scheduler_.terminate();
        scheduler_.waitForFinished();
    }

    struct job
    {
        QString document;                ///< the file that was printed
        QHash<QString, QString> options; ///< all that the scheduler knows of the job
    };

    /// What has come in since the last call.
    std::vector<job> new_jobs()
    {
        ipp_t *request = ippNewRequest(IPP_OP_GET_JOBS);
        ippAddString(request, IPP_TAG_OPERATION, IPP_TAG_URI, "printer-uri", nullptr, "ipp://localhost/");
        ippAddString(request, IPP_TAG_OPERATION, IPP_TAG_KEYWORD, "requested-attributes", nullptr, "all");
        ippAddInteger(request, IPP_TAG_OPERATION, IPP_TAG_INTEGER, "first-job-id", seen_ + 1);
        ipp_t *answer = cupsDoRequest(CUPS_HTTP_DEFAULT, request, "/");
        std::vector<job> jobs;
        bool inside = false;
        for (ipp_attribute_t *one = ippFirstAttribute(answer); one; one = ippNextAttribute(answer)) {
            const bool of_job = ippGetGroupTag(one) == IPP_TAG_JOB;
            if (of_job && !inside) jobs.emplace_back();
            inside = of_job;
            if (!of_job) continue;
            char text[1000];
            ippAttributeString(one, text, sizeof text);
            jobs.back().options.insert(ippGetName(one), QString::fromUtf8(text));
        }
        ippDelete(answer);
        for (job &one : jobs) {
            const int number = one.options["job-id"].toInt();
            one.document = QString("%1/spool/d%2-001").arg(root_).arg(number, 5, 10, QChar('0'));
            seen_ = std::max(seen_, number);
        }
        return jobs;
    }

    static void remove(const QString &printer)
    {
        ipp_t *request = ippNewRequest(IPP_OP_CUPS_DELETE_PRINTER);
        ippAddString(request, IPP_TAG_OPERATION, IPP_TAG_URI, "printer-uri", nullptr, qPrintable("ipp://localhost/printers/" + printer));
        ippDelete(cupsDoRequest(CUPS_HTTP_DEFAULT, request, "/admin/"));
        EXPECT_EQ(cupsLastError(), IPP_STATUS_OK) << cupsLastErrorString();
    }

    /// What holds for all programs of this user.
    QByteArray users_options() const { return rt::read_file(root_ + "/home/.cups/lpoptions").value_or(""); }
    /// Whether the user's options can be stored: while not, a folder stands in their place.
    void let_store_options(bool on) const
    {
        const QString place = root_ + "/home/.cups/lpoptions";
        EXPECT_TRUE(on ? QDir().rmdir(place) : rt::remove_file(place) && rt::make_folder(place));
    }

private:
    bool answers() const
    {
        http_t *connected = httpConnect2(qPrintable(socket_), 0, nullptr, AF_UNSPEC, HTTP_ENCRYPTION_NEVER, 1, 1000, nullptr);
        httpClose(connected);
        return connected;
    }

    static QString queue(const QString &name, const QString &more)
    {
        return "<Printer " + name + ">\nDeviceURI file:/dev/null\nState Stopped\n" + more + "\n</Printer>\n";
    }

    static constexpr char laser_driver[] = R"(*PPD-Adobe: "4.3"
*NickName: "Laser"
*cupsFilter: "application/pdf 0 -"
*OpenUI *PageSize: PickOne
*DefaultPageSize: A4
*PageSize A4/A4: ""
*PageSize A5/A5: ""
*CloseUI: *PageSize
*ImageableArea A4: "18 36 577 806"
*ImageableArea A5: "18 36 402 559"
*PaperDimension A4: "595 842"
*PaperDimension A5: "420 595"
*OpenUI *InputSlot/Tray: PickOne
*DefaultInputSlot: Upper
*InputSlot Upper/Upper tray: ""
*InputSlot Lower/Lower tray: ""
*CloseUI: *InputSlot
*OpenUI *Resolution/Resolution: PickOne
*DefaultResolution: 600dpi
*Resolution 300dpi/300 dpi: ""
*Resolution 600dpi/600 dpi: ""
*CloseUI: *Resolution
)";

    const QTemporaryDir folder_ {"/tmp/spooler-XXXXXX"}; // where an installed scheduler may write, too
    const QString root_ = folder_.path(), socket_ = root_ + "/socket";
    QProcess scheduler_;
    int seen_ = 0;
};
