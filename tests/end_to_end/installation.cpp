/*
 * Points the program's environment at a temporary folder, installs the built programs there, fills
 * in sample data and runs an exchange server whose ports go into the settings. Programs started
 * afterwards inherit that environment and append their errors to one log, which the destructor
 * searches once the server has gone. Tests set the disks' clocks, start a program and wait for its
 * end, or search the folder and /proc for a secret that must not show.
 */
#include "tests/end_to_end/installation.h"

#include "outside/device/disk_file.h"
#include "runtime/core/files.h"
#include "runtime/core/processes.h"
#include "runtime/core/settings.h"

#include <QDirIterator>

QString output_of(const QString &program, const QStringList &words)
{
    QProcess process;
    process.start(program, words);
    // A failure is recorded but does not stop anything: the caller still gets whatever was
    // written, and the set-up goes on with its next step.
    EXPECT_TRUE(process.waitForFinished(-1)) << program.toStdString();
    EXPECT_EQ(process.exitCode(), 0) << program.toStdString() << ": " << process.readAllStandardError().toStdString();
    return QString::fromUtf8(process.readAllStandardOutput());
}

installation::installation()
{
    for (const char *place : {"VORN_HOME", "XDG_RUNTIME_DIR"}) qputenv(place, folder.path().toUtf8());
    qputenv("PRINT_TO", folder.filePath("print").toUtf8());
    qputenv("ASAN_OPTIONS", "detect_leaks=0"); // the desktop's libraries keep some memory to the end
    write_numbers_with_a_comma();
    install();
    start_exchange_server();
}

installation::~installation()
{
    // The server has to be gone before the log is read, or its last lines could be missed. A log
    // that cannot be read counts as one without complaints.
    server.kill();
    server.waitForFinished();
    const QByteArray complaints = rt::read_file(log).value_or("");
    EXPECT_FALSE(complaints.contains("wayland")) << "a program prefers Wayland:\n" << complaints.toStdString();
    EXPECT_FALSE(complaints.contains("ERROR") || complaints.contains("runtime error")) << complaints.toStdString();
}

/// As many a desktop does. The machine may have no such language installed.
void installation::write_numbers_with_a_comma() const
{
    rt::make_folder("locales");
    // The folder made above must be the one that localedef writes into, and LOCPATH then sends the
    // C library there.
    output_of("localedef", {"-i", "de_DE", "-f", "UTF-8", folder.filePath("locales/de_DE.UTF-8")});
    qputenv("LOCPATH", folder.filePath("locales").toUtf8());
    qputenv("LC_NUMERIC", "de_DE.UTF-8");
}

void installation::install()
{
    // The list ends in "--component" so that each call below only has to add a name. The install
    // mode is set for the first call alone: programs become links, while settings and package are
    // real copies that can be changed without touching their source.
    const QStringList component = {"--install", BUILD_FOLDER, "--prefix", folder.path(), "--component"};
    output_of("env", QStringList {"CMAKE_INSTALL_MODE=ABS_SYMLINK", "cmake"} + component + QStringList("programs"));
    for (const char *copied : {"settings", "sample_package"}) output_of("cmake", component + QStringList(copied));
    EXPECT_FALSE(QFileInfo(folder.path()).permissions() & QFile::ReadOther) << "a closed folder is open after an install";
    output_of(BUILD_FOLDER "/samples/sample_users");
    output_of(BUILD_FOLDER "/samples/sample_year", {"1", "2013-12-01"});
    output_of("iconv", {"-f", "UTF-8", "-t", "GBK", "-o", folder.filePath("sample_batch.xml"), SAMPLE_BATCH});
}

/// It takes any free ports, and names them: "http 40001 https 40002".
void installation::start_exchange_server()
{
    server.setStandardErrorFile(log, QIODevice::Append);
    screen.start(server, folder.filePath("exchange_server"), {"--http", "0", "--https", "0"});
    screen.wait_until([this] { return server.waitForReadyRead(100) && server.canReadLine(); }, "the exchange server does not start");
    // With the line "http 40001 https 40002", word 1 is 40001 and word 3 is 40002. Errors go to
    // the log, so they cannot get in between.
    const QStringList words = QString(server.readLine().trimmed()).split(' ');
    EXPECT_TRUE(rt::write_setting("ini/config.ini", "VORN", "HttpPort", words.value(1)));
    EXPECT_TRUE(rt::write_setting("ini/config.ini", "VORN", "SSLPort", words.value(3)));
}

void installation::set_disks_to(const QString &day)
{
    output_of(folder.filePath("taxoffice"),
              {"clock", device::disk_in_slot(device::tax_control_disk), device::disk_in_slot(device::transfer_disk), day + " 09:00:00"});
}

void installation::start(const QString &program)
{
    started.setStandardErrorFile(log, QIODevice::Append); // what it starts inherits that
    screen.start(started, folder.filePath(program));
}

void installation::wait_for_end_of(const QString &program, int exit_code)
{
    // When it cannot be told whether the program runs, it counts as running, so the wait goes on
    // instead of ending too early.
    screen.wait_until([&] { return !rt::is_program_running(program).value_or(true); }, program + " does not end");
    started.waitForFinished(-1); // it is this one, or the hub that has started it
    EXPECT_EQ(started.exitStatus(), QProcess::NormalExit) << started.program().toStdString();
    EXPECT_EQ(started.exitCode(), exit_code) << started.program().toStdString(); // or the signal that has killed it
}

void installation::expect_in_no_file(const QByteArray &secret) const
{
    // Hidden files have to be asked for, or a secret in one would go unnoticed. A file that cannot
    // be read counts as empty.
    for (QDirIterator files(folder.path(), QDir::Files | QDir::Hidden, QDirIterator::Subdirectories); files.hasNext();) {
        const QString file = files.next();
        EXPECT_FALSE(rt::read_file(file).value_or("").contains(secret)) << secret.data() << " stands in " << file.toStdString();
    }
}

QByteArray installation::given_to_programs(const QString &what) const
{
    QByteArray given;
    for (const QString &process : QDir("/proc").entryList({"[0-9]*"}, QDir::Dirs)) {
        const QByteArray command = rt::read_file("/proc/" + process + "/cmdline").value_or("");
        // The command line begins with the path a program was started by, so this keeps those
        // started by their full path in the folder. A process that ends between the two reads adds
        // nothing.
        if (command.startsWith(folder.path().toUtf8())) given += rt::read_file("/proc/" + process + "/" + what).value_or("");
    }
    return given;
}

void installation::expect_in_no_command_line(const QByteArray &secret) const
{
    const QByteArray commands = given_to_programs("cmdline");
    // Without this, a moment in which none of the programs runs would let the next check pass on
    // empty text.
    EXPECT_TRUE(commands.contains("vorn09app"));
    EXPECT_FALSE(commands.contains(secret)) << secret.data() << " stands in a command line";
}
