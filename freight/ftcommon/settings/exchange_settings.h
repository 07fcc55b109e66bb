#pragma once

#include <QString>

class nvo_profile;

/// How the exchange server is reached.
struct exchange_settings
{
    QString host {}, http_port {}, ssl_port {};
    QString proxy_type {}, proxy_host {}, proxy_port {};
    QString user_name {}, password {}; ///< of the proxy

    static exchange_settings read(const nvo_profile &from);
    bool write(const nvo_profile &to) const; ///< whether all were written; none is when one cannot be stored

    /// Empties what the proxy type makes no use of.
    void drop_unused();
};

/// In the order in which they are checked; a settings window is told the number of the one to ask for.
enum class exchange_setting { none, host, http_port, ssl_port, proxy_type, proxy_host, proxy_port, user_name, password };

/// The first setting that is needed and missing, or that is no port and no proxy type. Whoever takes an empty
/// password may go on at `password`, the last one.
exchange_setting first_missing(const exchange_settings &settings);
/// The first one with a character that cannot be stored.
exchange_setting first_unstorable(const exchange_settings &settings);
