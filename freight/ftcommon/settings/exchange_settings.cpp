#include "ftcommon/settings/exchange_settings.h"

#include "ftcommon/helpers/nvo_cipher.h"
#include "ftcommon/settings/nvo_profile.h"
#include "runtime/core/text.h"

#include <algorithm>

exchange_settings exchange_settings::read(const nvo_profile &from)
{
    return {
        .host = from.of_vorn_read_host(),
        .http_port = from.of_vorn_read_httpport(),
        .ssl_port = from.of_vorn_read_sslport(),
        .proxy_type = from.of_vorn_read_proxytype(),
        .proxy_host = from.of_vorn_read_proxyhost(),
        .proxy_port = from.of_vorn_read_proxyport(),
        .user_name = from.of_vorn_read_username(),
        .password = from.of_vorn_read_userpasswd(),
    };
}

bool exchange_settings::write(const nvo_profile &to) const
{
    if (first_unstorable(*this) != exchange_setting::none) return false;
    const bool written[] {
        to.of_vorn_write_host(host),
        to.of_vorn_write_httpport(http_port),
        to.of_vorn_write_sslport(ssl_port),
        to.of_vorn_write_proxytype(proxy_type),
        to.of_vorn_write_proxyhost(proxy_host),
        to.of_vorn_write_proxyport(proxy_port),
        to.of_vorn_write_username(user_name),
        to.of_vorn_write_userpasswd(password),
    };
    return std::ranges::all_of(written, std::identity());
}

void exchange_settings::drop_unused()
{
    if (!nvo_profile::of_proxy_get_use(proxy_type)) proxy_host = proxy_port = "";
    if (nvo_profile::of_proxy_get_state(proxy_type) != 1) user_name = password = "";
}

exchange_setting first_missing(const exchange_settings &settings)
{
    if (settings.host.isEmpty()) return exchange_setting::host;
    if (!rt::is_number(settings.http_port)) return exchange_setting::http_port;
    if (!rt::is_number(settings.ssl_port)) return exchange_setting::ssl_port;
    const int type = nvo_profile::of_proxy_get_state(settings.proxy_type);
    if (type < 0) return exchange_setting::proxy_type;
    if (!nvo_profile::of_proxy_get_use(settings.proxy_type)) return exchange_setting::none;
    if (settings.proxy_host.isEmpty()) return exchange_setting::proxy_host;
    if (!rt::is_number(settings.proxy_port)) return exchange_setting::proxy_port;
    if (type != 1) return exchange_setting::none;
    if (settings.user_name.isEmpty()) return exchange_setting::user_name;
    return settings.password.isEmpty() ? exchange_setting::password : exchange_setting::none;
}

exchange_setting first_unstorable(const exchange_settings &settings)
{
    const std::pair<exchange_setting, QString> plain[] {
        {exchange_setting::host, settings.host},
        {exchange_setting::http_port, settings.http_port},
        {exchange_setting::ssl_port, settings.ssl_port},
        {exchange_setting::proxy_type, settings.proxy_type},
        {exchange_setting::proxy_host, settings.proxy_host},
        {exchange_setting::proxy_port, settings.proxy_port},
        {exchange_setting::user_name, settings.user_name},
    };
    for (const auto &[which, value] : plain)
        if (!rt::is_storable_setting(value)) return which;
    return nvo_cipher::refusal_of(settings.password).isEmpty() ? exchange_setting::none : exchange_setting::password;
}
