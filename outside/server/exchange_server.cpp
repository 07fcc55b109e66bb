#include "outside/server/exchange_server.h"

#include "outside/server/business_desk.h"
#include "outside/server/certificate.h"
#include "outside/server/upgrade_shelf.h"
#include "outside/transfer/archive.h"
#include "runtime/core/files.h"

#include <QAbstractHttpServer>
#include <QHttpServerRequest>
#include <QHttpServerResponder>
#include <QRegularExpression>
#include <QSslCertificate>
#include <QSslKey>
#include <QSslServer>
#include <QSslSocket>

#include <algorithm>

using status = QHttpServerResponder::StatusCode;

class exchange_server::listener : public QAbstractHttpServer
{
public:
    explicit listener(const QString &packages) : shelf(packages) {}

    struct fault
    {
        QString subject, name;
        int times; ///< below 0: without end
    };

    const upgrade_shelf shelf;
    std::vector<fault> faults;
    int http_port = 0, https_port = 0;

private:
    static constexpr qint64 largest_request = qint64(1) << 30;
    static inline const QString downloads = "/download/";

#if QT_VERSION < QT_VERSION_CHECK(6, 8, 0)
    bool handleRequest(const QHttpServerRequest &request, QTcpSocket *socket) override
    {
        QHttpServerResponder responder = makeResponder(request, socket);
        return answer(request, socket, responder);
    }
    void missingHandler(const QHttpServerRequest &request, QTcpSocket *socket) override
    {
        makeResponder(request, socket).write(status::NotFound);
    }
#else
    bool handleRequest(const QHttpServerRequest &request, QHttpServerResponder &responder) override
    {
        const auto carries_it = [&](const QTcpSocket *one) {
            return one->peerPort() == request.remotePort() && one->localPort() == request.localPort();
        };
        const auto sockets = findChildren<QTcpSocket *>(); // the toolkit no longer tells which
        const auto socket = std::ranges::find_if(sockets, carries_it);
        return socket != sockets.end() && answer(request, *socket, responder);
    }
    void missingHandler(const QHttpServerRequest &, QHttpServerResponder &responder) override { responder.write(status::NotFound); }
#endif

    bool answer(const QHttpServerRequest &request, QTcpSocket *socket, QHttpServerResponder &responder)
    {
        const QString path = request.url().path();
        const bool is_post = request.method() == QHttpServerRequest::Method::Post;
        const bool is_get = request.method() == QHttpServerRequest::Method::Get;
        if (is_post && (path == "/SkpDo" || path == "/servlet/WsbsClient")) return answer_business(request, socket, responder);
        if (is_get && path == downloads + "upgrade.Zip") return send_index(request, socket, responder);
        return is_get && path.startsWith(downloads) && send_package(path.mid(downloads.size()), socket, responder);
    }

    bool answer_business(const QHttpServerRequest &request, QTcpSocket *socket, QHttpServerResponder &responder)
    {
        const auto asked = business_request::read(archive::file_in(request.body(), {}, largest_request).value_or(""));
        const QString fault = take_fault(asked.id);
        return send(socket, responder, fault, [&] { return archive::packed({{"Download.Xml", business_answer(asked, fault)}}); });
    }

    bool send_index(const QHttpServerRequest &request, QTcpSocket *socket, QHttpServerResponder &responder)
    {
        QUrl prefix = request.url().resolved(downloads);
        prefix.setScheme(qobject_cast<QSslSocket *>(socket) ? "https" : "http");
        prefix.setPort(socket->localPort());
        return send(socket, responder, take_fault("index"), [&] { return shelf.index(prefix.toEncoded()); });
    }

    bool send_package(const QString &name, QTcpSocket *socket, QHttpServerResponder &responder)
    {
        std::optional<QByteArray> package = shelf.package(name);
        if (!package) return false;
        QString fault = take_fault("package");
        if (fault == "nozip" && !package->isEmpty()) {
            (*package)[package->size() / 2] ^= 1;
            fault.clear();
        }
        return send(socket, responder, fault, [&] { return *package; });
    }

    /// Sends the archive, unless the fault puts something else in its place; then it is not even made.
    template <class Make>
    bool send(QTcpSocket *socket, QHttpServerResponder &responder, const QString &fault, Make make_archive)
    {
        const auto write = [&](const QByteArray &body) { responder.write(body, "application/zip"); };
        if (fault == "close")
            QMetaObject::invokeMethod(socket, &QTcpSocket::disconnectFromHost, Qt::QueuedConnection);
        else if (fault == "status")
            responder.write(status::InternalServerError);
        else if (fault == "nozip")
            write("This is no archive.");
        else if (fault == "nofile")
            write(archive::packed({{"Other.Xml", "<other/>"}}));
        else if (fault == "hang")
            unanswered_.push_back(std::move(responder));
        else
            write(make_archive());
        return true;
    }

    QString take_fault(const QString &subject)
    {
        for (fault &one : faults) {
            if (one.times == 0 || (one.subject != subject && one.subject != "*")) continue;
            if (one.times > 0) --one.times;
            return one.name;
        }
        return {};
    }

    std::vector<QHttpServerResponder> unanswered_; ///< each keeps its connection open
};

exchange_server::exchange_server(const QString &packages) : listener_(std::make_unique<listener>(packages)) {}
exchange_server::~exchange_server() = default;

int exchange_server::http_port() const { return listener_->http_port; }
int exchange_server::https_port() const { return listener_->https_port; }

QString exchange_server::start(quint16 http, quint16 https)
{
    if (const QStringList unfit = listener_->shelf.unfit(); !unfit.isEmpty()) return "no descriptor with the new ID in " + unfit.join(", ");
    if (!certificate::provide()) return "the certificate can't be made, or not be named in ini/outside.ini";
    const QSslCertificate own(rt::read_file(certificate::file).value_or(""));
    const QSslKey key(rt::read_file(certificate::key_file).value_or(""), QSsl::Ec);
    if (own.isNull() || key.isNull()) return "the certificate or its key can't be read";

    const auto port_of = [this](QTcpServer *server, quint16 port) {
        if (!server->listen(QHostAddress::LocalHost, port)) return 0;
        listener_->bind(server);
        return int(server->serverPort());
    };
    listener_->http_port = port_of(new QTcpServer(listener_.get()), http);
    if (!http_port()) return QString("the port %1 is taken").arg(http);
    QSslConfiguration encryption = QSslConfiguration::defaultConfiguration();
    encryption.setLocalCertificate(own);
    encryption.setPrivateKey(key);
    auto *encrypted = new QSslServer(listener_.get());
    encrypted->setSslConfiguration(encryption);
    encrypted->setHandshakeTimeout(60'000); // a busy machine can miss the usual five seconds
    listener_->https_port = port_of(encrypted, https);
    return https_port() ? QString() : QString("the port %1 is taken").arg(https);
}

bool exchange_server::add_fault(const QString &fault)
{
    static const QRegularExpression form("^([A-Z]+|index|package|\\*)="
                                         "(refuse|error|empty|type|taxpayer|office|id|text|base64|nofile|nozip|status|close|hang)"
                                         "(?::([0-9]{1,9}))?$");
    const QRegularExpressionMatch parts = form.match(fault);
    if (parts.hasMatch())
        listener_->faults.push_back({parts.captured(1), parts.captured(2), parts.hasCaptured(3) ? parts.captured(3).toInt() : -1});
    return parts.hasMatch();
}
