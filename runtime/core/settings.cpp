#include "runtime/core/settings.h"

#include "runtime/core/files.h"
#include "runtime/core/text.h"

#include <QFile>
#include <QFileInfo>

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

namespace rt {

namespace {

/// The programs of the suite share their settings: one writes at a time, so that none takes another's line back.
/// The file is private, else any user could keep the turn for himself; where there is another user's, or none, one writes without.
class writing_turn
{
public:
    explicit writing_turn(const QString &file)
        : lock_(::open(QFile::encodeName(QFileInfo(path(file)).path() + "/.settings.lock").constData(),
                       O_RDWR | O_CREAT | O_NOFOLLOW | O_CLOEXEC, 0600))
    {
        struct stat its = {};
        if (::fstat(lock_, &its) == 0 && !is_another_user(its.st_uid)) ::flock(lock_, LOCK_EX);
    }
    ~writing_turn() { ::close(lock_); }
    writing_turn(const writing_turn &) = delete;

private:
    const int lock_;
};

/// The lines of a settings file as bytes, each with its own line end, so that what is not changed stays as it is.
QList<QByteArray> lines_of(const QByteArray &content)
{
    QList<QByteArray> lines;
    for (qsizetype start = 0; start < content.size();) {
        const auto end = content.indexOf('\n', start);
        const auto next = end < 0 ? content.size() : end + 1;
        lines += content.mid(start, next - start);
        start = next;
    }
    return lines;
}

bool is_section(const QString &line) { return line.startsWith('[') && line.endsWith(']'); }

bool is_section(const QString &line, const QString &name)
{
    return is_section(line) && line.mid(1, line.size() - 2).trimmed().compare(name, Qt::CaseInsensitive) == 0;
}

bool is_entry(const QString &line, const QString &key)
{
    const auto equals = line.indexOf('=');
    return equals > 0 && line.left(equals).trimmed().compare(key, Qt::CaseInsensitive) == 0;
}

struct location
{
    qsizetype entry = -1;       ///< the key's line
    qsizetype section_end = -1; ///< after the section's last line that is not blank
    QString value {};
};

location find_setting(const QList<QByteArray> &lines, const QString &section, const QString &key)
{
    location found;
    bool inside = false;
    for (qsizetype i = 0; i < lines.size(); ++i) {
        const QString line = from_gbk(lines[i]).trimmed();
        if (is_section(line)) {
            if (inside) break;
            inside = is_section(line, section);
        }
        if (!inside || line.isEmpty()) continue;
        found.section_end = i + 1;
        if (!is_entry(line, key)) continue;
        found.entry = i;
        found.value = line.mid(line.indexOf('=') + 1).trimmed();
        break;
    }
    return found;
}

/// Nothing when the file is there and cannot be read.
std::optional<QByteArray> content_to_change(const QString &file)
{
    const auto content = read_file(file);
    return content || file_exists(file) ? content : QByteArray();
}

} // namespace

QString read_setting(const QString &file, const QString &section, const QString &key, const QString &otherwise)
{
    const auto content = read_file(file);
    if (!content) return otherwise;
    const location found = find_setting(lines_of(*content), section, key);
    return found.entry < 0 ? otherwise : found.value;
}

bool is_storable_setting(const QString &value)
{
    return value == value.trimmed() && !value.contains('\n') && !value.contains('\r') && first_outside_gbk(value).isEmpty();
}

bool write_setting(const QString &file, const QString &section, const QString &key, const QString &value)
{
    if (!is_storable_setting(value)) return false;
    const writing_turn turn(file);
    const auto content = content_to_change(file);
    if (!content) return false;

    auto lines = lines_of(*content);
    const QByteArray line_end = lines.isEmpty() || lines.first().endsWith("\r\n") ? "\r\n" : "\n";
    const QByteArray entry = to_gbk(key + "=" + value) + line_end;
    const location found = find_setting(lines, section, key);
    if (found.entry >= 0) {
        lines[found.entry] = entry;
        return write_file(file, lines.join());
    }
    if (!lines.isEmpty() && !lines.last().endsWith('\n')) lines.last() += line_end;
    if (found.section_end >= 0)
        lines.insert(found.section_end, entry);
    else
        lines << to_gbk("[" + section + "]") + line_end << entry;
    return write_file(file, lines.join());
}

bool can_write_settings(const QString &file)
{
    const writing_turn turn(file);
    const auto content = content_to_change(file);
    return content && write_file(file, *content);
}

} // namespace rt
