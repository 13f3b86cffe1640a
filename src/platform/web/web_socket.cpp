/*
 * Connects one WebSocket of a page with the program. The constructor asks the program whether to
 * accept; its answer leads to `accept`, where a `QWebSocketServer` of the link's own does the
 * handshake, and then to `opened`, which passes on what arrives and runs the work that has waited.
 * The link ends with its connection or its socket.
 */
#include "platform/web/web_socket.h"

#include "platform/web/web_http.h"

#include <QTcpSocket>
#include <QWebSocket>
#include <QWebSocketServer>

namespace zalvor::web {

#if QT_VERSION < QT_VERSION_CHECK(6, 5, 0)
// Here the signal shares its name with a getter, so the overload must be picked.
constexpr auto error_signal = qOverload<QAbstractSocket::SocketError>(&QWebSocket::error);
#else
constexpr auto error_signal = &QWebSocket::errorOccurred;
#endif

socket_link::socket_link(QObject* owner, mailer to, QTcpSocket* connection, const QUrl& url, const QByteArray& headers)
    : QObject(owner), post(std::move(to)) {
    constexpr char protocol_header[] = "Sec-WebSocket-Protocol";
    // Shared by all links, so a name is not used twice while the program runs.
    static quint64 count = 0;
    setObjectName("socket" + QString::number(++count));
    connection->setParent(this);
    // Covers a connection that ends before there is a `QWebSocket` to report it.
    connect(connection, &QObject::destroyed, this, &QObject::deleteLater);
    const QByteArray offered = header_value(headers, protocol_header);
    const auto settle = [=, this](const std::string* given) {
        // Null comes when the question is dropped unanswered. If the connection has gone by then,
        // `settle` isn't called, so the reference holds.
        if (!given) return send_not_found(*connection);
        const QByteArray chosen = header_value(QByteArray::fromStdString(*given), protocol_header);
        // If the page offers "a, b" and the answer names b, only b is supported. If it names none,
        // the handshake chooses among both.
        accept(connection, chosen.isEmpty() ? offered : chosen);
    };
    post(msg::page_socket_asked{name(), url.toEncoded().toStdString(), headers.toStdString(), offered.toStdString(),
                                ask<std::string>(connection, settle)});
}

socket_link::~socket_link() {
    // Keeps the handlers from running while the link is being destroyed; the socket, its child, is
    // deleted after the members.
    if (socket) socket->disconnect(this);
}

void socket_link::accept(QTcpSocket* connection, const QByteArray& protocols) {
    auto* const server = new QWebSocketServer({}, QWebSocketServer::NonSecureMode, this);
    server->setSupportedSubprotocols(QString(protocols).remove(' ').split(',', Qt::SkipEmptyParts));
    server->setHandshakeTimeout(-1); // APL may be busy for long
    connect(server, &QWebSocketServer::newConnection, this, [=, this] { opened(server->nextPendingConnection()); });
    server->handleConnection(connection);
}

void socket_link::opened(QWebSocket* now) {
    socket = now;
    socket->setParent(this);
    connect(socket, &QWebSocket::textMessageReceived, this, [this](const QString& text) {
        post(msg::page_socket_data{name(), text.toStdString(), socket_data::text});
    });
    connect(socket, &QWebSocket::binaryMessageReceived, this, [this](const QByteArray& bytes) {
        post(msg::page_socket_data{name(), bytes.toStdString(), socket_data::binary});
    });
    connect(socket, error_signal, this, [this](auto error) {
        // The other side's hanging up is a normal end, which the `disconnected` handler reports.
        if (error != QAbstractSocket::RemoteHostClosedError)
            post(msg::page_socket_failed{name(), socket->errorString().toStdString()});
    });
    connect(socket, &QWebSocket::disconnected, this, [this] {
        post(msg::page_socket_closed{name(), socket->closeCode(), socket->closeReason().toStdString()});
        // Not deleted at once, since the socket, which is still emitting this signal, would go
        // with the link.
        deleteLater();
    });
    // Runs in the order of the calls, and after `socket` is set, which the work uses.
    for (const auto& work : std::exchange(waiting, {})) work();
}

void socket_link::when_open(std::function<void()> work) { socket ? work() : waiting.push_back(std::move(work)); }

// A script sees only whole messages, so the parts may as well be put together here.
void socket_link::send(const std::string& data, socket_data is, bool is_last_part) {
    // The first part decides the kind of the whole message.
    if (parts.empty()) parts_are = is;
    parts += data;
    if (!is_last_part) return;
    // Text is decoded when it is whole, so a character whose UTF-8 bytes are split between two
    // parts comes out intact.
    when_open([this, whole = QByteArray::fromStdString(std::exchange(parts, {})), is = parts_are] {
        is == socket_data::text ? socket->sendTextMessage(QString::fromUtf8(whole)) : socket->sendBinaryMessage(whole);
    });
}

void socket_link::close(int code, const std::string& reason) {
    // Codes outside 1000 to 65535 become 1000, the normal closure: so does 0. A close that comes
    // before the opening waits behind the messages sent earlier.
    const bool fits = code >= QWebSocketProtocol::CloseCodeNormal && code <= UINT16_MAX;
    when_open([=, this] {
        socket->close(fits ? QWebSocketProtocol::CloseCode(code) : QWebSocketProtocol::CloseCodeNormal,
                      QString::fromStdString(reason));
    });
}

} // namespace zalvor::web
