#include "tests/end_to_end/virtual_screen.h"

#include <QDeadlineTimer>
#include <QDir>
#include <QTemporaryFile>
#include <QThread>

#include <csignal>
#include <optional>
#include <stdexcept>
#include <sys/prctl.h>

namespace {

constexpr int patience_ms = 120'000, step_ms = 20;

/// Asks again and again; false when it does not come true even in the time that a very busy machine needs.
bool comes_true(const std::function<bool()> &condition)
{
    for (const QDeadlineTimer patience(patience_ms); !patience.hasExpired(); QThread::msleep(step_ms))
        if (condition()) return true;
    return false;
}

/// How often each thread of these processes has run; nothing while one works, or waits for a processor or a file.
std::optional<QByteArray> naps_of(const QStringList &processes)
{
    QByteArray naps;
    for (const QString &process : processes) {
        const QDir threads("/proc/" + process + "/task");
        for (const QString &thread : threads.entryList(QDir::Dirs | QDir::NoDotAndDotDot)) {
            QFile file(threads.filePath(thread + "/status"));
            const QByteArray status = file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
            if (!status.contains("State:\tS") && !status.contains("State:\tZ")) return {};
            naps += status.mid(status.indexOf("voluntary_ctxt_switches"));
        }
    }
    return naps;
}

/// The usual ones, but as GNOME's window manager does, it forgets that a window shall come up maximised.
struct forgetful_rules : QTemporaryFile
{
    forgetful_rules()
    {
        QFile usual("/etc/xdg/openbox/rc.xml");
        if (!usual.open(QIODevice::ReadOnly) || !open()) throw std::runtime_error("the window manager has no rules");
        const QByteArray end = "</applications>", rule = "<application type=\"normal\"><maximized>no</maximized></application>";
        write(usual.readAll().replace(end, rule + end));
        close();
    }
};

} // namespace

virtual_screen::virtual_screen()
{
    // Without "-r" a key repeats itself when the hands are held up between pressing and releasing it. The smart scheduler
    // sometimes leaves its timer running.
    start(display, "Xvfb", {"-displayfd", "1", "-screen", "0", "1366x768x24", "-nolisten", "tcp", "-noreset", "-r", "-dumbSched"});
    const bool is_up = comes_true([this] { return display.waitForReadyRead(100) && display.canReadLine(); });
    if (!is_up) throw std::runtime_error("there is no display: " + display.readAllStandardError().toStdString());
    number = ":" + display.readLine().trimmed();

    const forgetful_rules rules;
    start(window_manager, "openbox", {"--config-file", rules.fileName()});
    wait_until([this] { return !run("xdotool", {"get_num_desktops"}).isEmpty(); }, "the window manager does not start");
    run("xdotool", {"mousemove", "0", "600"}); // where no window or list opens under it
    wait_for_rest();
}

virtual_screen::~virtual_screen()
{
    for (QProcess *one : {&window_manager, &display}) {
        one->terminate();
        one->waitForFinished();
    }
}

/// That of GNOME's Wayland session, where the programs are to take the X11 display all the same.
QProcessEnvironment virtual_screen::environment() const
{
    QProcessEnvironment found = QProcessEnvironment::systemEnvironment();
    found.insert("DISPLAY", number);
    found.insert("WAYLAND_DISPLAY", "none");
    found.insert("XDG_CURRENT_DESKTOP", "GNOME");
    found.remove("QT_QPA_PLATFORM");
    found.insert("QT_IM_MODULE", "compose"); // no input method of the machine's own
    return found;
}

void virtual_screen::start(QProcess &program, const QString &name, const QStringList &words)
{
    program.setChildProcessModifier([] { ::prctl(PR_SET_PDEATHSIG, SIGTERM); });
    program.setProcessEnvironment(environment());
    program.start(name, words);
}

QString virtual_screen::run(const QString &program, const QStringList &words) const
{
    QProcess process;
    process.setProcessEnvironment(environment());
    process.start(program, words);
    process.waitForFinished(-1);
    return process.exitCode() == 0 ? QString::fromUtf8(process.readAllStandardOutput()).trimmed() : QString();
}

void virtual_screen::fail(const QString &reason)
{
    const QString picture = QFileInfo("failed_screen.png").absoluteFilePath();
    run("scrot", {"--overwrite", picture});
    throw std::runtime_error((reason + "; the screen: " + picture).toStdString());
}

void virtual_screen::end_display()
{
    display.terminate();
    display.waitForFinished(-1);
}

// --- Waiting

void virtual_screen::wait_until(const std::function<bool()> &condition, const QString &failure)
{
    if (!comes_true(condition)) fail(failure);
}

void virtual_screen::wait_for(const QString &title)
{
    shown_window window;
    QString found;
    const bool has_come = comes_true([&] {
        window.id = run("xdotool", {"getwindowfocus"});
        found = run("xdotool", {"getwindowname", window.id});
        if (found != title) return false;
        window.process = run("xdotool", {"getwindowpid", window.id});
        return !window.process.isEmpty() && window != latest;
    });
    if (!has_come) fail("no window “" + title + "” came; the focus is in “" + found + "”");
    latest = window;
    wait_for_rest();
}

bool virtual_screen::is_filled() const { return run("xdotool", {"getwindowgeometry", latest.id}).contains(" 1366x"); }

void virtual_screen::show_workspace(int number)
{
    run("xdotool", {"set_desktop", QString::number(number)});
    wait_for_rest();
}

/// When window manager and program sleep from one look to the next, and the display in between, no event is on its way.
void virtual_screen::wait_for_rest()
{
    QStringList clients {QString::number(window_manager.processId())};
    if (!latest.process.isEmpty()) clients << latest.process;
    const auto is_at_rest = [&] {
        const std::optional<QByteArray> before = naps_of(clients);
        QThread::msleep(step_ms);
        return before && naps_of({QString::number(display.processId())}) && naps_of(clients) == before;
    };
    wait_until(is_at_rest, "the program does not come to rest");
}

// --- The keyboard

void virtual_screen::type(const QString &text)
{
    run("xdotool", {"type", text});
    wait_for_rest();
}

void virtual_screen::press(const QString &keys)
{
    for (const QString &key : keys.split(' ')) {
        run("xdotool", {"key", key});
        wait_for_rest();
    }
}

void virtual_screen::press_ahead(const QString &keys)
{
    ::kill(latest.process.toInt(), SIGSTOP);
    run("xdotool", QStringList("key") + keys.split(' '));
    ::kill(latest.process.toInt(), SIGCONT);
    wait_for_rest();
}
