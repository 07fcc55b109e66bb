#include "tests/end_to_end/virtual_screen.h"

#include <QElapsedTimer>
#include <QFileInfo>
#include <QThread>

#include <csignal>
#include <stdexcept>
#include <sys/prctl.h>

namespace {

constexpr int width = 1280, height = 800, bytes_of_pixel = 4;
constexpr int ticking_lines = 30; // at the bottom a clock changes each second

} // namespace

bool comes_true(const std::function<bool()> &condition, int seconds)
{
    QElapsedTimer passed;
    for (passed.start(); passed.elapsed() < seconds * 1000; QThread::msleep(20))
        if (condition()) return true;
    return false;
}

virtual_screen::virtual_screen()
{
    start(display, "Xvfb",
          {"-displayfd", "1", "-fbdir", folder.path(), "-screen", "0", QString("%1x%2x24").arg(width).arg(height), "-nolisten", "tcp"});
    const bool is_up = comes_true([this] { return display.waitForReadyRead(100) && display.canReadLine(); });
    if (!is_up) throw std::runtime_error("there is no display: " + display.readAllStandardError().toStdString());
    number = ":" + display.readLine().trimmed();

    start(window_manager, "openbox", {});
    if (!comes_true([this] { return !run("xdotool", {"get_num_desktops"}).isEmpty(); })) fail("the window manager does not start");
}

virtual_screen::~virtual_screen()
{
    for (QProcess *one : {&window_manager, &display}) {
        one->terminate();
        one->waitForFinished();
    }
}

QProcessEnvironment virtual_screen::environment() const
{
    QProcessEnvironment found = QProcessEnvironment::systemEnvironment();
    found.insert("DISPLAY", number);
    found.insert("QT_QPA_PLATFORM", "xcb");
    return found;
}

/// It ends with this process, however that ends.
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
    process.waitForFinished();
    return process.exitCode() == 0 ? QString::fromUtf8(process.readAllStandardOutput()).trimmed() : QString();
}

void virtual_screen::fail(const QString &reason)
{
    const QString picture = QFileInfo("failed_screen.png").absoluteFilePath();
    run("scrot", {"--overwrite", picture});
    throw std::runtime_error((reason + "; the screen: " + picture).toStdString());
}

// --- What is seen

void virtual_screen::wait_for(const QString &title)
{
    QString window, found;
    const bool has_come = comes_true([&] {
        window = run("xdotool", {"getwindowfocus"});
        found = run("xdotool", {"getwindowname", window});
        return found == title && window != window_before;
    });
    if (!has_come) fail("no window “" + title + "” came; the focus is in “" + found + "”");
    window_before = window;
    wait_until_still();
}

void virtual_screen::wait_until_still()
{
    constexpr int still_ms = 150;
    const auto is_still = [this] {
        const QByteArray before = drawn();
        QThread::msleep(still_ms);
        return drawn() == before;
    };
    if (!comes_true(is_still)) fail("the screen does not come to rest");
}

/// The picture's pixels without the status bar.
QByteArray virtual_screen::drawn() const
{
    constexpr qint64 line = width * bytes_of_pixel;
    QFile memory(folder.filePath("Xvfb_screen0"));
    if (!memory.open(QIODevice::ReadOnly)) return {};
    memory.seek(memory.size() - height * line);
    return memory.read((height - ticking_lines) * line);
}

// --- The keyboard

void virtual_screen::type(const QString &text) { run("xdotool", {"type", text}); }

void virtual_screen::press(const QString &keys) { run("xdotool", QStringList {"key", "--delay", "30"} + keys.split(' ')); }
