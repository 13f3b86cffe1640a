/*
 * Serves the pages of the browser engine from a port on this machine's loopback addresses. A new
 * connection is kept only if its other end belongs to this process; then read_request waits for
 * one whole request and asks the site table whether to admit it. A WebSocket goes to a new
 * socket_link, any other request to serve, which answers with the home page or posts a
 * page_request and sends the response when it is settled.
 */
#include "platform/web/web_listener.h"

#include "platform/web/web_http.h"

#include <QNetworkProxy>
#include <QTcpSocket>
#include <cstring>
#include <filesystem>
#include <sys/socket.h>

namespace zalvor::web {

namespace {

// The raw bytes of the address, port included, good only for comparing with another one.
std::string address_of(int socket, decltype(&getsockname) which_end) { // empty: it has none
    sockaddr_storage address{};
    socklen_t length = sizeof address;
    if (which_end(socket, reinterpret_cast<sockaddr*>(&address), &length) != 0) return {};
    return {reinterpret_cast<const char*>(&address), length};
}

// A secret in the address would not do: scripts can read it, and it goes to other sites as the referrer.
bool other_end_is_ours(int connection) {
    namespace fs = std::filesystem;
    const std::string here = address_of(connection, getsockname), there = address_of(connection, getpeername);
    std::error_code failed;
    // Looks among our own descriptors for the opposite end, whose two addresses are the same pair
    // the other way round. If this end has port 5000 and its peer 40000, that one must have 40000
    // and its peer 5000. Descriptors that aren't sockets give an empty address, which cannot
    // match.
    for (fs::directory_iterator at("/proc/self/fd", failed), end; !there.empty() && at != end; at.increment(failed)) {
        const int descriptor = std::atoi(at->path().filename().c_str());
        if (address_of(descriptor, getsockname) == there && address_of(descriptor, getpeername) == here) return true;
    }
    return false;
}

} // namespace

listener::listener(site_table& sites, mailer post) : sites(sites), post(std::move(post)) {
    for (QTcpServer& server : servers) {
        // Otherwise a proxy set for the whole application would apply to listening too.
        server.setProxy(QNetworkProxy::NoProxy);
        connect(&server, &QTcpServer::newConnection, this, [this, &server] { take_connections(server); });
    }
}

// The engine tries both kinds of address. Whoever else held the port for one of them could pose as the page's server.
int listener::open() {
    constexpr int most_tries = 20;
    auto& [v4, v6] = servers;
    for (int i = 0; i < most_tries && v4.listen(QHostAddress::LocalHost); ++i) {
        // The system picks the port for v4, and v6 must get the same. If it is taken there, both
        // start again with another port; after any other error, such as a machine without IPv6, v4
        // serves alone. The answer is 0 if v4 cannot listen or all 20 tries fail.
        if (v6.listen(QHostAddress::LocalHostIPv6, v4.serverPort()) ||
            v6.serverError() != QAbstractSocket::AddressInUseError)
            return v4.serverPort();
        v4.close();
    }
    return 0;
}

// The cast holds only as long as no direct child of another class bears a name that is asked for
// here.
socket_link* listener::socket_named(const std::string& name) const {
    if (name.empty()) return nullptr;
    return static_cast<socket_link*>(findChild<QObject*>(QString::fromStdString(name), Qt::FindDirectChildrenOnly));
}

void listener::take_connections(QTcpServer& server) {
    // Several connections may be waiting by the time the signal is handled, so all are taken.
    while (QTcpSocket* const connection = server.nextPendingConnection()) {
        connect(connection, &QTcpSocket::disconnected, connection, &QObject::deleteLater);
        if (other_end_is_ours(int(connection->socketDescriptor())))
            connect(connection, &QTcpSocket::readyRead, this, [=, this] { read_request(connection); });
        else
            connection->abort();
    }
}

void listener::read_request(QTcpSocket* connection) {
    const std::optional<request_head> head = peek_request_head(*connection);
    if (!head) return;
    const qint64 body_length = header_value(head->headers, "Content-Length").toLongLong();
    // Runs anew whenever bytes arrive. Until head and body are complete nothing is taken out, so
    // each run sees the request from its start. Without a Content-Length the body counts as empty.
    if (connection->bytesAvailable() < head->length + body_length) return;
    // Later bytes must not start a second request. The deletion on disconnecting stays, as its
    // receiver is the connection itself.
    connection->disconnect(this);
    const bool is_socket = header_value(head->headers, "Upgrade").toLower() == "websocket";
    const std::optional<QUrl> url = sites.original_of(
        QUrl::fromEncoded((is_socket ? "ws://" : "http://") + header_value(head->headers, "Host") + head->target));
    if (!url || !sites.admits(*url, head->headers)) return send_not_found(*connection);
    // The head is still unread in the connection when socket_link gets it.
    if (is_socket) return void(new socket_link(this, post, connection, *url, sites.without_aliases(head->headers)));
    connection->skip(head->length);
    serve(connection, *head, *url, connection->read(body_length));
}

// The engine cannot intercept a request that has been redirected already.
http_response listener::with_direct_location(http_response given, const QUrl& asked) {
    constexpr char location[] = "Location";
    const QByteArray headers = QByteArray::fromStdString(given.headers), target = header_value(headers, location);
    if (target.isEmpty() || !is_redirection(given)) return given;
    // A relative target is made absolute first: ../z, asked from /x/y, is /z.
    const QUrl source = sites.source_of(asked.resolved(QUrl(QString::fromUtf8(target))));
    given.headers = with_header(headers, location, source.toEncoded()).toStdString();
    return given;
}

void listener::serve(QTcpSocket* connection, const request_head& head, const QUrl& url, const QByteArray& body) {
    if (home_page && url == home_url() && head.method == "GET")
        return send_response(*connection, {.headers = "Cache-Control: no-store", .body = *home_page});
    // Holds copies, since the answer may come after serve has returned. A null answer means that
    // there is no response to send.
    const auto settle = [=, this](const http_response* given) {
        if (given) return send_response(*connection, with_direct_location(*given, url));
        url == home_url() ? send_response(*connection, {}) : send_not_found(*connection); // blank, and no page of error
    };
    post(msg::page_request{url.toEncoded().toStdString(), head.method.toStdString(),
                           sites.without_aliases(head.headers).toStdString(), body.toStdString(),
                           ask<http_response>(connection, settle)});
}

} // namespace zalvor::web
