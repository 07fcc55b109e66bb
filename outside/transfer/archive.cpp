/*
 * Packs, searches and unpacks zip archives with minizip, which works on Qt devices through a table
 * of callbacks. The reader lists the entries and copies single files, and an entry's index in that
 * list is its place in the archive. Unpacking goes through three steps in a fixed order:
 * look_through checks all entries, write_drafts writes each file beside its target, and
 * put_in_place swaps them in. When a step fails, the destructor removes the drafts that are left.
 */
#include "outside/transfer/archive.h"

#include "runtime/core/files.h"
#include "runtime/core/large_blocks.h"
#include "runtime/core/text.h"

#include <QBuffer>
#include <QDateTime>
#include <QDir>
#include <QRegularExpression>
#include <QSet>

#include <minizip/unzip.h>
#include <minizip/zip.h>

#include <algorithm>
#include <climits>
#include <sys/stat.h>

namespace archive {

namespace {

constexpr qint64 block_size = 1 << 16;
const QString draft_suffix = ".unpacking";

QIODevice &device_of(void *stream) { return *static_cast<QIODevice *>(stream); }

/// Lets the zip library work on an open device, which it is given in place of a file's name.
zlib_filefunc64_def on_device {
    .zopen64_file = [](void *, const void *device, int) { return const_cast<void *>(device); },
    .zread_file = [](void *, void *stream, void *to,
                     uLong size) { return uLong(std::max<qint64>(0, device_of(stream).read(static_cast<char *>(to), qint64(size)))); },
    .zwrite_file = [](void *, void *stream, const void *from,
                      uLong size) { return uLong(device_of(stream).write(static_cast<const char *>(from), qint64(size))); },
    .ztell64_file = [](void *, void *stream) { return ZPOS64_T(device_of(stream).pos()); },
    .zseek64_file =
        [](void *, void *stream, ZPOS64_T offset, int origin) {
            QIODevice &device = device_of(stream);
            const ZPOS64_T start = origin == ZLIB_FILEFUNC_SEEK_SET ? 0 : origin == ZLIB_FILEFUNC_SEEK_CUR ? device.pos() : device.size();
            // A place past the end is refused here, because a file would accept it and a writable
            // buffer would grow to reach it. The library takes 0 for success.
            return start + offset <= ZPOS64_T(device.size()) && device.seek(qint64(start + offset)) ? 0L : -1L;
        },
    .zclose_file = [](void *, void *) { return 0; },
    .zerror_file = [](void *, void *) { return 0; },
    .opaque = nullptr,
};

/// The archive that `fill` writes; empty when that fails.
template <class Fill>
QByteArray new_archive(Fill fill)
{
    QBuffer bytes;
    bytes.open(QIODevice::ReadWrite);
    const zipFile zip = zipOpen2_64(&bytes, APPEND_STATUS_CREATE, nullptr, &on_device);
    const bool is_whole = zip && fill(zip);
    // The archive's directory is written on closing, so the bytes are complete only after it.
    // Closing comes first in the condition, so that the library's memory is released even when
    // fill has failed.
    return zipClose(zip, nullptr) == ZIP_OK && is_whole ? bytes.data() : QByteArray();
}

/// Undoes the traditional cipher of zip archives. A wrong password shows only in the file's checksum.
QByteArray deciphered(QByteArray bytes, const QByteArray &password)
{
    // An enciphered file starts with 12 bytes that aren't part of its content. They are deciphered
    // like the rest, because they move the keys on, and only then cut off.
    constexpr int lead_in = 12;
    const auto crc_step = [](quint32 sum, quint8 byte) {
        sum ^= byte;
        for (int bit = 0; bit < 8; ++bit) sum = (sum >> 1) ^ (sum & 1 ? 0xEDB88320 : 0);
        return sum;
    };
    quint32 keys[] {0x12345678, 0x23456789, 0x34567890};
    const auto stir = [&](quint8 plain) {
        keys[0] = crc_step(keys[0], plain);
        keys[1] = (keys[1] + quint8(keys[0])) * 134775813 + 1;
        keys[2] = crc_step(keys[2], quint8(keys[1] >> 24));
    };
    // The password brings the keys into their starting state, so it must be stirred in before the
    // first byte is touched.
    for (const char byte : password) stir(quint8(byte));
    for (char &byte : bytes) {
        // Only bits 8 to 15 of the product are used. They depend on nothing above the lower 16
        // bits of the seed, so the seed needs no mask.
        const quint32 seed = keys[2] | 2;
        byte ^= char((seed * (seed ^ 1)) >> 8);
        // The keys follow the plain byte, so this has to come after the deciphering; one wrong
        // byte would spoil all that follow.
        stir(quint8(byte));
    }
    return bytes.mid(lead_in);
}

/// Chinese desktops write names in GBK, and some programs backslashes.
QString name_from(const QByteArray &bytes)
{
    // UTF-8 is tried first, since GBK text rarely happens to be valid UTF-8. Backslashes are
    // replaced only after decoding, because the byte 0x5C can also be the second half of a GBK
    // character.
    return (bytes.isValidUtf8() ? QString::fromUtf8(bytes) : rt::from_gbk(bytes)).replace('\\', '/');
}

/// An archive that is read file by file.
class reader
{
public:
    // What the archive's directory claims about a file. The size is not proven until copy has
    // unpacked the content.
    struct header
    {
        QString name;
        quint64 size;
        unsigned mode;
    };

    // The device must stay alive as long as the reader is used. If it doesn't open, the handle is
    // null and both headers and copy fail.
    explicit reader(QIODevice &device) : zip_(device.open(QIODevice::ReadOnly) ? unzOpen2_64(&device, &on_device) : nullptr, unzClose) {}

    /// None when it is no archive, or a damaged one.
    std::optional<std::vector<header>> headers()
    {
        unz_global_info64 whole {};
        if (!zip_ || unzGetGlobalInfo64(zip_.get(), &whole) != UNZ_OK) return {};
        std::vector<header> all;
        // A zip archive stores the length of a name in 16 bits, so any name fits.
        QByteArray name(0xFFFF, Qt::Uninitialized);
        while (all.size() < whole.number_entry) {
            unz_file_info64 about {};
            if (!go_to(all.size())
                || unzGetCurrentFileInfo64(zip_.get(), &about, name.data(), uLong(name.size()), nullptr, 0, nullptr, 0) != UNZ_OK)
                return {};
            // The upper half of the external attributes holds the Unix mode: 0x81A40000 gives
            // 0x81A4, which is 0100644, a plain file.
            all.push_back(
                {name_from(name.left(qsizetype(about.size_filename))), about.uncompressed_size, unsigned(about.external_fa >> 16)});
        }
        return all;
    }

    /// Copies the file at that place, as long as there is room; its checksum must be right.
    bool copy(std::size_t place, const QByteArray &password, QIODevice &target, qint64 &room)
    {
        constexpr uLong is_enciphered = 1;
        unz_file_info64 about {};
        if (!go_to(place) || unzGetCurrentFileInfo64(zip_.get(), &about, nullptr, 0, nullptr, 0, nullptr, 0) != UNZ_OK) return false;
        if (about.compression_method != 0 && about.compression_method != Z_DEFLATED) return false;
        if (about.flag & is_enciphered) {
            // Packed data can be larger than its content, by the cipher's lead-in for one, so it
            // gets an extra block of room. That room is passed by value, so only unpacked bytes
            // count against the caller's.
            QByteArray open_archive = without_password(about, password, room + block_size);
            QBuffer bytes(&open_archive);
            // The new archive isn't marked as enciphered, so this goes just one level deep. If
            // deciphering has failed, the archive is empty and the inner copy returns false.
            return reader(bytes).copy(0, {}, target, room);
        }
        // The library compares the checksum on closing, but only for a file that was read to its
        // end. The length is therefore checked first, or a file cut short could pass.
        return unzOpenCurrentFile(zip_.get()) == UNZ_OK && read_into(target, room) && unztell64(zip_.get()) == about.uncompressed_size
            && unzCloseCurrentFile(zip_.get()) == UNZ_OK;
    }

private:
    bool read_into(QIODevice &target, qint64 &room)
    {
        QByteArray block(block_size, Qt::Uninitialized);
        int size = 0;
        // The room is charged before the block is written, and it is the caller's own counter, so
        // it can span several files. With 100000 bytes of room, a first block of 65536 leaves
        // 34464, and a second full one stops the copy unwritten.
        while ((size = unzReadCurrentFile(zip_.get(), block.data(), block_size)) > 0)
            if ((room -= size) < 0 || target.write(block.constData(), size) != size) return false;
        // Zero is the end of the file; a negative size is an error of the library.
        return size == 0;
    }

    /// The library is built without deciphering, so it gets the current file, still packed, as an archive of its own.
    QByteArray without_password(const unz_file_info64 &about, const QByteArray &password, qint64 room)
    {
        constexpr int raw = 1;
        QBuffer stored;
        stored.open(QIODevice::WriteOnly);
        // In raw mode the library hands out the packed bytes as they are stored, without unpacking
        // or checking them.
        if (unzOpenCurrentFile2(zip_.get(), nullptr, nullptr, raw) != UNZ_OK || !read_into(stored, room)) return {};
        const QByteArray plain = deciphered(stored.data(), password);
        // The deciphered bytes are still packed, so they are written raw too. The library can't
        // work out size and checksum from them and is told those of the original entry, against
        // which the inner reader then finds a wrong password.
        return new_archive([&](zipFile zip) {
            return zipOpenNewFileInZip2(zip, "file", nullptr, nullptr, 0, nullptr, 0, nullptr, int(about.compression_method),
                                        Z_DEFAULT_COMPRESSION, raw)
                    == ZIP_OK
                && zipWriteInFileInZip(zip, plain.constData(), unsigned(plain.size())) == ZIP_OK
                && zipCloseFileInZipRaw64(zip, about.uncompressed_size, about.crc) == ZIP_OK;
        });
    }

    // The library can only step forward or return to the first file. From place 5, going to 7
    // takes two steps, while going to 3 starts over and takes three. Reading in the archive's
    // order is thus the quick way.
    bool go_to(std::size_t place)
    {
        if (place < place_ && unzGoToFirstFile(zip_.get()) != UNZ_OK) return false;
        for (place_ = place < place_ ? 0 : place_; place_ < place; ++place_)
            if (unzGoToNextFile(zip_.get()) != UNZ_OK) return false;
        return true;
    }

    std::unique_ptr<void, int (*)(unzFile)> zip_;
    std::size_t place_ = 0;
};

bool add(zipFile zip, const entry &one)
{
    // The Unix mark tells other programs to read the upper half of the external attributes as a
    // mode. The other bit declares the name to be UTF-8.
    constexpr uLong made_on_unix = 3 << 8, name_in_utf8 = 1 << 11;
    const QDate day = QDate::currentDate();
    zip_fileinfo about {};
    about.tmz_date.tm_year = day.year();
    // Months count from 0 here, so March is 2, while the year is given in full.
    about.tmz_date.tm_mon = day.month() - 1;
    about.tmz_date.tm_mday = day.day();
    about.external_fa = uLong(one.mode) << 16;
    return zipOpenNewFileInZip4(zip, one.name.toUtf8().constData(), &about, nullptr, 0, nullptr, 0, nullptr, Z_DEFLATED, Z_BEST_SPEED, 0,
                                -MAX_WBITS, DEF_MEM_LEVEL, Z_DEFAULT_STRATEGY, nullptr, 0, made_on_unix, name_in_utf8)
            == ZIP_OK
        && zipWriteInFileInZip(zip, one.content.constData(), unsigned(one.content.size())) == ZIP_OK && zipCloseFileInZip(zip) == ZIP_OK;
}

/// A file in the place of the folder itself would have its draft outside.
bool stays_inside(const QString &name)
{
    // A part that is exactly two dots is refused, so a/../b fails but a..b passes. Absolute paths,
    // drive letters, empty names and names with a null character fail as well.
    static const QRegularExpression leads_out("^$|^/|^[A-Za-z]:|(^|/)\\.\\.(/|$)|\\x00");
    return !name.contains(leads_out) && (name.endsWith('/') || QDir::cleanPath(name) != ".");
}

/// One archive on its way into a folder. What it has not put in place goes with it.
class unpacking
{
public:
    unpacking(const QString &zip_file, const QString &folder)
        : file_(rt::path(zip_file)), zip_(file_), folder_("./" + QDir(rt::installation_directory()).relativeFilePath(rt::path(folder)))
    {
    }

    // Drafts go first, because rmdir removes only empty folders. For the same reason a new folder
    // that something else has been put into stays.
    ~unpacking()
    {
        for (const item &one : items_)
            if (one.is_drafted) QFile::remove(one.draft());
        for (const QString &folder : std::as_const(new_folders_)) QDir().rmdir(folder);
    }

    bool look_through(qint64 most_bytes)
    {
        const auto entries = zip_.headers();
        if (!entries) return false;
        QSet<QString> names;
        // A negative limit counts as 0. Each size is compared with the room before it is
        // subtracted, so the unsigned number can't wrap around.
        quint64 room = quint64(std::max(most_bytes, qint64(0)));
        for (const reader::header &entry : *entries) {
            // Cleaned and in lower case, so that A.txt and ./a.txt count as the same name; both
            // would end up at one target.
            const QString &name = entry.name, key = QDir::cleanPath(name).toLower();
            // A name with the draft suffix could clash with another file's draft, or be deleted as
            // a leftover by prepare_folder.
            const bool is_own = !names.contains(key) && !key.contains(draft_suffix);
            if (!is_own || name.size() > PATH_MAX || !stays_inside(name) || S_ISLNK(entry.mode) || entry.size > room) return false;
            names << key;
            room -= entry.size;
            // Every entry adds one item, so the number of items so far is the entry's place. It
            // has to be stored, because put_in_place sorts the items.
            items_.push_back({.place = items_.size(),
                              .target = rt::path(folder_ + "/" + name),
                              .is_folder = name.endsWith('/'),
                              .is_program = (entry.mode & S_IXUSR) != 0,
                              .is_descriptor = key.startsWith("ini/vorn") && key.endsWith(".xml")});
        }
        return true;
    }

    // The sizes checked before were only claims, so the bytes really written are counted here
    // against one room for all files.
    bool write_drafts(const QByteArray &password, qint64 room)
    {
        for (item &one : items_)
            if (!(one.is_folder ? prepare_folder(one.target) : write_draft(one, password, room))) return false;
        // Tested once all folders exist, so that an archive with both a and a/b is caught too. A
        // file can't replace a folder, and this must show before the first target changes.
        return std::ranges::none_of(items_, [](const item &one) { return !one.is_folder && QFileInfo(one.target).isDir(); });
    }

    bool put_in_place()
    {
        // From here on the new folders hold files that are to stay, so the destructor no longer
        // tries to remove them.
        new_folders_.clear();
        // False sorts before true, which puts the descriptors last; the others keep the archive's
        // order. If the work breaks off before them, the old descriptors still stand.
        std::ranges::stable_sort(items_, {}, &item::is_descriptor);
        for (item &one : items_) {
            if (one.is_folder) continue;
            if (!rt::put_in_place(one.draft(), one.target)) return false;
            // The draft is now the target, so there is nothing left for the destructor to remove.
            one.is_drafted = false;
        }
        return true;
    }

private:
    struct item
    {
        std::size_t place; ///< in the archive
        QString target;
        bool is_folder, is_program, is_descriptor;
        // True from the moment this run creates the draft until it is put in place. A draft that
        // something else made is thus not removed by the destructor.
        bool is_drafted = false;

        QString draft() const { return target + draft_suffix; }
    };

    // Goes up to the first folder that exists and makes the missing ones on the way back. For
    // a/b/c the list becomes a/b/c, a/b, a, the order in which they can be removed.
    bool make_folder(const QString &folder)
    {
        if (QFileInfo(folder).isDir()) return true;
        if (!make_folder(QFileInfo(folder).path()) || !rt::make_folder(folder)) return false;
        new_folders_.prepend(folder);
        return rt::sync_to_drive(QFileInfo(folder).path());
    }

    /// Makes it, or rids it of the drafts of an attempt that was killed.
    bool prepare_folder(const QString &folder)
    {
        // The clearing must happen once for a folder, as a second round would delete the drafts of
        // this very run.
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
        // Archives from other systems may carry no Unix rights, so a target that is executable
        // already also makes its draft executable.
        if (one.is_program || QFileInfo(one.target).isExecutable()) rights |= QFile::ExeOwner | QFile::ExeGroup | QFile::ExeOther;
        // NewOnly fails if the draft exists, so a true flag means that this run made it.
        one.is_drafted = prepare_folder(QFileInfo(one.target).path()) && draft.open(QIODevice::NewOnly, rights);
        if (one.is_drafted) keep_shared(draft, one.target);
        // The flush hands Qt's buffer to the system and has to come before the sync, which could
        // not reach those bytes otherwise.
        return one.is_drafted && zip_.copy(one.place, password, draft, room) && draft.flush() && rt::sync_to_drive(one.draft());
    }

    /// Whoever could use the former file can use the new one, whatever rights this user's own new files get.
    static void keep_shared(QFile &draft, const QString &target)
    {
        constexpr QFile::Permissions others = QFile::ReadOther | QFile::WriteOther | QFile::ExeOther;
        const QFileInfo former(target);
        // Rights are taken over only when both files are programs or neither is; otherwise a new
        // program could lose its execute right for others. A former file of mode 0640 takes the
        // read right for others from a draft of 0644. In the other case the folder serves as the
        // model.
        const bool is_alike = former.exists() && former.isExecutable() == bool(draft.permissions() & QFile::ExeOwner);
        if (is_alike) draft.setPermissions((draft.permissions() & ~others) | (former.permissions() & others));
        rt::share_like(draft.handle(), is_alike ? target : former.path());
    }

    // Must stay ahead of zip_, which is built on it: members are made in this order and destroyed
    // in reverse.
    QFile file_;
    reader zip_;
    QString folder_; ///< from the installation directory, so that files are found whatever the case of their letters
    std::vector<item> items_;
    QSet<QString> prepared_;
    QStringList new_folders_; ///< the deepest first
};

} // namespace

QByteArray packed(const std::vector<entry> &entries)
{
    return new_archive([&](zipFile zip) { return std::ranges::all_of(entries, [zip](const entry &one) { return add(zip, one); }); });
}

std::optional<QByteArray> file_in(const QByteArray &zip, const QString &name, qint64 most_bytes)
{
    QByteArray file;
    QBuffer bytes, content(&file);
    bytes.setData(zip);
    reader opened(bytes);
    const auto headers = opened.headers().value_or(std::vector<reader::header>());
    const auto found = std::ranges::find_if(
        headers, [&](const reader::header &one) { return name.isEmpty() || one.name.compare(name, Qt::CaseInsensitive) == 0; });
    if (found == headers.end()) return {};
    // The size in the archive is only a claim, so it is capped before any room is made for it.
    rt::make_room(file, std::min({qint64(found->size), most_bytes, rt::most_guessed}));
    if (!content.open(QIODevice::WriteOnly) || !opened.copy(std::size_t(found - headers.begin()), {}, content, most_bytes)) return {};
    return file;
}

std::optional<QStringList> names_in(const QString &zip_file)
{
    QFile file(rt::path(zip_file));
    const auto headers = reader(file).headers();
    if (!headers) return {};
    QStringList names;
    for (const reader::header &one : *headers) names << QDir::cleanPath(one.name);
    return names;
}

bool unpack(const QString &zip_file, const QString &folder, const QString &password, qint64 most_bytes)
{
    unpacking work(zip_file, folder);
    return work.look_through(most_bytes) && work.write_drafts(password.toUtf8(), most_bytes) && work.put_in_place();
}

} // namespace archive
