// Our end of one WebSocket of a page. What is sent before it has been accepted waits.
#pragma once

#include "platform/web/web_question.h"

class QTcpSocket;
class QWebSocket;

namespace zalvor::web {

class socket_link final : public QObject { // its objectName is the name that messages give it
  public:
    // The connection's request has not been read yet.
    socket_link(QObject* owner, mailer post, QTcpSocket* connection, const QUrl& url, const QByteArray& headers);
    ~socket_link() override;

    void send(const std::string& data, socket_data is, bool is_last_part);
    void close(int code, const std::string& reason);

  private:
    const mailer post;
    QWebSocket* socket = nullptr;
    std::vector<std::function<void()>> waiting;
    std::string parts; // of a message that is not whole yet
    socket_data parts_are = socket_data::text;

    std::string name() const { return objectName().toStdString(); }
    void accept(QTcpSocket* connection, const QByteArray& protocols);
    void opened(QWebSocket* now);
    void when_open(std::function<void()> work);
};

} // namespace zalvor::web
