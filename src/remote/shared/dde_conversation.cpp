/*
 * Holds the connections to other partners and cuts their bytes into frames. The streams are
 * watched through one window, whose messages reach sv_dde_wndproc: it accepts callers, sends what
 * had to wait, and reads. The first frame of a conversation goes to greet, which establishes it or
 * hangs up; later ones go to the handlers given to dde_listen. Sending never waits: what a stream
 * doesn't take stays in the conversation until the stream can be written again.
 */
#include "remote/shared/dde_conversation.h"

#include "memory/heap/memory1.h"
#include "memory/values/pockutil.h"
#include "parts/event_pump.h"
#include "platform/paths.h"
#include "platform/process.h"
#include "platform/programs/conversation.h"
#include "platform/windows/pump.h"
#include "platform/windows/window.h"
#include "runtime/clocks.h"
#include "runtime/exits.h"
#include "runtime/files/native_ties.h"
#include "runtime/text/text.h"
#include "runtime/text/utf.h"
#include "spaces/sysvars/quadvar.h"

#include <cstring>
#include <map>

namespace zalvor {

namespace {

// Sixteen bytes in the machine's own layout. The lengths count bytes of UTF-8, not characters.
struct dde_frame_head { // item, format name and bytes follow
    dde_message message;
    std::uint8_t detail;
    std::uint16_t flags, item_length, format_length;
    std::uint64_t byte_count;
};

dde_handlers handlers;
int listener = -1;
// Has an entry just as long as the stream is open. It must go before the stream closes, since the
// system may give the same number to the next one.
std::map<int, dde_partner> conversations; // by their streams

void sv_dde_wndproc(const msg::descriptor_ready& ready);
void listen_again(const msg::timer& tick);

window_id mailbox() {
    static const window_id window = os_create_window({}, [](message& m) {
        return m.handle([](msg::descriptor_ready& ready) { sv_dde_wndproc(ready); },
                        [](msg::timer& tick) { listen_again(tick); });
    });
    return window;
}

void watch(int descriptor, awaited what) { os_watch_descriptor(mailbox(), descriptor, what); }

void listen_again(const msg::timer& tick) {
    os_kill_timer(mailbox(), tick.id);
    if (listener >= 0) watch(listener, {.readable = true});
}

dde_partner begin_conversation(open_file stream, dde_address server) {
    const int descriptor = stream;
    watch(descriptor, {.readable = true});
    return conversations[descriptor] = dde_partner(new dde_conversation{std::move(stream), std::move(server)});
}

void lose(const dde_partner& partner) {
    dde_terminate(partner);
    handlers.ended(partner);
}

// A partner that takes no more may still have left something to read: its end is found there.
void send_waiting_bytes(dde_conversation& c) {
    while (c.sent < c.outgoing.size()) {
        const std::ptrdiff_t count = os_local_send(c.stream, std::string_view(c.outgoing).substr(c.sent));
        if (count == 0) return watch(c.stream, {.readable = true, .writable = true});
        c.sent = count == stream_ended ? c.outgoing.size() : c.sent + count;
    }
    std::string().swap(c.outgoing);
    c.sent = 0;
    // Writing is no longer watched: a stream with room would wake us again and again with nothing
    // to send.
    watch(c.stream, {.readable = true});
}

std::optional<dde_frame> take_frame(dde_conversation& c) {
    std::string_view rest = std::string_view(c.incoming).substr(c.taken);
    const auto take = [&](std::size_t count) { return std::exchange(rest, rest.substr(count)).substr(0, count); };
    dde_frame_head head;
    if (rest.size() < sizeof head) return {};
    std::memcpy(&head, take(sizeof head).data(), sizeof head);
    // Checked on the head alone, so that we don't go on gathering bytes for a frame that the
    // workspace couldn't hold.
    if (head.message == dde_message::none || head.message > dde_message::retract || head.byte_count > ws_usable_bytes())
        err_signal(err::domain);
    // Lengths of 3, 4 and 10 need 17 bytes behind the head. With fewer, taken is left as it was,
    // and the head is read anew when more has come.
    if (rest.size() < head.byte_count + head.item_length + head.format_length) return {};
    dde_frame frame{head.message, utf16_from_utf8(take(head.item_length)), head.flags, head.detail};
    frame.format = take(head.format_length);
    frame.bytes = take(head.byte_count);
    c.taken = c.incoming.size() - rest.size();
    return frame;
}

bool is_our_application(std::u16string_view name) {
    const std::string program = os_program_path();
    return rt_wcsicmp(name, u"Zalvor") == 0 || rt_wcsicmp(name, utf16_from_utf8(os_leaf_of(program))) == 0;
}

bool is_our_topic(std::u16string_view name) {
    const temp_entry identification{sysfn_sysvar_value(sysvar::wsid)};
    return rt_wcsicmp(name, pock_to_u16(identification.get())) == 0;
}

// The first frame of each side. A caller may leave open whom it wants.
void greet(const dde_partner& partner, const dde_frame& frame) {
    // A client accepts nothing but a positive acknowledgement. A server looks for its application
    // in the item and its topic in the bytes; a caller it refuses gets no answer, only the end of
    // the connection.
    if (partner->is_client()) {
        partner->is_established = frame.message == dde_message::ack && frame.flags & dde_flag::positive;
    } else if (frame.message == dde_message::initiate) {
        partner->is_established = (frame.item.empty() || is_our_application(frame.item)) &&
                                  (frame.bytes.empty() || is_our_topic(utf16_from_utf8(frame.bytes)));
        if (partner->is_established) dde_acknowledge(partner, frame, true);
    }
    if (!partner->is_established) dde_terminate(partner);
}

void handle_frames(const dde_partner& partner) {
    // A handler may end the conversation, and then the frames behind are dropped.
    while (partner->stream) {
        std::optional<dde_frame> frame = take_frame(*partner);
        if (!frame) break;
        partner->is_established ? handlers.received(partner, *frame) : greet(partner, *frame);
    }
    partner->incoming.erase(0, std::exchange(partner->taken, 0));
    if (partner->incoming.empty()) partner->incoming.shrink_to_fit();
}

bool receive_some(const dde_partner& partner) { // false: nothing more has come
    static char piece[256 * 1024];
    const std::ptrdiff_t count = partner->stream ? os_local_receive(partner->stream, piece, sizeof piece) : 0;
    if (count == 0) return false;
    const ws_uninterrupted whole;
    if (count != stream_ended) partner->incoming.append(piece, count);
    if (count == stream_ended || err_guard([&] { handle_frames(partner); })) lose(partner);
    return true;
}

void accept_callers() {
    while (open_file stream = os_local_accept()) begin_conversation(std::move(stream), {});
    // Without free descriptors the caller can't be accepted, so the listener is left unwatched
    // until listen_again.
    if (os_error() != os_err::process_files_used_up && os_error() != os_err::system_files_used_up) return;
    constexpr double pause = 0.5; // the caller still waits, and would wake us at once
    watch(listener, {});
    os_set_timer(mailbox(), 0, pause);
}

void sv_dde_wndproc(const msg::descriptor_ready& ready) {
    if (ready.descriptor == listener) return accept_callers();
    const auto found = conversations.find(ready.descriptor);
    if (found == conversations.end()) return;
    // A copy, since reading may erase the map's entry while the conversation is still in use.
    const dde_partner partner = found->second;
    if (ready.writable) send_waiting_bytes(*partner);
    if (ready.readable) receive_some(partner);
}

struct broadcast { // calls to all servers. In the end it hangs up on all but the one that take_server gave
    std::vector<dde_partner> called;

    ~broadcast() { std::ranges::for_each(called, dde_terminate); }

    // Of three called, one has hung up, one is established and one is silent: the first is
    // dropped, the second returned and taken off the list, and the destructor hangs up on the
    // third. Null means that nobody has accepted yet.
    dde_partner take_server() {
        std::erase_if(called, [](const dde_partner& p) { return !p->stream; });
        const auto found = std::ranges::find(called, true, &dde_conversation::is_established);
        if (found == called.end()) return nullptr;
        const dde_partner server = *found;
        called.erase(found);
        return server;
    }
};

} // namespace

bool dde_address::operator==(const dde_address& other) const {
    return rt_wcsicmp(application, other.application) == 0 && rt_wcsicmp(topic, other.topic) == 0;
}

void dde_listen(dde_handlers given) {
    handlers = given;
    listener = os_local_listen();
    if (listener < 0) err_signal(err::limit, 0, {}, nf_os_error_extra());
    rt_on_exit(os_local_stop_listening);
    watch(listener, {.readable = true});
}

// Each round passes a copy of the pointer, because dde_terminate erases the entry it came from.
// The listener becomes -1, so that a listen_again still to come does nothing.
void dde_stop() {
    while (!conversations.empty()) dde_terminate(dde_partner(conversations.begin()->second));
    if (listener >= 0) watch(std::exchange(listener, -1), {});
    os_local_stop_listening();
}

bool dde_is_ourselves(const dde_address& address) {
    return is_our_application(address.application) && is_our_topic(address.topic);
}

// Calls every server at once and takes the first it finds established. The answers arrive through
// the messages served in the loop, so other handlers may run during the wait. It ends with a
// server, when all have hung up, or after 6 seconds: 2 seconds in, the next wait is for at most 4.
// An interrupt leaves by an exception, and the broadcast still hangs up.
dde_partner dde_start_conversation(const dde_address& with) {
    constexpr double patience = 6, milliseconds = 1000;
    broadcast all;
    for (open_file& stream : os_local_call_all()) {
        all.called.push_back(begin_conversation(std::move(stream), with));
        dde_send(all.called.back(),
                 {.message = dde_message::initiate, .item = with.application, .bytes = utf8_from_utf16(with.topic)});
    }
    for (const double start = rt_elapsed_ms();; ws_meet_interrupt()) {
        const double left = patience - (rt_elapsed_ms() - start) / milliseconds;
        if (const dde_partner server = all.take_server(); server || all.called.empty() || left <= 0) return server;
        evt_process_next_message(left);
    }
}

// Callers are accepted first, so that their frames are read in the same pass. The loop runs over a
// copy of the map, as a conversation that ends erases its entry.
void dde_catch_up() {
    if (listener < 0) return;
    accept_callers();
    for (const auto& [stream, partner] : std::map(conversations))
        while (receive_some(partner)) ws_meet_interrupt();
}

void dde_send(const dde_partner& to, const dde_frame& frame) {
    if (!to || !to->stream) return;
    const std::string item = utf8_from_utf16(frame.item);
    const dde_frame_head head{
        frame.message,     frame.detail, frame.flags, std::uint16_t(item.size()), std::uint16_t(frame.format.size()),
        frame.bytes.size()};
    // Goes behind bytes that still wait, so frames keep their order.
    to->outgoing.append(reinterpret_cast<const char*>(&head), sizeof head);
    to->outgoing.append(item, 0, head.item_length).append(frame.format).append(frame.bytes);
    send_waiting_bytes(*to);
}

// A poke with flags 0x8000 that is accepted is answered with flags 0x8001 and detail 7, the number
// of poke; refused, with 0x8000.
void dde_acknowledge(const dde_partner& to, const dde_frame& answered, bool positive) {
    const auto flags = std::uint16_t((answered.flags & ~dde_flag::positive) | (positive ? dde_flag::positive : 0));
    dde_send(to, {dde_message::ack, answered.item, flags, std::uint8_t(answered.message)});
}

// The entry is found by the stream's number, so it is erased before the reset. The argument must
// not be the map's own pointer, which the erasing destroys. Unsent bytes are dropped and the ended
// handler isn't told; lose does that. A second call does nothing.
void dde_terminate(const dde_partner& with) {
    if (!with->stream) return;
    watch(with->stream, {});
    conversations.erase(with->stream);
    with->stream.reset();
    with->outgoing.clear();
}

} // namespace zalvor
