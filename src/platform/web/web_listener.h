// Some requests of a page are answered by the APL program. They are redirected to this listener (see web_sites.h), on a
// port of the loopback interface. The engine makes its connections in our own process, and one from any other is
// dropped unread.
#pragma once

#include "platform/web/web_sites.h"
#include "platform/web/web_socket.h"

#include <QTcpServer>

namespace zalvor::web {

struct request_head;

class listener final : public QObject {
  public:
    listener(site_table& sites, mailer post);
    int open();                                               // its port; 0: there is none to be had
    socket_link* socket_named(const std::string& name) const; // as messages name it; null: there is none

    std::optional<std::string> home_page; // HTML that the program has set; without it the program is asked for the page

  private:
    site_table& sites;
    const mailer post;
    QTcpServer servers[2]; // IPv4, IPv6

    void take_connections(QTcpServer& server);
    http_response with_direct_location(http_response given, const QUrl& asked);
    void read_request(QTcpSocket* connection);
    void serve(QTcpSocket* connection, const request_head& head, const QUrl& url, const QByteArray& body);
};

} // namespace zalvor::web
