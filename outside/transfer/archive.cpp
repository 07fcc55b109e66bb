#include "outside/transfer/archive.h"

#include "runtime/core/files.h"

#include <QBuffer>
#include <QDir>
#include <QRegularExpression>
#include <QSet>

#include <quazip.h>
#include <quazipfile.h>

#include <algorithm>
#include <cstdio>
#include <sys/stat.h>
#include <unistd.h>

namespace archive {

namespace {

constexpr qint64 block_size = 1 << 20;
const QString draft_suffix = ".unpacking";

/// Copies the archive's current file, as long as there is room; its checksum must be right.
bool copy_current(QuaZip &zip, const QByteArray &password, QIODevice &target, qint64 &room)
{
    QuaZipFile source(&zip);
    if (!source.open(QIODevice::ReadOnly, password.isEmpty() ? nullptr : password.constData())) return false;
    QByteArray block(block_size, Qt::Uninitialized);
    qint64 size = 0;
    while ((size = source.read(block.data(), block_size)) > 0)
        if ((room -= size) < 0 || target.write(block.constData(), size) != size) return false;
    source.close();
    return size == 0 && source.getZipError() == UNZ_OK;
}

bool stays_inside(const QString &name)
{
    static const QRegularExpression leads_out("^$|^/|^[A-Za-z]:|(^|/)\\.\\.(/|$)|\\x00");
    return !name.contains(leads_out);
}

/// One archive on its way into a folder. What it has not put in place goes with it.
class unpacking
{
public:
    unpacking(const QString &zip_file, const QString &folder)
        : zip_(rt::path(zip_file)), folder_("./" + QDir(rt::installation_directory()).relativeFilePath(rt::path(folder)))
    {
    }

    ~unpacking()
    {
        for (const item &one : items_)
            if (one.is_drafted) QFile::remove(one.draft());
        for (const QString &folder : std::as_const(new_folders_)) QDir().rmdir(folder);
    }

    bool look_through(qint64 most_bytes)
    {
        if (!zip_.open(QuaZip::mdUnzip)) return false;
        const QList<QuaZipFileInfo64> entries = zip_.getFileInfoList64();
        if (entries.size() != zip_.getEntriesCount()) return false;
        QSet<QString> names;
        quint64 room = quint64(std::max(most_bytes, qint64(0)));
        for (const QuaZipFileInfo64 &entry : entries) {
            const QString name = QString(entry.name).replace('\\', '/'), key = QDir::cleanPath(name).toLower();
            const bool is_own = !names.contains(key) && !key.contains(draft_suffix);
            if (!is_own || !stays_inside(name) || entry.isSymbolicLink() || entry.uncompressedSize > room) return false;
            names << key;
            room -= entry.uncompressedSize;
            items_.push_back({.target = rt::path(folder_ + "/" + name),
                              .is_folder = name.endsWith('/'),
                              .is_program = (entry.externalAttr >> 16 & S_IXUSR) != 0,
                              .is_descriptor = key.startsWith("ini/vorn") && key.endsWith(".xml")});
        }
        return true;
    }

    bool write_drafts(const QByteArray &password, qint64 room)
    {
        zip_.goToFirstFile();
        for (item &one : items_) {
            if (!(one.is_folder ? prepare_folder(one.target) : write_draft(one, password, room))) return false;
            zip_.goToNextFile();
        }
        return std::ranges::none_of(items_, [](const item &one) { return !one.is_folder && QFileInfo(one.target).isDir(); });
    }

    bool put_in_place()
    {
        new_folders_.clear();
        std::ranges::stable_sort(items_, {}, &item::is_descriptor);
        for (item &one : items_) {
            if (one.is_folder) continue;
            if (std::rename(QFile::encodeName(one.draft()).constData(), QFile::encodeName(one.target).constData()) != 0) return false;
            one.is_drafted = false;
        }
        return true;
    }

private:
    struct item
    {
        QString target;
        bool is_folder, is_program, is_descriptor;
        bool is_drafted = false;

        QString draft() const { return target + draft_suffix; }
    };

    bool make_folder(const QString &folder)
    {
        if (QFileInfo(folder).isDir()) return true;
        if (!make_folder(QFileInfo(folder).path()) || !QDir().mkdir(folder)) return false;
        new_folders_.prepend(folder);
        return true;
    }

    /// Makes it, or rids it of the drafts of an attempt that was killed.
    bool prepare_folder(const QString &folder)
    {
        if (prepared_.contains(folder)) return true;
        prepared_ << folder;
        for (const QFileInfo &left : QDir(folder).entryInfoList({"*" + draft_suffix}, QDir::Files | QDir::Hidden))
            QFile::remove(left.filePath());
        return make_folder(folder);
    }

    bool write_draft(item &one, const QByteArray &password, qint64 &room)
    {
        QFile draft(one.draft());
        QFile::Permissions rights = QFile::ReadOwner | QFile::WriteOwner | QFile::ReadGroup | QFile::ReadOther;
        if (one.is_program) rights |= QFile::ExeOwner | QFile::ExeGroup | QFile::ExeOther;
        one.is_drafted = prepare_folder(QFileInfo(one.target).path()) && draft.open(QIODevice::NewOnly, rights);
        return one.is_drafted && copy_current(zip_, password, draft, room) && draft.flush() && ::fdatasync(draft.handle()) == 0;
    }

    QuaZip zip_;
    QString folder_; ///< from the installation directory, so that files are found whatever the case of their letters
    std::vector<item> items_;
    QSet<QString> prepared_;
    QStringList new_folders_; ///< the deepest first
};

} // namespace

QByteArray packed(const std::vector<entry> &entries)
{
    QBuffer bytes;
    QuaZip zip(&bytes);
    zip.setUtf8Enabled(true);
    if (!zip.open(QuaZip::mdCreate)) return {};
    for (const entry &one : entries) {
        QuaZipNewInfo about(one.name);
        about.externalAttr = quint32(one.mode) << 16;
        QuaZipFile file(&zip);
        if (!file.open(QIODevice::WriteOnly, about, nullptr, 0, Z_DEFLATED, Z_BEST_SPEED)) return {};
        if (file.write(one.content) != one.content.size()) return {};
    }
    zip.close();
    return zip.getZipError() == ZIP_OK ? bytes.data() : QByteArray();
}

std::optional<QByteArray> file_in(const QByteArray &zip, const QString &name, qint64 most_bytes)
{
    QBuffer bytes, content;
    bytes.setData(zip);
    QuaZip opened(&bytes);
    if (!opened.open(QuaZip::mdUnzip)) return {};
    const bool is_found = name.isEmpty() ? opened.goToFirstFile() : opened.setCurrentFile(name, QuaZip::csInsensitive);
    if (!is_found || !content.open(QIODevice::WriteOnly) || !copy_current(opened, {}, content, most_bytes)) return {};
    return content.data();
}

bool unpack(const QString &zip_file, const QString &folder, const QString &password, qint64 most_bytes)
{
    unpacking work(zip_file, folder);
    return work.look_through(most_bytes) && work.write_drafts(password.toUtf8(), most_bytes) && work.put_in_place();
}

} // namespace archive
