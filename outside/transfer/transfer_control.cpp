/*
 * Sends and fetches files over HTTP and HTTPS with libcurl, and packs and unpacks archives. Each
 * public method first asks the switchboard, whose scripted answer replaces the real work. A
 * transfer otherwise builds a request from the stored proxy, so the proxy must be set beforehand.
 * The request collects failed options in one flag, and perform doesn't start once it is down. A
 * reply goes into a QSaveFile and takes its place only after the whole transfer has succeeded.
 */
#include "outside/transfer/transfer_control.h"

#include "outside/switchboard/switchboard.h"
#include "outside/transfer/archive.h"
#include "runtime/core/files.h"
#include "runtime/core/settings.h"

#include <QFileInfo>
#include <QSaveFile>
#include <QUrl>

#include <curl/curl.h>

#include <memory>

namespace {

// The index is the kind given to setproxyservertype, so the order must stay, and http_proxy must
// name the first. With the last kind the proxy looks up the host's name.
constexpr curl_proxytype proxy_kinds[] {CURLPROXY_HTTP, CURLPROXY_SOCKS4, CURLPROXY_SOCKS5_HOSTNAME};
constexpr int http_proxy = 0;
constexpr long least_bytes_a_second = 1000; ///< a transfer that stays below has stalled

QString setting(const QString &key) { return rt::read_setting("ini/outside.ini", "Transfer", key); }

long number_setting(const QString &key, int otherwise)
{
    // Text that is no number reads as 0, so missing, malformed, zero and negative settings all
    // give the fallback.
    const int number = setting(key).toInt();
    return number > 0 ? number : otherwise;
}

/// Packed or unpacked.
qint64 largest_archive() { return qint64(number_setting("UnpackMegabytes", 1024)) << 20; }

bool is_port(int port) { return port >= 1 && port <= 65535; }

/// Empty, which no transfer takes, when the host or the port is none.
QByteArray address_of(const QString &scheme, const QString &host, int port, const QString &url_object = "/")
{
    QUrl server;
    server.setScheme(scheme);
    server.setHost(host);
    // QUrl drops a host that it finds invalid, so this catches malformed names as well as empty
    // ones.
    if (server.host().isEmpty() || !is_port(port)) return {};
    server.setPort(port);
    // The object gets a leading slash if it has none, and is encoded: "a b" becomes "/a%20b".
    return server.toEncoded() + QUrl(url_object.startsWith('/') ? url_object : "/" + url_object).toEncoded();
}

} // namespace

/// One connection, through the proxy when there is one.
class transfer_control::request
{
public:
    // Curl copies these texts, so temporaries will do. An https address can be redirected to https
    // only. There is no limit on the total time: a large file may take long, as long as it doesn't
    // stay below the least speed for the given seconds.
    request(const proxy_server &proxy, const QByteArray &address)
    {
        set(CURLOPT_URL, address.constData());
        set(CURLOPT_PROTOCOLS_STR, "http,https");
        set(CURLOPT_REDIR_PROTOCOLS_STR, address.toLower().startsWith("https") ? "https" : "http,https");
        set(CURLOPT_NOSIGNAL, 1L);
        set(CURLOPT_CONNECTTIMEOUT, number_setting("ConnectSeconds", 10));
        set(CURLOPT_LOW_SPEED_LIMIT, least_bytes_a_second);
        set(CURLOPT_LOW_SPEED_TIME, number_setting("StallSeconds", 30));
        trust(setting("CaFile"));
        go_through(proxy);
    }

    // Ends once the connection stands, without sending a request for a page. The tunnel makes an
    // HTTP proxy connect onward to the server; otherwise reaching the proxy alone would count as
    // success.
    bool connect()
    {
        set(CURLOPT_CONNECT_ONLY, 1L);
        set(CURLOPT_HTTPPROXYTUNNEL, 1L);
        return perform();
    }
    // The code is the proxy's reply to CONNECT and stays 0 when none came, so a timeout is no
    // refusal but a 403 is.
    bool was_tunnel_refused() const { return told(CURLINFO_HTTP_CONNECTCODE) >= 300; }

    /// Whether the server gave an answer, and not the proxy one of its own.
    bool head()
    {
        constexpr long proxy_wants_login = 407, first_failure = 500;
        set(CURLOPT_NOBODY, 1L);
        // A 404 still proves that the server is there. Codes from 500 on count as no answer, since
        // a proxy reports an unreachable server with 502 or 504.
        return perform() && status() != proxy_wants_login && status() < first_failure;
    }

    // An empty reply is accepted here, in contrast to post. After redirects, the last reply's
    // status counts.
    bool get(const QString &file)
    {
        set(CURLOPT_FOLLOWLOCATION, 1L);
        set(CURLOPT_MAXREDIRS, 5L);
        return save_reply(file, 0);
    }

    bool post(const QString &file, const QString &reply_file)
    {
        // Curl copies neither the body nor the header list, so both must live until save_reply
        // returns.
        const std::optional<QByteArray> body = rt::read_file(file);
        if (!body) return false;
        // The bare "Expect:" removes a header that curl may add to larger posts, and with it the
        // wait for the server's consent.
        const std::unique_ptr<curl_slist, decltype(&curl_slist_free_all)> headers(
            curl_slist_append(curl_slist_append(nullptr, "Content-Type: application/zip"), "Expect:"), curl_slist_free_all);
        set(CURLOPT_HTTPHEADER, headers.get());
        set(CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(body->size()));
        set(CURLOPT_POSTFIELDS, body->constData());
        return save_reply(reply_file, 1);
    }

private:
    // Curl reads the value from a variable argument list without converting it, so the type must
    // be exactly the one that the option wants: 1L, not 1.
    template <class Value>
    void set(CURLoption option, Value value)
    {
        is_set_up_ &= curl_easy_setopt(handle_.get(), option, value) == CURLE_OK;
    }

    long told(CURLINFO what) const
    {
        long number = 0;
        curl_easy_getinfo(handle_.get(), what, &number);
        return number;
    }
    long status() const { return told(CURLINFO_RESPONSE_CODE); }
    bool perform() { return is_set_up_ && curl_easy_perform(handle_.get()) == CURLE_OK; }

    void trust(const QString &certificates)
    {
        // Without a file of its own, the request keeps curl's default certificates. With one, the
        // default folder is switched off too, so that nothing else is accepted.
        if (certificates.isEmpty()) return;
        set(CURLOPT_CAINFO, QFile::encodeName(rt::path(certificates)).constData());
        set(CURLOPT_CAPATH, static_cast<const char *>(nullptr));
    }

    /// The empty texts keep the environment's proxies and exceptions out.
    void go_through(const proxy_server &proxy)
    {
        set(CURLOPT_NOPROXY, "");
        if (proxy.kind < 0 || proxy.kind >= std::ssize(proxy_kinds)) return set(CURLOPT_PROXY, "");
        // Curl takes an empty host for no proxy and would connect directly, so the request is made
        // to fail instead.
        is_set_up_ &= !proxy.host.isEmpty();
        set(CURLOPT_PROXY, proxy.host.toUtf8().constData());
        set(CURLOPT_PROXYPORT, long(proxy.port));
        set(CURLOPT_PROXYTYPE, long(proxy_kinds[proxy.kind]));
        if (!proxy.user.isEmpty()) set(CURLOPT_PROXYUSERNAME, proxy.user.toUtf8().constData());
        if (!proxy.password.isEmpty()) set(CURLOPT_PROXYPASSWORD, proxy.password.toUtf8().constData());
    }

    // The state of the write callback. Curl holds just a pointer to it, so it must outlive
    // perform.
    struct reply
    {
        QSaveFile file;
        qint64 room = largest_archive();
    };

    bool save_reply(const QString &name, qint64 least_bytes)
    {
        reply saved {.file = QSaveFile(rt::path(name))};
        QSaveFile &file = saved.file;
        if (!file.open(QIODevice::WriteOnly)) return false;
        set(CURLOPT_WRITEFUNCTION, &request::write);
        set(CURLOPT_WRITEDATA, &saved);
        // Putting in place comes last. If a check before it fails, QSaveFile discards the new
        // content when it is destroyed, and the former file stays.
        return perform() && status() == 200 && file.pos() >= least_bytes && rt::put_in_place(file);
    }

    static std::size_t write(char *bytes, std::size_t, std::size_t count, void *target)
    {
        auto &[file, room] = *static_cast<reply *>(target);
        // Any count other than the one received makes curl break off the transfer. That is how
        // both a reply beyond the room and a failed write, whose -1 becomes 0, end it.
        return (room -= qint64(count)) < 0 ? 0 : std::size_t(std::max(file.write(bytes, qint64(count)), qint64(0)));
    }

    // If curl gives no handle, setting the first option fails, which keeps perform from running.
    const std::unique_ptr<CURL, decltype(&curl_easy_cleanup)> handle_ {curl_easy_init(), curl_easy_cleanup};
    bool is_set_up_ = true;
};

bool transfer_control::setproxyservertype(int kind, const QString &user, const QString &password)
{
    if (const auto answer = switchboard::ask("setproxyservertype", {kind, user, switchboard::secret()})) return answer->result;
    // The kind isn't checked here; go_through takes one outside the table, such as -1, for no
    // proxy.
    proxy_.kind = kind;
    proxy_.user = user;
    proxy_.password = password;
    return true;
}

bool transfer_control::setproxyipport(const QString &host, int port)
{
    if (const auto answer = switchboard::ask("setproxyipport", {host, port})) return answer->result;
    // A refused call leaves the former host and port in force.
    if (host.isEmpty() || !is_port(port)) return false;
    proxy_.host = host;
    proxy_.port = port;
    return true;
}

bool transfer_control::isservercanconnect(const QString &host, int port) const
{
    if (const auto answer = switchboard::ask("isservercanconnect", {host, port})) return answer->result;
    const QByteArray address = address_of("http", host, port);
    request tunnel(proxy_, address);
    // Many HTTP proxies allow tunnels only to certain ports, so a refused one is followed by a
    // plain HEAD request. That takes a second request, because the first is set to connect only.
    return tunnel.connect() || (proxy_.kind == http_proxy && tunnel.was_tunnel_refused() && request(proxy_, address).head());
}

bool transfer_control::addonefile(const QString &file, const QString &archive) const
{
    if (const auto answer = switchboard::ask("addonefile", {file, archive})) return answer->result;
    const std::optional<QByteArray> content = rt::read_file(file);
    // A file that can't be read and a failed packing both give empty bytes, so the archive isn't
    // touched. The entry bears the bare file name, without folders.
    const QByteArray zip = content ? archive::packed({{QFileInfo(rt::path(file)).fileName(), *content}}) : QByteArray();
    return !zip.isEmpty() && rt::write_file(archive, zip);
}

bool transfer_control::extracefile(const QString &archive, const QString &folder, const QString &password) const
{
    if (const auto answer = switchboard::ask("extracefile", {archive, folder, switchboard::secret()})) return answer->result;
    return archive::unpack(archive, folder, password, largest_archive());
}

bool transfer_control::postfileto80andsavefile(const QString &host, int port, const QString &url_object, const QString &file,
                                               const QString &reply_file) const
{
    if (const auto answer = switchboard::ask("postfileto80andsavefile", {host, port, url_object, file, reply_file})) return answer->result;
    // The port is the one given; nothing here ties it to 80.
    return request(proxy_, address_of("http", host, port, url_object)).post(file, reply_file);
}

bool transfer_control::postfiletosslandsavefile(const QString &host, int port, const QString &url_object, const QString &file,
                                                const QString &reply_file) const
{
    if (const auto answer = switchboard::ask("postfiletosslandsavefile", {host, port, url_object, file, reply_file})) return answer->result;
    return request(proxy_, address_of("https", host, port, url_object)).post(file, reply_file);
}

bool transfer_control::gethttptofile(const QString &address, const QString &file) const
{
    if (const auto answer = switchboard::ask("gethttptofile", {address, file})) return answer->result;
    const QUrl whole(address);
    // QUrl turns the scheme into lower case, so HTTP passes as well. Other schemes, or none, end
    // here before a connection is made.
    return (whole.scheme() == "http" || whole.scheme() == "https") && request(proxy_, whole.toEncoded()).get(file);
}

bool transfer_control::getssltofile(const QString &host, int port, const QString &url_object, const QString &file) const
{
    if (const auto answer = switchboard::ask("getssltofile", {host, port, url_object, file})) return answer->result;
    return request(proxy_, address_of("https", host, port, url_object)).get(file);
}
