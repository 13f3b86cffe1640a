/*
 * Drives a socket from creation to close as a state machine fed by window messages. Creation opens
 * a descriptor or takes over a held listener, starts the name lookups, and lets tcp_advance step
 * current_ towards settings.target. Where a step has to wait, watch() asks for the readiness that
 * ends the wait; the report comes back through tcp_wndproc to a handler, and the machine advances
 * again. Bytes that can't go at once stay in send_queue_ until tcp_flush finds room. Events are
 * raised in the midst of this and may close the socket or end the object, so socket_ and object_
 * are tested again after them.
 */
#include "remote/sockets/tcp_socket.h"

#include "core/errors/status_output.h"
#include "gui/classes/codes/net_codes.h"
#include "gui/events/event_frame.h"
#include "gui/events/signalling.h"
#include "gui/making/object_life.h"
#include "gui/making/saved/object_rebuild.h"
#include "gui/objects/object_names.h"
#include "memory/heap/memory1.h"
#include "memory/values/pockutil.h"
#include "platform/process.h"
#include "platform/windows/pump.h"
#include "platform/windows/window.h"
#include "runtime/text/utf.h"
#include "spaces/doors/member_doors.h"
#include "spaces/levels.h"

#include <map>

namespace zalvor {

using enum tcp_state;

namespace {

constexpr std::size_t largest_receive = 1 << 20, lookup_stack = 1 << 20;
constexpr double seconds_without_descriptors = 0.5; // before the next try to accept
constexpr double seconds_for_callback = 0.01;       // before the next look whether it has ended

// An entry lives from on_accept until the listener is taken, dropped or destroyed with its object.
// The key is a descriptor number, which the system may give out again, so the entry goes before
// the descriptor does.
std::map<int, object_number> holders; // of listeners that wait to be taken over

} // namespace

std::shared_ptr<tcp_socket> tcp_socket::of(object_number object) {
    gui_native<tcp_socket>(object);
    return std::static_pointer_cast<tcp_socket>(gui_native_place(object, typeid(tcp_socket)));
}

std::shared_ptr<tcp_socket> tcp_socket::holder_of(int listener) {
    const auto found = holders.find(listener);
    return found == holders.end() ? nullptr : of(found->second);
}

// Its life.

void tcp_socket::tcp_create(object_number object, bool from_workspace) {
    object_ = object;
    from_workspace_ = from_workspace;
    // The window knows the object by its number, not by a pointer: a message that comes after the
    // object has gone finds no TCPSocket and gets 0. The share from of() lasts for the whole call,
    // even if a callback destroys the object.
    mailbox_ = os_create_window({}, [object](message& m) {
        const ws_uninterrupted whole;
        return gui_is(object, gui_class::tcp_socket) ? of(object)->tcp_wndproc(m) : 0;
    });
    // A listener that is taken over is already bound and listening, so it needs neither a new
    // descriptor nor any lookup.
    if (settings.given[prop::socket_number]) return take_over_listener();
    if (!(socket_ = os_socket_open(settings.datagrams))) return tcp_socket_error("socket");
    current_ = open;
    start_lookup(prop::local_addr, prop::local_addr_name, settings.local.address_name);
    start_lookup(prop::remote_addr, prop::remote_addr_name, settings.remote.address_name);
    start_lookup(prop::local_port, prop::local_port_name, settings.local.port_name);
    start_lookup(prop::remote_port, prop::remote_port_name, settings.remote.port_name);
    tcp_advance();
}

void tcp_socket::tcp_destroy() {
    holders.erase(handover_);
    handover_.reset();
    close_socket();
    os_destroy_window(std::exchange(mailbox_, {}));
    object_ = 0;
}

// The settings are copied before the handover, since tcp_take_handover may close the holder's
// object. The share in `holder` keeps its socket in memory until the end.
void tcp_socket::take_over_listener() {
    const std::shared_ptr<tcp_socket> holder = holder_of(settings.listener);
    if (!holder) tcp_refuse(u"No Connected TCPSocket for this Listener.");
    settings.style = holder->settings.style;
    settings.encoding = holder->settings.encoding;
    settings.local = holder->settings.local;
    settings.target = server;
    current_ = listening;
    socket_ = holder->tcp_take_handover();
    watch();
}

// Hands the listener out and lets the holder do what it had put off. handover_ must be empty by
// then, because step() and tcp_shutdown() don't close while it is held. If the partner had closed,
// the target now becomes closed; if the socket itself had closed, the object goes.
open_file tcp_socket::tcp_take_handover() { // its own close may have waited for this
    holders.erase(handover_);
    open_file listener = std::move(handover_);
    if (current_ == partner_has_closed) settings.target = closed;
    if (current_ == closed)
        pock_close_object(object_);
    else
        tcp_advance();
    return listener;
}

void tcp_socket::drop_listener() {
    if (handover_) tcp_take_handover();
}

void tcp_socket::start_lookup(prop::code of, prop::code by, const std::string& name) {
    // A number that was given wins over a name. The socket may be gone already, when an earlier
    // lookup could not start.
    if (!socket_ || !settings.given[by] || settings.given[of]) return;
    const bool is_address = of == prop::local_addr || of == prop::remote_addr;
    // The thread works on copies, the name included, and has no pointer to the socket, which may
    // be gone before the answer comes. It answers by a message to the mailbox.
    const auto look_up = [=, to = mailbox_, datagrams = settings.datagrams] {
        os_post(to, lookup_answer{of, is_address ? os_find_host(name)
                                                 : std::optional<std::uint32_t>(os_find_service(name, datagrams))});
    };
    if (os_start_thread(lookup_stack, look_up))
        ++lookups_;
    else
        tcp_socket_error(is_address ? "WSAAsyncGetHostByName" : "WSAAsyncGetServByName", socket_error::no_memory);
}

// From state to state.

bool tcp_socket::can_reach(tcp_state target) const {
    // Relies on the order of the tcp_state values. A state already reached or passed is accepted.
    // From bound, server is possible, but client is not, as it must start from null or open;
    // datagrams get no farther than bound.
    const tcp_state farthest_server = settings.datagrams ? bound : server;
    if (target == closed || target <= current_) return true;
    return target == client ? current_ <= open && !settings.datagrams
                            : target <= farthest_server && current_ <= listening;
}

// Steps until the target is reached or a step must wait. With the target server, open becomes
// bound and then listening, where step() returns false and watch() waits for a caller. The
// accepted connection makes it connected, which ranks above server, so the loop has nothing more
// to do. A failure sets state and target to closed, which ends the loop too.
void tcp_socket::tcp_advance() {
    while (current_ < settings.target && step()) {
    }
    watch();
}

bool tcp_socket::step() {
    if (settings.target == closed) {
        if (current_ == connected) return tcp_shutdown();
        if (is_idle() && !handover_) tcp_close_complete();
        return false;
    }
    // Binding or connecting waits until no lookup is outstanding; on_answer comes back here
    // through tcp_advance.
    if (current_ == open) return lookups_ == 0 && (settings.target == client ? tcp_connect() : tcp_bind());
    return current_ == bound && tcp_listen();
}

bool tcp_socket::tcp_bind() {
    if (!os_socket_bind(socket_, settings.local, settings.datagrams)) {
        tcp_socket_error("bind");
        return false;
    }
    current_ = bound;
    // A datagram socket never connects, so being bound is what makes it ready: the first report of
    // room leads to tcp_flush and its TCPReady.
    awaits_room_ = settings.datagrams;
    return true;
}

bool tcp_socket::tcp_listen() {
    if (!os_socket_listen(socket_)) {
        tcp_socket_error("not listening");
        return false;
    }
    current_ = listening;
    return true;
}

// Returns false even when all goes well, since the connection counts only when on_connect has
// confirmed it. connecting_ keeps a later tcp_advance from connecting a second time. would_block
// is the normal answer of a connect that is under way.
bool tcp_socket::tcp_connect() {
    if (connecting_) return false;
    connecting_ = os_socket_connect(socket_, settings.remote) || os_socket_error() == socket_error::would_block;
    if (!connecting_) tcp_socket_error("connect");
    return false;
}

bool tcp_socket::tcp_shutdown() {
    // Queued bytes must go out before the sending side is shut. When they have, on_ready advances
    // again and comes back here.
    if (!is_idle() || handover_) return false;
    os_socket_shut_sending(socket_);
    current_ = i_have_closed;
    return true;
}

void tcp_socket::tcp_close_complete() {
    close_socket();
    raise_or_destroy({gui_event::tcp_close, object_});
}

void tcp_socket::close_socket() {
    // The watch ends while the descriptor is still valid. The target becomes closed as well, so
    // that tcp_advance finds nothing left to do; handover_ is left alone.
    if (socket_) os_watch_descriptor(mailbox_, socket_, {});
    socket_.reset();
    send_queue_.clear();
    current_ = settings.target = closed;
    keeps_namespace_ = false;
}

// The event names the call that has failed as programs know it, whatever it is called on this system.
void tcp_socket::tcp_socket_error(std::string_view call, int error) {
    // The text is fetched first, because later system calls may change the last error.
    latest_failure_ = os_error_text(os_error());
    // Whether the socket had got as far as it was meant to, taken before close_socket overwrites
    // both states. A client that fails while open has not: open ranks below listening, the lesser
    // of client and listening.
    const bool has_stood = current_ >= std::min(settings.target, listening);
    const bool keeps_namespace = from_workspace_ && !has_stood && namespace_holds_anything();
    const std::u16string space = pock_object_space_name(object_);
    close_socket();
    // Set after close_socket, which clears it, and before the event, whose default may end the
    // object.
    keeps_namespace_ = keeps_namespace;
    const temp_entry name{pock_from_bytes(call)};
    raise_or_destroy({gui_event::tcp_error, object_, {error}, 0, &name});
    if (keeps_namespace && !object_)
        gui_tell_of_rebuild_failures({space + u" (TCPSocket). " + utf16_from_utf8(latest_failure_)});
}

// Programs keep functions and data there. An empty one goes with its socket: who asks whether the name is there
// connects again.
bool tcp_socket::namespace_holds_anything() const {
    bool any = false;
    sym_each_defined(pock_object_space(object_)->table,
                     [&](const symtab_entry* entry) { any |= !gui_is_member(entry); });
    return any;
}

// A caller who hangs up at once must not take the listener with him: the object stays until that has been taken over.
void tcp_socket::raise_or_destroy(const raised_event& event) {
    // The second test of object_ is for a callback that has destroyed the object. If a listener is
    // still held, tcp_take_handover closes the object later.
    if (object_ && !evt_signal_event(event) && object_ && !handover_) end_object();
}

void tcp_socket::end_object() {
    if (keeps_namespace_) pock_object_record(object_).settings.keep_on_close = true;
    pock_close_object(object_);
}

// What the network reports.

void tcp_socket::watch() {
    const bool receives =
        settings.datagrams || current_ == listening || current_ == connected || current_ == i_have_closed;
    // Writing is watched only while something waits for it, since an idle connection has room
    // nearly all the time and would report without end. partner_has_closed is not among the
    // receiving states for a like reason: the end of the stream stays readable.
    if (socket_) os_watch_descriptor(mailbox_, socket_, {receives && !paused_, connecting_ || awaits_room_});
}

reply tcp_socket::tcp_wndproc(message& m) {
    if (!socket_) return 0;
    return m.handle([this](msg::descriptor_ready& ready) { on_ready(ready.readable, ready.writable); },
                    [this](lookup_answer& answer) { on_answer(answer); },
                    [this](msg::timer& tick) { os_kill_timer(mailbox_, tick.id), resume_receiving(); });
}

void tcp_socket::on_ready(bool readable, bool writable) {
    // awaits_room_ is cleared before the flush, because send_some sets it again when the socket
    // fills up.
    if (writable && connecting_)
        on_connect();
    else if (writable && std::exchange(awaits_room_, false))
        tcp_flush();
    // Connecting or flushing may have raised an event that closed or paused the socket, hence the
    // fresh look.
    if (readable && socket_ && !paused_ && current_ != partner_has_closed)
        current_ == listening ? on_accept() : on_data();
    tcp_advance();
}

void tcp_socket::on_answer(const lookup_answer& answer) {
    const bool is_address = answer.of == prop::local_addr || answer.of == prop::remote_addr;
    const bool is_remote = answer.of == prop::remote_addr || answer.of == prop::remote_port;
    if (!answer.number)
        return tcp_socket_error("RESOLVE", is_address ? socket_error::host_not_found : socket_error::no_data);
    const auto enter = [&](endpoint& end) {
        is_address ? end.address = *answer.number : end.port = std::uint16_t(*answer.number);
    };
    enter(is_remote ? settings.remote : settings.local);
    // Items queued before the answer carry a copy of the remote end without this number, so it is
    // entered there too.
    if (is_remote)
        for (tcp_send_item& item : send_queue_) enter(item.to);
    settings.given[answer.of] = true;
    // The decrement stands first so that it happens for each answer, whatever the other conditions
    // say. After the last one, waiting bytes make the socket ask for room.
    awaits_room_ |= --lookups_ == 0 && can_send() && !send_queue_.empty();
    evt_signal_event({is_address ? gui_event::tcp_got_addr : gui_event::tcp_got_port, object_});
    tcp_advance();
}

void tcp_socket::on_connect() {
    if (!os_socket_connected(socket_)) {
        if (os_socket_error() != socket_error::would_block) tcp_socket_error("FD_CONNECT");
        return;
    }
    connecting_ = false;
    // The next report of room sends what was queued during the connect and raises TCPReady.
    awaits_room_ = true;
    current_ = connected;
    evt_signal_event({gui_event::tcp_connect, object_});
}

void tcp_socket::on_accept() {
    open_file connection = os_socket_accept(socket_, settings.remote);
    if (!connection) {
        const int error = os_socket_error();
        // Neither is a fault of the listener: no caller is left, or he gave up before he was
        // accepted.
        if (error == socket_error::would_block || error == socket_error::aborted) return;
        if (!std::exchange(cannot_accept_, true))
            ide_status_printf<status_category::warning>(u"accept() unexpected error: %d, socket handle: %d", error,
                                                        number());
        // The caller still waits, so the listener would be reported readable again at once. The
        // pause lasts half a second, until the timer calls resume_receiving. The warning is given
        // once, until an accept succeeds.
        paused_ = true;
        return os_set_timer(mailbox_, 0, seconds_without_descriptors);
    }
    cannot_accept_ = false;
    // watch() looks after socket_ alone, so the listener's watch must end before the two change
    // places.
    os_watch_descriptor(mailbox_, socket_, {});
    handover_ = std::exchange(socket_, std::move(connection));
    holders[handover_] = object_;
    current_ = connected;
    awaits_room_ = true;
    if (!evt_signal_event({gui_event::tcp_accept, object_, {int(handover_)}})) drop_listener();
}

void tcp_socket::on_data() {
    // One buffer of 1 MiB serves all sockets. The decoder takes the bytes out before an event is
    // raised, so a nested receive can't overwrite them.
    static std::vector<std::uint8_t> room(largest_receive);
    const std::size_t most = std::min<word>(decoder_.wanted(settings), room.size());
    const std::ptrdiff_t count =
        os_socket_receive(socket_, {room.data(), most}, settings.datagrams ? &settings.remote : nullptr);
    if (count < 0 && os_socket_error() == socket_error::would_block) return;
    if (count <= 0 && !settings.datagrams && evt_event_being_handled(object_)) { // its callback may still answer
        paused_ = true;                                                          // the end is met again after that
        return os_set_timer(mailbox_, 0, seconds_for_callback);
    }
    if (count < 0) return tcp_socket_error("recvfrom()");
    // An empty datagram is a message like others; on a stream, zero bytes mean that the partner
    // has closed.
    if (count == 0 && !settings.datagrams) return on_partner_closed();
    sender_ = settings.remote;
    received_ = decoder_.take(settings, {room.data(), std::size_t(count)});
    if (received_) raise_received();
    if (socket_ && decoder_.is_hopeless()) tcp_socket_error("malloc", socket_error::no_memory);
}

void tcp_socket::on_partner_closed() {
    received_ = decoder_.at_the_end();
    if (received_) return raise_received(); // the end is met again after that
    if (current_ == i_have_closed) return tcp_close_complete();
    current_ = partner_has_closed;
    // While a listener is held the target stays, and so does the object; tcp_take_handover sets it
    // to closed later.
    if (!handover_) settings.target = closed;
}

void tcp_socket::raise_received() {
    temp_entry value{received_(gui_object_space(object_))},
        address{pock_from_bytes(os_dotted_address(sender_.address))}, port{pock_from_int(sender_.port)};
    const temp_entry items{pock_new(element_type::nested, 1, 3)};
    std::ranges::copy(std::array{value.give(), address.give(), port.give()}, items->items());
    if (!object_) return;
    evt_signal_event({gui_event::tcp_recv, object_, {}, 0, &items});
    paused_ = object_ && pock_object_record(object_).tick_waits;
    if (!paused_ || !gui_is_in_session(object_)) received_ = {};
}

void tcp_socket::resume_receiving() {
    received_ = {};
    paused_ = false;
    watch();
}

void tcp_socket::renew_received() {
    drop_listener(); // the TCPAccept that told of it has gone, too
    // Cleared before the event is raised, since raise_received decides anew whether to pause.
    paused_ = false;
    watch();
    if (received_) raise_received();
}

// Sending.

bool tcp_socket::can_send() const {
    // A partner who has closed may still read, so sending goes on. Datagrams wait for the lookups,
    // as the destination may be among them.
    return settings.datagrams ? socket_ && lookups_ == 0 : current_ == connected || current_ == partner_has_closed;
}

// How many have gone; nothing when the socket has no room just now, or has failed.
std::optional<std::size_t> tcp_socket::send_some(tcp_bytes bytes, const endpoint& to) {
    if (const std::ptrdiff_t sent = os_socket_send(socket_, bytes, settings.datagrams ? &to : nullptr); sent >= 0)
        return sent;
    awaits_room_ = os_socket_error() == socket_error::would_block;
    if (!awaits_room_) tcp_socket_error("sendto");
    return {};
}

// Sends the queue in order. Of 1000 bytes with 600 gone, `sent` is 600, the next try offers the
// other 400, and the item leaves the queue at 1000.
void tcp_socket::tcp_flush() {
    if (!can_send()) return;
    while (!send_queue_.empty()) {
        tcp_send_item& item = send_queue_.front();
        const std::optional<std::size_t> sent = send_some(tcp_bytes(item.bytes).subspan(item.sent), item.to);
        // Nothing may touch `item` after this: a failure has closed the socket and cleared the
        // queue.
        if (!sent) return;
        if ((item.sent += *sent) == item.bytes.size()) send_queue_.pop_front();
    }
    awaits_room_ = false;
    if (settings.target != closed) evt_signal_event({gui_event::tcp_ready, object_});
}

void tcp_socket::tcp_queue_bytes(tcp_bytes bytes) {
    // Sends directly when nothing is queued ahead, which would otherwise be overtaken. If 600 of
    // 1000 bytes go, the last 400 are queued; if none can go, all are.
    const std::optional<std::size_t> sent =
        send_queue_.empty() && can_send() ? send_some(bytes, settings.remote) : std::nullopt;
    // A failed send has closed the socket, and nothing may be queued on it then.
    if (!socket_) return;
    if (sent != bytes.size()) send_queue_.push_back({settings.remote, {bytes.begin() + sent.value_or(0), bytes.end()}});
    tcp_flush();
    tcp_advance();
}

} // namespace zalvor
