// As much of HTTP as it takes to answer the pages in our own browser engine (see web_listener.h): one request on each
// connection.
#pragma once

#include "platform/windows/controls/browser.h"

#include <QByteArray>

class QTcpSocket;

namespace zalvor::web {

struct request_head {
    QByteArray method, target, headers;
    qsizetype length; // with the empty line
};

std::optional<request_head> peek_request_head(QTcpSocket& from); // nothing: not all of it has come
QByteArray header_value(const QByteArray& headers, const char* name);
// With another value for the header of that name. If there is none, none is added.
QByteArray with_header(const QByteArray& headers, const char* name, const QByteArray& value);
bool is_redirection(const http_response& response);

// Both end the connection.
void send_response(QTcpSocket& to, const http_response& response);
void send_not_found(QTcpSocket& to);

} // namespace zalvor::web
