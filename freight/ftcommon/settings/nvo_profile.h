#pragma once

#include "runtime/core/settings.h"

namespace rt {
class drop_down_list;
}

/// The settings file that the programs of the suite share, the proxy types, and the backup of the database.
///
/// A reader gives "" for what is missing; a writer is false when the value could not be stored.
class nvo_profile
{
public:
    QString of_vorn_read_backuppath() const { return read("BackupPath"); }
    QString of_vorn_read_host() const { return read("Host"); }
    QString of_vorn_read_httpport() const { return read("HttpPort"); }
    QString of_vorn_read_sslport() const { return read("SSLPort"); }
    QString of_vorn_read_proxytype() const { return read("ProxyType"); }
    QString of_vorn_read_proxyhost() const { return read("ProxyHost"); }
    QString of_vorn_read_proxyport() const { return read("ProxyPort"); }
    QString of_vorn_read_username() const { return read("UserName"); }
    QString of_vorn_read_userpasswd() const; ///< deciphered

    bool of_vorn_write_backuppath(const QString &as_value) const { return write("BackupPath", as_value); }
    bool of_vorn_write_host(const QString &as_value) const { return write("Host", as_value); }
    bool of_vorn_write_httpport(const QString &as_value) const { return write("HttpPort", as_value); }
    bool of_vorn_write_sslport(const QString &as_value) const { return write("SSLPort", as_value); }
    bool of_vorn_write_proxytype(const QString &as_value) const { return write("ProxyType", as_value); }
    bool of_vorn_write_proxyhost(const QString &as_value) const { return write("ProxyHost", as_value); }
    bool of_vorn_write_proxyport(const QString &as_value) const { return write("ProxyPort", as_value); }
    bool of_vorn_write_username(const QString &as_value) const { return write("UserName", as_value); }
    bool of_vorn_write_userpasswd(const QString &as_value) const; ///< enciphered
    bool can_be_written() const { return rt::can_write_settings(is_inifile); }

    // --- Proxy types by name, in any letter case
    static int of_proxy_get_value(const QString &as_proxytype); ///< the transfer control's code; -1: no such type
    static int of_proxy_get_state(const QString &as_proxytype); ///< 1: takes a user name and a password; -1: no such type
    static bool of_proxy_get_use(const QString &as_proxytype);  ///< whether it goes through a proxy server
    /// Fills a list with the types and selects one, "直连" when there is no such type.
    static void of_proxy_set_value(rt::drop_down_list &addlb_list, const QString &as_proxytype);

    /// Backs the local database up into the folder of the settings; the operator is told when that fails.
    bool of_backup_database() const;
    /// Gives the connected database, unless it has one, a random mark by which its backups know each other.
    static bool mark_database();
    /// Writes a compacted copy of a database file; the earlier target stays until the copy is whole, and
    /// under another name when it is of another database. With `ab_replace` the source is compacted too.
    static bool of_compactandrepairaccessdb(const QString &as_source_mdbname, const QString &as_target_dir,
                                            const QString &as_target_mdbname, bool ab_replace, bool ab_tip);

private:
    QString read(const QString &key) const { return rt::read_setting(is_inifile, "VORN", key); }
    bool write(const QString &key, const QString &value) const { return rt::write_setting(is_inifile, "VORN", key, value); }

    QString is_inifile = ".\\ini\\config.ini";
};
