/*
 * Reads the head of one HTTP request from a socket without taking it out, and writes one whole
 * response. Headers travel as plain text; headers_in splits them wherever they have to be
 * searched, changed or sent on. Each response states its own length and closes the connection, so
 * nothing has to be kept between requests.
 */
#include "platform/web/web_http.h"

#include <QTcpSocket>

namespace zalvor::web {

namespace {

constexpr char line_end[] = "\r\n", head_end[] = "\r\n\r\n";
constexpr int status_ok = 200, first_redirection = 300, first_refusal = 400, status_not_found = 404,
              status_failed = 500, last_status = 999;

struct header {
    QByteArray name, value;
    bool is(const char* other) const { return name.compare(other, Qt::CaseInsensitive) == 0; }
};

// Each carriage return becomes a line break of its own, so a usual line end leaves an empty line,
// which is dropped for want of a colon. Lines that begin with the colon are dropped too.
std::vector<header> headers_in(QByteArray text) {
    std::vector<header> all;
    for (const QByteArray& line : text.replace('\r', '\n').split('\n'))
        if (const qsizetype colon = line.indexOf(':'); colon > 0)
            all.push_back({line.left(colon).trimmed(), line.mid(colon + 1).trimmed()});
    return all;
}

// Line breaks become spaces, so that a text cannot begin another header.
QByteArray one_line(const std::string& text) { return QByteArray::fromStdString(text).simplified(); }

// 0 stands for a status that nobody has set. Others outside 200 to 999 become 500: a 1xx, for one,
// would leave the browser waiting for the real answer.
int status_of(const http_response& response) {
    if (response.status == 0) return status_ok;
    return response.status >= status_ok && response.status <= last_status ? response.status : status_failed;
}

QByteArray head_of(const http_response& response) {
    QByteArray head = "HTTP/1.1 " + QByteArray::number(status_of(response)) + ' ' + one_line(response.status_text);
    QByteArray media_type = one_line(response.media_type);
    const auto add = [&](const QByteArray& name, const QByteArray& value) { head += line_end + name + ": " + value; };
    for (const header& given : headers_in(QByteArray::fromStdString(response.headers))) {
        if (given.is("Content-Type")) {
            // The response's own media_type goes first, then the first such header. It is sent
            // once, below the loop.
            if (media_type.isEmpty()) media_type = given.value;
        } else if (!given.is("Content-Length") && !given.is("Transfer-Encoding") && !given.is("Connection")) {
            add(given.name, given.value);
        }
    }
    add("Content-Type", media_type.isEmpty() ? "text/html" : media_type);
    add("Content-Length", QByteArray::number(qsizetype(response.body.size())));
    add("Connection", "close");
    // Each header was added with a line end before it, so the last one is still open: this ends it
    // and adds the empty line.
    return head + head_end;
}

} // namespace

std::optional<request_head> peek_request_head(QTcpSocket& from) {
    constexpr qsizetype longest = 4 << 20; // more than the engine's longest address with all its cookies
    const QByteArray start = from.peek(std::min<qsizetype>(from.bytesAvailable(), longest));
    const qsizetype end = start.indexOf(head_end), first_end = start.indexOf(line_end);
    if (end < 0) return {};
    const QList<QByteArray> words = start.left(first_end).split(' ');
    // For "GET /a HTTP/1.1" with the one header "Host: x", first_end is 15, end is 24 and the
    // length 28. Words that are missing come out empty.
    return request_head{words.value(0), words.value(1), start.mid(first_end, end - first_end).trimmed(),
                        end + qsizetype(qstrlen(head_end))};
}

// The first one counts if there are several. Empty may mean that it is missing or has no value.
QByteArray header_value(const QByteArray& headers, const char* name) {
    for (const header& one : headers_in(headers))
        if (one.is(name)) return one.value;
    return {};
}

QByteArray with_header(const QByteArray& headers, const char* name, const QByteArray& value) {
    QByteArray changed;
    for (const header& one : headers_in(headers))
        changed += one.name + ": " + (one.is(name) ? value : one.value) + line_end;
    return changed;
}

bool is_redirection(const http_response& response) {
    return response.status >= first_redirection && response.status < first_refusal;
}

void send_response(QTcpSocket& to, const http_response& response) {
    to.write(head_of(response));
    to.write(response.body.data(), qint64(response.body.size()));
    // Qt closes the connection only after it has sent what was written.
    to.disconnectFromHost();
}

void send_not_found(QTcpSocket& to) { send_response(to, {.status = status_not_found, .status_text = "Not Found"}); }

} // namespace zalvor::web
