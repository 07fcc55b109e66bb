#include "runtime/windows/application.h"

#include "runtime/core/files.h"
#include "runtime/core/processes.h"
#include "runtime/windows/loop_p.h"
#include "runtime/windows/toolkit_p.h"
#include "runtime/windows/window.h"

#include <QCoreApplication>
#include <QCryptographicHash>
#include <QEventLoop>
#include <QFile>
#include <QGuiApplication>
#include <QRegularExpression>
#include <QSocketNotifier>
#include <QStandardPaths>

#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <sys/file.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/un.h>
#include <unistd.h>

namespace rt {

namespace {

application *the_application = nullptr;

} // namespace

application *current_application() { return the_application; }

application::application(const QString &name) : event_source(name) { the_application = this; }

application::~application()
{
    if (the_application == this) the_application = nullptr;
}

int application::run(int argc, char **argv)
{
    ::umask(::umask(0) | S_IWOTH); // some sessions let everybody write into new files
    const QString argument = argc < 2 && reads_standard_input ? read_launch_argument() : take_launch_argument(argc, argv);
    start_toolkit(argc, argv);

    deliver([this] { create.raise(); });
    deliver([&] { open.raise(argument); });
    wait_for_last_window();
    deliver([this] { destroy.raise(); });
    return EXIT_SUCCESS;
}

void application::make_way()
{
    if (the_application) the_application->running.reset();
}

void halt()
{
    std::fflush(nullptr);
    std::_Exit(EXIT_SUCCESS);
}

/// Names the screens that this process shows its windows on; a remote session has its own.
static QString display()
{
    const QString name = qEnvironmentVariable(QGuiApplication::platformName().startsWith("wayland") ? "WAYLAND_DISPLAY" : "DISPLAY");
    static const QRegularExpression screen("\\.\\d+$"); // ":0.0" is the same as ":0"
    return QString(name).remove(screen);
}

/// A locked file tells who is first, and holds its display and its note; a socket beside it takes the request to come to the front.
struct single_instance::guard
{
    guard(const QString &name, const QString &note)
    {
        const QByteArray place = QCryptographicHash::hash(installation_directory().toUtf8(), QCryptographicHash::Sha1).toHex();
        const QString base = QStandardPaths::writableLocation(QStandardPaths::RuntimeLocation) + "/" + name + "-" + place.left(12);
        lock.setFileName(base + ".lock");
        lock.open(QIODevice::ReadWrite | QIODevice::Unbuffered, QFile::ReadOwner | QFile::WriteOwner);
        first = ::flock(lock.handle(), LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK;
        if (first) leave(note);

        address.sun_family = AF_UNIX;
        std::snprintf(address.sun_path, sizeof address.sun_path, "%s", QFile::encodeName(base + ".socket").constData());
        socket = ::socket(AF_UNIX, SOCK_DGRAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0);
        if (first) listen();
    }

    ~guard()
    {
        if (first) ::unlink(address.sun_path);
        ::close(socket);
    }

    void leave(const QString &note)
    {
        lock.resize(0);
        lock.write((display() + "\n" + note).toUtf8());
    }

    QString left_by_first()
    {
        lock.seek(0);
        return QString::fromUtf8(lock.readAll());
    }

    void listen()
    {
        ::unlink(address.sun_path);
        if (::bind(socket, reinterpret_cast<sockaddr *>(&address), sizeof address)) return;
        requests = std::make_unique<QSocketNotifier>(socket, QSocketNotifier::Read);
        QObject::connect(requests.get(), &QSocketNotifier::activated, [this] {
            char request;
            while (::recv(socket, &request, 1, 0) >= 0) {
            }
            deliver([] {
                if (!frame()) return;
                move_to_shown_workspace();
                frame()->maximise();
                frame()->bring_to_front();
            });
        });
    }

    QFile lock;
    int socket;
    bool first;
    sockaddr_un address {};
    std::unique_ptr<QSocketNotifier> requests;
};

single_instance::single_instance(const QString &name, const QString &note) : guard_(std::make_unique<guard>(name, note)) {}
single_instance::~single_instance() = default;

bool single_instance::is_first() const { return guard_->first; }

QString single_instance::note_of_first() const { return guard_->left_by_first().section('\n', 1); }

bool single_instance::raise_first() const
{
    if (guard_->left_by_first().section('\n', 0, 0) != display()) return false;
    const auto *address = reinterpret_cast<const sockaddr *>(&guard_->address);
    ::sendto(guard_->socket, "", 1, 0, address, sizeof guard_->address);
    return true;
}

} // namespace rt
