// Where those requests of a page arrive that the program answers itself: a port on the loopback interface, to which
// they are redirected (web_sites.h). The engine makes its connections in our own process, and one from any other is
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
    socket_link* socket_named(const std::string& name) const; // or null

    std::optional<std::string> home_page; // without one it is asked for like any other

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
