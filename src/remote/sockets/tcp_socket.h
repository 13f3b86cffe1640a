// The socket of a TCPSocket object. It goes from state to state towards its target; where it has to wait for the
// network it stops, and what ends the wait drives it on. All that happens is an event of the object.
//
// When a socket that listens accepts a connection, the object becomes that connection. It holds the listener, which a
// new TCPSocket may take over by its SocketNumber. If none has, the default action of TCPAccept closes the listener.
//
// Any event may destroy the object. Whoever calls in holds a share of the socket, which is then closed and does nothing
// more.
#pragma once

#include "gui/events/event_queue.h"
#include "gui/objects/object.h"
#include "platform/windows/message.h"
#include "remote/sockets/tcp_framing.h"

#include <deque>

namespace zalvor {

class tcp_socket {
  public:
    static std::shared_ptr<tcp_socket> of(object_number object);
    static std::shared_ptr<tcp_socket> holder_of(int listener); // null: nobody holds it

    tcp_settings settings;
    tcp_state state() const { return current_; }
    int number() const { return socket_; }
    const std::string& latest_failure() const { return latest_failure_; } // in the words of the system

    void tcp_create(object_number object, bool from_workspace); // with its settings
    void tcp_destroy();
    void tcp_advance();
    bool can_reach(tcp_state target) const;

    void tcp_queue_bytes(tcp_bytes bytes);
    void resume_receiving(); // it reads nothing while its last TCPRecv waits: a fast peer cannot fill the workspace
    void renew_received();   // that TCPRecv has gone with the workspace: it comes once more
    void drop_listener();    // that nobody has taken over
    bool holds_listener() const { return bool(handover_); }
    void end_object(); // with its socket

  private:
    struct tcp_send_item {
        endpoint to;
        std::vector<std::uint8_t> bytes;
        std::size_t sent = 0;
    };
    struct lookup_answer {
        prop::code of; // the address or the port that a name stands for
        std::optional<std::uint32_t> number;
    };

    void take_over_listener();
    open_file tcp_take_handover();
    void start_lookup(prop::code of, prop::code by, const std::string& name);

    bool step(); // false: it must wait
    bool tcp_bind();
    bool tcp_listen();
    bool tcp_connect();
    bool tcp_shutdown();
    void tcp_close_complete();
    bool is_idle() const { return send_queue_.empty() && lookups_ == 0; }

    reply tcp_wndproc(message& m);
    void on_ready(bool readable, bool writable);
    void on_answer(const lookup_answer& answer);
    void on_connect();
    void on_accept();
    void on_data();
    void on_partner_closed();
    void raise_received();

    bool can_send() const;
    std::optional<std::size_t> send_some(tcp_bytes bytes, const endpoint& to);
    void tcp_flush();

    void watch(); // for what its state awaits
    void close_socket();
    void tcp_socket_error(std::string_view call, int error = os_socket_error());
    bool namespace_holds_anything() const;
    void raise_or_destroy(const raised_event& event);

    object_number object_ = 0;
    window_id mailbox_{};
    open_file socket_, handover_;
    tcp_state current_ = tcp_state::null;
    unsigned lookups_ = 0; // that haven't answered yet
    bool from_workspace_ = false, connecting_ = false, awaits_room_ = false, paused_ = false, cannot_accept_ = false;
    bool keeps_namespace_ = false; // when the object goes now
    std::string latest_failure_;
    std::deque<tcp_send_item> send_queue_;
    tcp_decoder decoder_;
    endpoint sender_;
    tcp_received received_; // from there; kept while its TCPRecv waits, and only in ⎕SE, which outlives the workspace
};

} // namespace zalvor
