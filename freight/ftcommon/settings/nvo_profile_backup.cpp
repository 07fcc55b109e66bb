#include "ftcommon/settings/nvo_profile.h"

#include "ftcommon/helpers/please_wait.h"
#include "runtime/core/clock.h"
#include "runtime/core/files.h"
#include "runtime/core/turn.h"
#include "runtime/database/transaction.h"
#include "runtime/windows/dialogs.h"

#include <QFile>
#include <QFileInfo>
#include <QRandomGenerator>

#include <cstdio>
#include <limits>
#include <sys/stat.h>

using rt::sqlca;

namespace {

const QString backup_name = "backup.db";

/// Whether another user could exchange a file there, or a folder on the way to it, between two uses of its name.
bool others_may_write(QString folder)
{
    for (mode_t guard = 0;; guard = S_ISVTX) { // which keeps the names in a folder to their owners, but lets new ones in
        struct stat its = {};
        if (::stat(QFile::encodeName(folder).constData(), &its) != 0 || rt::is_another_user(its.st_uid)) return true;
        if ((its.st_mode & (S_IWGRP | S_IWOTH)) && !(its.st_mode & guard)) return true;
        if (folder == "/") return false;
        folder = QFileInfo(folder).path();
    }
}

/// A file that was emptied passes every check, but has no tables.
bool is_sound(const QString &database)
{
    rt::transaction copy;
    QString answer;
    return copy.connect({.file = database, .journal = rt::connection::journal_mode::rollback})
        && copy.select("PRAGMA integrity_check").into(answer) && answer == "ok"
        && copy.select("SELECT name FROM sqlite_schema").into(answer);
}

/// The mark that a database shares with its copies alone; empty when there is none.
QByteArray mark_of(const QString &database)
{
    constexpr qsizetype header_size = 100, place = 60, size = 4; // of the user version
    QFile file(rt::path(database));
    const QByteArray header = file.open(QIODevice::ReadOnly) ? file.read(header_size) : QByteArray();
    const QByteArray mark = header.startsWith("SQLite format 3") ? header.mid(place, size) : QByteArray();
    return mark == QByteArray(size, '\0') ? QByteArray() : mark;
}

QString unused_name(const QString &stem)
{
    QString name = stem + ".db";
    for (int count = 2; rt::file_exists(name); ++count) name = stem + "-" + QString::number(count) + ".db";
    return name;
}

/// A backup of another database may be all that is left of it: it gets a name that no backup takes.
bool set_other_aside(const QString &backup, const QString &copy)
{
    if (!rt::file_exists(backup)) return true;
    const QByteArray mark = mark_of(backup);
    if (!mark.isEmpty() && mark == mark_of(copy)) return true;
    const QFileInfo file(rt::path(backup));
    const QString stem = file.path() + "/" + file.completeBaseName() + rt::now().toString("-yyyyMMdd-HHmmss");
    // Where it may not rename, the toolkit copies instead, for all to read, and whatever a link leads to.
    return std::rename(QFile::encodeName(file.filePath()).constData(), QFile::encodeName(unused_name(stem)).constData()) == 0
        && rt::sync_to_drive(file.path());
}

} // namespace

bool nvo_profile::of_backup_database() const
{
    const QString folder = of_vorn_read_backuppath();
    const auto back_up = [&] {
        return of_compactandrepairaccessdb(".\\database\\vorn.db", folder, backup_name, /*ab_replace=*/false, /*ab_tip=*/false);
    };
    if (!folder.isEmpty() && while_waiting(back_up)) return true;
    rt::message_box("出错信息", "数据库备份失败！");
    return false;
}

bool nvo_profile::mark_database()
{
    int mark = 0;
    if (!sqlca.select("PRAGMA user_version").into(mark)) return false;
    if (mark != 0) return true;
    mark = QRandomGenerator::system()->bounded(1, std::numeric_limits<int>::max());
    return sqlca.finish(sqlca.execute("PRAGMA user_version = " + QString::number(mark)));
}

bool nvo_profile::of_compactandrepairaccessdb(const QString &as_source_mdbname, const QString &as_target_dir,
                                              const QString &as_target_mdbname, bool ab_replace, bool ab_tip)
{
    if (!rt::file_exists(as_source_mdbname)) {
        if (ab_tip) rt::message_box("错误信息", "源数据库文件不存在！");
        return false;
    }
    const rt::wait_pointer waiting;
    if (!rt::folder_exists(as_target_dir) && !rt::make_folder(as_target_dir)) return false;

    // SQLite opens its files by name, so the copy is made where nobody else can exchange it.
    const QString folder = QFileInfo(rt::path(as_target_dir)).canonicalFilePath();
    const bool is_shared = others_may_write(folder);
    const QString workplace = is_shared ? QFileInfo(rt::path(as_source_mdbname)).path() : folder;
    const QString target = folder + "/" + as_target_mdbname, copy = workplace + "/" + as_target_mdbname + ".new";
    const rt::turn at_target(folder + "/backup.lock"), at_copy(workplace + "/copy.lock");
    if (!at_target.has_come() || !at_copy.has_come()) return false;
    rt::remove_file(copy); // of a backup that broke off
    rt::transaction source;
    if (!source.connect({.file = as_source_mdbname})) return false;
    const bool is_backed_up = source.copy_to(copy) && is_sound(copy) && set_other_aside(target, copy)
                           && (is_shared ? rt::copy_private_file(copy, target) : rt::put_in_place(copy, target));
    rt::remove_file(copy);
    return is_backed_up && (!ab_replace || source.compact());
}
