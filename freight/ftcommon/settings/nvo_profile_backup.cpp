#include "ftcommon/settings/nvo_profile.h"

#include "runtime/core/files.h"
#include "runtime/database/transaction.h"
#include "runtime/windows/dialogs.h"

#include <filesystem>

namespace {

bool is_sound(const QString &database)
{
    rt::transaction copy;
    QString answer;
    return copy.connect({.file = database, .journal = rt::connection::journal_mode::rollback})
        && copy.select("PRAGMA integrity_check").into(answer) && answer == "ok";
}

bool rename(const QString &from, const QString &to)
{
    std::error_code failure;
    std::filesystem::rename(rt::path(from).toStdString(), rt::path(to).toStdString(), failure);
    return !failure;
}

} // namespace

bool nvo_profile::of_backup_database() const
{
    const QString folder = of_vorn_read_backuppath();
    if (!folder.isEmpty() && of_compactandrepairaccessdb(".\\database\\vorn.db", folder, "backup.db", false, false)) return true;
    rt::message_box("出错信息", "数据库备份失败！");
    return false;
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

    const QString target = as_target_dir + "/" + as_target_mdbname, copy = target + ".new";
    rt::remove_file(copy); // of a backup that broke off
    rt::transaction source;
    if (!source.connect({.file = as_source_mdbname})) return false;
    if (!source.copy_to(copy) || !is_sound(copy) || !rename(copy, target)) {
        rt::remove_file(copy);
        return false;
    }
    return !ab_replace || source.compact();
}
