#include "runtime/core/files.h"

#include "runtime/core/large_blocks.h"
#include "runtime/core/text.h"

#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QProcess>
#include <QSaveFile>
#include <QTemporaryFile>
#include <QUrl>

#include <cerrno>
#include <cstdio>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace rt {

namespace {

constexpr qint64 block_size = 1 << 20;

QString own_program_file() { return QFile::symLinkTarget("/proc/self/exe"); }

/// An issuing program stands in a folder of its own: vorn09/vorn09app. The installation's folder may have any name.
QString folder_of_installation(const QFileInfo &program)
{
    const QDir folder = program.dir();
    if (program.fileName() == folder.dirName() + "app" && !folder.exists("ini")) return QFileInfo(folder.path()).path();
    return folder.path();
}

/// The name in the folder that differs from the one wanted by letter case at most; the one wanted if there is none.
QString name_on_disk(const QString &folder, const QString &wanted)
{
    if (QFileInfo::exists(folder + "/" + wanted)) return wanted;
    for (const QString &name : QDir(folder).entryList(QDir::AllEntries | QDir::Hidden | QDir::System))
        if (name.compare(wanted, Qt::CaseInsensitive) == 0) return name;
    return wanted;
}

bool copy_content(QFile &from, QIODevice &to)
{
    while (!from.atEnd()) {
        const QByteArray block = from.read(block_size);
        if (block.isEmpty() || to.write(block) != block.size()) return false;
    }
    return true;
}

/// Many a home belongs to a group that may look into it. Nothing private is that group's.
bool is_worked_in_by_group(const QString &folder)
{
    struct stat its = {};
    return ::stat(QFile::encodeName(folder).constData(), &its) == 0 && (its.st_mode & S_ISGID) && (its.st_mode & S_IWGRP);
}

/// Some network drives know this user by another number. But where nobody else can write, what stands there is his.
bool is_own_folder(const QString &name, uid_t owner)
{
    const QByteArray folder = QFile::encodeName(name);
    struct stat its = {};
    return ::stat(folder.constData(), &its) == 0 && its.st_uid == owner && !(its.st_mode & (S_IWGRP | S_IWOTH))
        && ::access(folder.constData(), W_OK) == 0;
}

/// Whether the name is a link of another user, who may have led it to a file that this one alone can write.
bool is_link_of_another(QString name)
{
    constexpr int most_links = 40; // as many as the system follows
    struct stat its = {};
    for (int links = 0; links < most_links && ::lstat(QFile::encodeName(name).constData(), &its) == 0 && S_ISLNK(its.st_mode); ++links) {
        if (is_another_user(its.st_uid) && !is_own_folder(QFileInfo(name).path(), its.st_uid)) return true;
        name = QFile::symLinkTarget(name);
    }
    return false;
}

/// Some network drives know no sync.
bool is_synced(int opened) { return ::fsync(opened) == 0 || errno == EINVAL; }

} // namespace

QString installation_directory()
{
    const QString given = qEnvironmentVariable("VORN_HOME");
    if (!given.isEmpty()) return QDir(given).absolutePath();
    static const QString found = folder_of_installation(QFileInfo(own_program_file())); // an update replaces that file
    return found;
}

QString path(const QString &name)
{
    if (name.isEmpty() || QDir::isAbsolutePath(name)) return name;
    QString found = installation_directory();
    const QString relative = QDir::cleanPath(QString(name).replace('\\', '/'));
    if (relative == ".") return found;
    if (QFileInfo::exists(found + "/" + relative)) return QDir::cleanPath(found + "/" + relative);
    for (const QString &part : relative.split('/', Qt::SkipEmptyParts)) found += "/" + name_on_disk(found, part);
    return QDir::cleanPath(found);
}

std::optional<QByteArray> read_file(const QString &name)
{
    QFile file(path(name));
    if (!file.open(QIODevice::ReadOnly)) return {};
    QByteArray content;
    make_room(content, file.size());
    content.resize(file.size());
    content.truncate(std::max<qint64>(0, file.read(content.data(), content.size())));
    content += file.readAll(); // some files have no size before they are read
    if (file.error() != QFileDevice::NoError) return {};
    return content;
}

bool write_file(const QString &name, const QByteArray &content)
{
    QSaveFile file(path(name));
    if (!file.open(QIODevice::WriteOnly)) return false;
    return file.write(content) == content.size() && put_in_place(file);
}

bool write_text(const QString &name, const QString &text) { return write_file(name, to_gbk(text)); }

bool file_exists(const QString &name) { return QFileInfo(path(name)).isFile(); }

bool folder_exists(const QString &name) { return !name.isEmpty() && QFileInfo(path(name)).isDir(); }

bool is_open_here(const QString &name)
{
    struct stat wanted = {};
    if (::stat(QFile::encodeName(path(name)).constData(), &wanted) != 0) return false;
    const QStringList opened = QDir("/proc/self/fd").entryList(QDir::AllEntries | QDir::System | QDir::NoDotAndDotDot);
    return std::ranges::any_of(opened, [&](const QString &number) {
        struct stat its = {};
        return ::fstat(number.toInt(), &its) == 0 && its.st_dev == wanted.st_dev && its.st_ino == wanted.st_ino;
    });
}

bool make_folder(const QString &name)
{
    const QString folder = path(name);
    if (folder.isEmpty() || QFileInfo(folder).isDir()) return !folder.isEmpty();
    if (!make_folder(QFileInfo(folder).path())) return false;
    if (!QDir().mkdir(folder)) return QFileInfo(folder).isDir(); // another program has just made it
    share_as_folder_above(folder);
    return true;
}

void share_as_folder_above(const QString &name)
{
    const QString folder = path(name), above = QFileInfo(folder).path();
    struct stat its = {};
    if (::stat(QFile::encodeName(above).constData(), &its) != 0 || !(its.st_mode & S_ISGID)) return;
    const int opened = ::open(QFile::encodeName(folder).constData(), O_RDONLY | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC);
    share_like(opened, above);
    ::close(opened);
}

void share_like(int opened, const QString &model)
{
    struct stat its = {}, wanted = {};
    if (::fstat(opened, &its) != 0 || ::stat(QFile::encodeName(path(model)).constData(), &wanted) != 0) return;
    if (::fchown(opened, uid_t(-1), wanted.st_gid) != 0) return; // not one of this user's groups
    const mode_t possible = S_ISDIR(wanted.st_mode) && !(its.st_mode & S_IXUSR) ? S_IRGRP | S_IWGRP : S_IRWXG; // no text is a program
    ::fchmod(opened, (its.st_mode & ~S_IRWXG) | (wanted.st_mode & possible));
}

bool make_private_folder(const QString &name)
{
    const QString folder = path(name), above = QFileInfo(folder).path();
    const bool is_new =
        !folder_exists(folder) && make_folder(above) && QDir().mkdir(folder, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    if (is_new && is_worked_in_by_group(above)) share_as_folder_above(folder);
    return is_new || folder_exists(folder);
}

bool make_private_file(const QString &name)
{
    QFile file(path(name));
    if (file.exists() || !file.open(QIODevice::NewOnly, QFile::ReadOwner | QFile::WriteOwner)) return file.exists();
    const QString above = QFileInfo(file).path(); // an install lets the group only read its folders
    if (is_worked_in_by_group(above) || is_worked_in_by_group(QFileInfo(above).path())) share_like(file.handle(), above);
    return true;
}

bool write_private_file(const QString &name, const QByteArray &content) { return make_private_file(name) && write_file(name, content); }

bool is_another_user(unsigned int owner) { return owner != 0 && owner != ::geteuid(); }

bool remove_file(const QString &name) { return QFile::remove(path(name)); }

bool copy_file(const QString &from, const QString &to)
{
    QFile source(path(from));
    QSaveFile target(path(to));
    return source.open(QIODevice::ReadOnly) && target.open(QIODevice::WriteOnly) && copy_content(source, target) && put_in_place(target);
}

bool copy_private_file(const QString &from, const QString &to)
{
    QFile source(path(from));
    QTemporaryFile target(path(to) + ".XXXXXX");
    if (!source.open(QIODevice::ReadOnly) || !target.open()) return false;
    share_like(target.handle(), from);
    return copy_content(source, target) && put_in_place(target, to);
}

bool sync_to_drive(const QString &file_or_folder)
{
    const int opened = ::open(QFile::encodeName(path(file_or_folder)).constData(), O_RDONLY | O_CLOEXEC);
    if (opened < 0) return false;
    const bool synced = is_synced(opened);
    ::close(opened);
    return synced;
}

/// The toolkit's own commit syncs too, but takes a refusal for success.
bool put_in_place(QSaveFile &written)
{
    return !is_link_of_another(written.fileName()) && written.flush() && is_synced(written.handle()) && written.commit()
        && sync_to_drive(QFileInfo(written.fileName()).canonicalPath());
}

bool put_in_place(const QString &written, const QString &target)
{
    const QString place = path(target);
    return sync_to_drive(written) && std::rename(QFile::encodeName(path(written)).constData(), QFile::encodeName(place).constData()) == 0
        && sync_to_drive(QFileInfo(place).path());
}

bool put_in_place(QTemporaryFile &written, const QString &target)
{
    if (!written.flush() || !put_in_place(written.fileName(), target)) return false;
    written.setAutoRemove(false); // the name is free again, and may be another's
    return true;
}

qint64 file_size(const QString &name)
{
    const QFileInfo file(path(name));
    return file.isFile() ? file.size() : -1;
}

QStringList files_in(const QString &folder, const QString &pattern)
{
    return QDir(path(folder)).entryList({pattern}, QDir::Files, QDir::Name);
}

bool open_document(const QString &file_or_address)
{
    constexpr int patience_ms = 1000;
    const QUrl address(file_or_address);
    const bool is_web = address.scheme() == "http" || address.scheme() == "https";
    if (!is_web && !file_exists(file_or_address) && !folder_exists(file_or_address)) return false;

    // An opener that is still running after a moment is showing the document.
    auto *opener = new QProcess;
    QObject::connect(opener, &QProcess::finished, opener, &QObject::deleteLater);
    opener->setStandardInputFile(QProcess::nullDevice());
    opener->setStandardOutputFile(QProcess::nullDevice());
    opener->setStandardErrorFile(QProcess::nullDevice());
    opener->start("xdg-open", {is_web ? address.toString(QUrl::FullyEncoded) : path(file_or_address)});
    if (!opener->waitForStarted()) {
        delete opener;
        return false;
    }
    return !opener->waitForFinished(patience_ms) || (opener->exitStatus() == QProcess::NormalExit && opener->exitCode() == 0);
}

} // namespace rt
