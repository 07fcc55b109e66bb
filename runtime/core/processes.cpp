/*
 * Starts programs of the installation, passes them an argument, and finds out from /proc whether
 * one is running. `program_file` gives the path for both starting and looking, so the two agree.
 * An argument for standard input goes through a pipe and is fetched with `read_launch_argument`;
 * one on the command line is fetched with `take_launch_argument`. Programs start in the
 * installation directory, so a relative command found in /proc is resolved against it.
 */
#include "runtime/core/processes.h"

#include "runtime/core/files.h"

#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QProcess>

#include <cstring>
#include <fcntl.h>
#include <poll.h>
#include <string.h>
#include <unistd.h>

namespace rt {

namespace {

/// What a process of this user was started as; empty for one of another user, whose word for it is not taken.
QString command_of_process(const QString &folder)
{
    QFile command_line(folder + "/cmdline");
    if (QFileInfo(folder).ownerId() != ::geteuid() || !command_line.open(QIODevice::ReadOnly)) return {};
    const QByteArray content = command_line.readAll();
    const QString command = QFile::decodeName(content.left(content.indexOf('\0')));
    return command.isEmpty() ? command : QDir::cleanPath(QDir(installation_directory()).filePath(command));
}

/// The file that a process runs. A program with a capability, such as to set the clock, hides it.
QString program_of_process(const QString &folder)
{
    const QString file = QFile::symLinkTarget(folder + "/exe");
    if (file.isEmpty()) return command_of_process(folder);
    // Linux adds these ten characters once the file is removed or replaced, so a program still
    // counts as running after that.
    return file.endsWith(" (deleted)") ? file.chopped(10) : file;
}

/// The whole input lies in a pipe before the program starts: nobody waits for the other, and no file ever holds it.
bool start_with_input(QProcess &program, const QByteArray &input)
{
    int ends[2];
    if (::pipe2(ends, O_CLOEXEC | O_NONBLOCK) != 0) return false;
    // Input larger than the pipe's room gives a short write and so false; a blocking write would
    // wait for a reader that has not started.
    const bool is_written = ::write(ends[1], input.constData(), input.size()) == input.size();
    ::close(ends[1]);
    // This path leads to the read end, which therefore stays open until the start is over. The
    // write end is closed already, so the reader meets the end of input after the last byte.
    program.setStandardInputFile("/proc/self/fd/" + QString::number(ends[0]));
    const bool has_started = is_written && program.startDetached();
    ::close(ends[0]);
    return has_started;
}

} // namespace

QString program_file(const QString &program)
{
    // "vorn09app" becomes "vorn09/vorn09app", while "derozaapp" stays as it is.
    const bool is_issuing = program.startsWith("vorn") && program.endsWith("app");
    return path(is_issuing ? program.chopped(3) + "/" + program : program);
}

bool start_program(const QString &program, const QString &argument, handed_on way)
{
    QProcess started;
    started.setProgram(program_file(program));
    started.setWorkingDirectory(installation_directory());
    if (way == handed_on::standard_input) return start_with_input(started, QFile::encodeName(argument));
    if (!argument.isEmpty()) started.setArguments({argument});
    return started.startDetached();
}

bool run_program(const QString &file, const std::function<void()> &meanwhile)
{
    constexpr int step_ms = 20;
    QProcess program;
    program.setProcessChannelMode(QProcess::ForwardedChannels);
    program.setStandardInputFile(QProcess::nullDevice());
    program.setWorkingDirectory(installation_directory());
    program.start(path(file), {});
    if (!program.waitForStarted()) return false;
    // The state is asked first: if the program ended during `meanwhile`, `waitForFinished` would
    // return false just as it does after 20 ms without an end.
    do meanwhile();
    while (program.state() != QProcess::NotRunning && !program.waitForFinished(step_ms));
    return true;
}

std::optional<bool> is_program_running(const QString &program)
{
    const QString file = program_file(program);
    // The exe link in /proc has symbolic links resolved, a command line need not, so both forms
    // are compared. This one is empty for a missing file, hence the test for an empty `running`
    // below.
    const QString real_file = QFileInfo(file).canonicalFilePath();
    const auto processes = QDir("/proc").entryList({"[0-9]*"}, QDir::Dirs);
    if (processes.isEmpty()) return {};
    for (const QString &process : processes) {
        const QString running = program_of_process("/proc/" + process);
        if (!running.isEmpty() && (running == file || running == real_file)) return true;
    }
    return false;
}

QString take_launch_argument(int argc, char **argv)
{
    if (argc < 2) return {};
    const QString argument = QFile::decodeName(argv[1]);
    // The copy has to be made before this. Unlike a plain memset, this call is not optimised away.
    explicit_bzero(argv[1], std::strlen(argv[1]));
    return argument;
}

QString read_launch_argument()
{
    constexpr int patience_ms = 1000, longest = 1 << 16;
    if (::isatty(STDIN_FILENO)) return {};
    QByteArray argument;
    pollfd input {.fd = STDIN_FILENO, .events = POLLIN, .revents = 0};
    // The patience starts anew for each part, so slow input is still read to its end.
    while (argument.size() < longest && ::poll(&input, 1, patience_ms) > 0) {
        char part[1024];
        const ssize_t length = ::read(STDIN_FILENO, part, sizeof part);
        if (length <= 0) break;
        argument.append(part, length);
    }
    return QFile::decodeName(argument);
}

} // namespace rt
