#include "runtime/core/processes.h"

#include "runtime/core/files.h"

#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QProcess>

#include <cstring>
#include <string.h>

namespace rt {

namespace {

/// The file that a process runs; for a process of another user what it was started as.
QString program_of_process(const QString &folder)
{
    QString file = QFile::symLinkTarget(folder + "/exe");
    if (!file.isEmpty()) return file.endsWith(" (deleted)") ? file.chopped(10) : file;
    QFile command_line(folder + "/cmdline");
    if (!command_line.open(QIODevice::ReadOnly)) return {};
    const QByteArray content = command_line.readAll();
    return QFile::decodeName(content.left(content.indexOf('\0')));
}

} // namespace

QString program_file(const QString &program)
{
    const bool is_issuing = program.startsWith("vorn") && program.endsWith("app");
    return path(is_issuing ? program.chopped(3) + "/" + program : program);
}

bool start_program(const QString &program, const QString &argument)
{
    return QProcess::startDetached(program_file(program), argument.isEmpty() ? QStringList() : QStringList(argument),
                                   installation_directory());
}

std::optional<bool> is_program_running(const QString &program)
{
    const QString file = program_file(program);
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
    explicit_bzero(argv[1], std::strlen(argv[1]));
    return argument;
}

} // namespace rt
