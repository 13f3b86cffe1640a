#include "ide/remote/link_transport.h"

#include "platform/files.h"
#include "platform/process.h"
#include "platform/programs/conversation.h"
#include "platform/windows/pump.h"
#include "platform/windows/window.h"
#include "runtime/file_names.h"
#include "runtime/text/utf.h"
#include "session/interrupt.h"

#include <atomic>
#include <condition_variable>
#include <mutex>

namespace zalvor {

namespace {

constexpr std::size_t length_bytes = 4, longest_frame = 64 << 20, most_unread = 64 << 20;

struct arrived { // in the mailbox
    std::string message;
};
struct left_us {};

window_id mailbox = window_id::none;
link_receiver receiver;
std::atomic<link_stage> stage = link_stage::nobody;

// What both threads use.
std::mutex lock;
std::condition_variable all_sent;
std::string outgoing; // frames, one behind the other
bool ends = false;    // once that is sent
int wake = -1;        // an event: there is something to send, or the end has come

struct remote_interrupt {
    std::string_view begins;
    bool is_all; // else the message is handed on too
};
constexpr remote_interrupt interrupts[] = {
    {"[\"WeakInterrupt\"", true}, {"[\"StrongInterrupt\"", true}, {"[\"Exit\"", false}};

class link_thread {
    open_file listener_, client_;
    std::string incoming_, leaving_;
    std::string path_;

    void hang_up() {
        if (!client_) return;
        client_.reset();
        incoming_.clear();
        leaving_.clear();
        {
            const std::lock_guard guard(lock);
            outgoing.clear();
            all_sent.notify_all();
        }
        stage = link_stage::nobody;
        os_post(mailbox, left_us{});
    }

    void hand_over(std::string message) { // some can't wait for the interpreter
        stage = std::max(stage.load(), link_stage::called);
        for (const remote_interrupt& each : interrupts)
            if (message.starts_with(each.begins)) {
                rt_interrupt();
                if (each.is_all) return;
            }
        os_post(mailbox, arrived{std::move(message)});
    }

    void receive() {
        char bytes[1 << 16];
        const std::ptrdiff_t count = os_local_receive(client_, bytes, sizeof bytes);
        if (count == stream_ended) return hang_up();
        incoming_.append(bytes, std::size_t(count));
        std::size_t at = 0;
        while (incoming_.size() - at >= length_bytes) {
            std::size_t length = 0;
            for (std::size_t i = 0; i < length_bytes; ++i) length = length << 8 | std::uint8_t(incoming_[at + i]);
            if (length > longest_frame) return hang_up();
            if (incoming_.size() - at - length_bytes < length) break;
            hand_over(incoming_.substr(at + length_bytes, length));
            at += length_bytes + length;
        }
        incoming_.erase(0, at);
    }

    void send() {
        const std::ptrdiff_t count = os_local_send(client_, leaving_);
        if (count == stream_ended) return hang_up();
        leaving_.erase(0, std::size_t(count));
    }

    bool take_outgoing() { // false: the end has come
        const std::lock_guard guard(lock);
        leaving_ += std::exchange(outgoing, {});
        if (leaving_.empty()) all_sent.notify_all();
        return !ends || !leaving_.empty();
    }

  public:
    link_thread(open_file listener, std::string path) : listener_(std::move(listener)), path_(std::move(path)) {}

    void run() {
        while (take_outgoing()) {
            if (leaving_.size() > most_unread) hang_up();
            awaited_stream streams[] = {{wake}, {listener_}, {client_, !leaving_.empty()}};
            os_local_await_any({streams, std::size_t(client_ ? 3 : 2)});
            if (streams[0].can_receive) os_event_clear(wake);
            if (client_ && streams[2].can_send) send();
            if (client_ && streams[2].can_receive) receive();
            if (!streams[1].can_receive) continue;
            if (open_file caller = os_local_accept_at(listener_)) { // the one before may hang in a dead tunnel
                hang_up();
                client_ = std::move(caller);
                stage = link_stage::called;
            }
        }
        hang_up();
        os_delete_file(path_);
        const std::lock_guard guard(lock);
        ends = false;
        all_sent.notify_all();
    }
};

bool listening = false;

reply deliver(message& m) {
    return m.handle([](arrived& it) { receiver.message(it.message); }, [](left_us&) { receiver.hung_up(); });
}

} // namespace

std::u32string vimo_listen(const std::u32string& path, link_receiver by) {
    const std::string name = nf_system_path(path);
    open_file listener = os_local_listen_at(name);
    if (!listener) return utf32_from_utf8(os_error_text(os_error()));
    receiver = std::move(by);
    if (mailbox == window_id::none) mailbox = os_create_window({}, deliver);
    if (wake < 0) wake = os_event_make();
    const auto thread = std::make_shared<link_thread>(std::move(listener), name);
    constexpr std::uint64_t stack = 1 << 18;
    listening = os_start_thread(stack, [thread] { thread->run(); });
    return listening ? U"" : utf32_from_utf8(os_error_text(os_error()));
}

void vimo_stop_listening() {
    constexpr std::chrono::seconds for_last_words(1);
    if (!std::exchange(listening, false)) return;
    std::unique_lock guard(lock);
    ends = true;
    os_event_raise(wake);
    all_sent.wait_for(guard, for_last_words, [] { return !ends; });
}

void vimo_deliver_again(std::string message) { os_post(mailbox, arrived{std::move(message)}); }

bool vimo_is_listening() { return listening; }
link_stage vimo_stage() { return stage; }

void vimo_set_identified() {
    link_stage called = link_stage::called;
    stage.compare_exchange_strong(called, link_stage::identified);
}

void vimo_transport_send(std::string_view message) {
    if (!vimo_is_connected()) return;
    const std::lock_guard guard(lock);
    for (std::size_t shift = length_bytes * 8; shift != 0;) outgoing += char(message.size() >> (shift -= 8));
    outgoing += message;
    os_event_raise(wake);
}

} // namespace zalvor
