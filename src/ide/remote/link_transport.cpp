#include "ide/remote/link_transport.h"

#include "core/threads/queries.h"
#include "memory/heap/memory1.h"
#include "platform/files.h"
#include "platform/process.h"
#include "platform/programs/conversation.h"
#include "platform/windows/pump.h"
#include "platform/windows/window.h"
#include "runtime/files/file_names.h"
#include "runtime/text/utf.h"
#include "session/interrupt.h"

#include <atomic>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <optional>
#include <utility>
#include <vector>

namespace zalvor {

namespace {

constexpr std::size_t length_bytes = 4, longest_frame = 64 << 20, most_unread = 64 << 20;

struct arrived { // in the mailbox
    link_call call;
    std::string message;
    std::uint64_t state_request = 0; // its number among them; 0: it is another message
};
struct left_us {
    link_call call;
};
struct next_held_message {};

window_id mailbox = window_id::none;
link_receiver receiver;

// What the interpreter's thread knows of, by the messages that it has seen.
link_stage stage = link_stage::nobody;
link_call served = 0, latest_ended = 0;
bool holds_messages = false;
std::deque<std::string> held_messages; // whatever comes while there are some stands behind them

link_call latest_call = 0; // the other thread's own, and the next
std::uint64_t latest_state_request = 0;

// What both threads use.
std::mutex lock;
std::deque<arrived> state_requests; // copies of those in the mailbox, which may be answered before they are taken there
std::atomic<bool> state_is_asked = false;
link_call open_call = 0;
std::condition_variable all_sent;
std::string outgoing; // frames, one behind the other
bool ends = false;    // once that is sent
int wake = -1;        // an event: there is something to send, or the end has come

struct remote_interrupt {
    std::string_view begins;
    bool is_all; // else the message is handed on too
};
constexpr remote_interrupt interrupts[] = {{"[\"StrongInterrupt\"", true}, {"[\"Exit\"", false}};

// One who has called, and what has come from him so far.
class caller {
    open_file stream_;
    std::string incoming_;

  public:
    explicit caller(open_file stream) : stream_(std::move(stream)) {}
    int descriptor() const { return stream_; }

    bool receive() { // false: the call has ended, or makes no sense
        char bytes[1 << 16];
        const std::ptrdiff_t count = os_local_receive(stream_, bytes, sizeof bytes);
        if (count == stream_ended) return false;
        incoming_.append(bytes, std::size_t(count));
        return announced().value_or(0) <= longest_frame;
    }

    std::optional<std::string> take_message() {
        const std::optional<std::size_t> length = announced();
        if (!length || *length > longest_frame || incoming_.size() - length_bytes < *length) return {};
        std::string message = incoming_.substr(length_bytes, *length);
        incoming_.erase(0, length_bytes + *length);
        return message;
    }

  private:
    std::optional<std::size_t> announced() const {
        if (incoming_.size() < length_bytes) return {};
        std::size_t length = 0;
        for (std::size_t i = 0; i < length_bytes; ++i) length = length << 8 | std::uint8_t(incoming_[i]);
        return length;
    }
};

class link_thread {
    open_file listener_;
    std::optional<caller> client_;
    std::vector<caller> silent_; // who may only have tried whether somebody listens: they cut nobody off
    std::string leaving_, path_;

    void set_call(link_call call) {
        const std::lock_guard guard(lock);
        open_call = call;
        outgoing.clear();
        all_sent.notify_all();
    }

    void hang_up() {
        if (!client_) return;
        client_.reset();
        leaving_.clear();
        os_post(mailbox, left_us{open_call});
        set_call(0);
    }

    void hand_over(std::string message) { // some can't wait for the interpreter
        for (const remote_interrupt& each : interrupts)
            if (message.starts_with(each.begins)) {
                rt_interrupt();
                if (each.is_all) return;
            }
        arrived news{open_call, std::move(message)};
        if (news.message.starts_with("[\"GetEngineState\"")) {
            const std::lock_guard guard(lock);
            news.state_request = ++latest_state_request;
            state_requests.push_back(news);
            state_is_asked = true;
        }
        thr_caller_waits();
        os_post(mailbox, std::move(news));
    }

    void receive() {
        const bool goes_on = client_->receive();
        while (std::optional<std::string> message = client_->take_message()) hand_over(std::move(*message));
        if (!goes_on) hang_up();
    }

    void send() {
        const std::ptrdiff_t count = os_local_send(client_->descriptor(), leaving_);
        if (count == stream_ended) return hang_up();
        leaving_.erase(0, std::size_t(count));
    }

    // Whoever says something takes the place of the one before, who may hang in a dead tunnel.
    bool stays_silent(caller& who) {
        const bool goes_on = who.receive();
        std::optional<std::string> message = who.take_message();
        if (!message) return goes_on;
        hang_up();
        client_ = std::move(who);
        set_call(++latest_call);
        for (; message; message = client_->take_message()) hand_over(std::move(*message));
        return false;
    }

    void accept() {
        constexpr std::size_t most_silent = 16;
        open_file stream = os_local_accept_at(listener_);
        if (!stream) return;
        if (silent_.size() == most_silent) silent_.erase(silent_.begin());
        silent_.emplace_back(std::move(stream));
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
            std::vector<awaited_stream> streams{{wake}, {listener_}};
            if (client_) streams.push_back({client_->descriptor(), !leaving_.empty()});
            const std::size_t first_silent = streams.size();
            for (const caller& each : silent_) streams.push_back({each.descriptor()});
            os_local_await_any(streams);
            if (streams[0].can_receive) os_event_clear(wake);
            if (client_ && streams[2].can_send) send();
            if (client_ && streams[2].can_receive) receive();
            for (std::size_t i = silent_.size(); i-- > 0;)
                if (streams[first_silent + i].can_receive && !stays_silent(silent_[i]))
                    silent_.erase(silent_.begin() + std::ptrdiff_t(i));
            if (streams[1].can_receive) accept();
        }
        hang_up();
        os_delete_file(path_);
        const std::lock_guard guard(lock);
        ends = false;
        all_sent.notify_all();
    }
};

bool listening = false;

void end_call(link_call call) {
    latest_ended = call;
    if (served != call) return; // nobody has noticed it
    served = 0;
    stage = link_stage::nobody;
    held_messages.clear();
    receiver.hung_up();
}

template <class Condition> std::optional<arrived> take_state_request_if(Condition is_next) {
    const std::lock_guard guard(lock);
    if (state_requests.empty() || !is_next(state_requests.front())) return {};
    arrived next = std::move(state_requests.front());
    state_requests.pop_front();
    state_is_asked = !state_requests.empty();
    return next;
}

void take(arrived& it) {
    thr_caller_was_served();
    const auto is_it = [&](const arrived& next) { return next.state_request == it.state_request; };
    if (it.state_request != 0 && !take_state_request_if(is_it)) return; // it has been answered
    if (it.call <= latest_ended) return;
    if (std::exchange(served, it.call) != it.call) stage = link_stage::called;
    if (receiver.takes_reply(it.message)) return;
    if (!holds_messages && held_messages.empty()) return receiver.message(it.message);
    held_messages.push_back(std::move(it.message));
}

void take_held_message() {
    if (holds_messages || held_messages.empty()) return;
    const std::string message = std::move(held_messages.front());
    held_messages.pop_front();
    if (!held_messages.empty()) os_post(mailbox, next_held_message{});
    receiver.message(message);
}

// An interrupt is for the line that runs, not for what the editor has asked meanwhile.
reply deliver(message& m) {
    const ws_uninterrupted whole;
    return m.handle([](arrived& it) { take(it); }, [](left_us& it) { end_call(it.call); },
                    [](next_held_message&) { take_held_message(); });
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
    {
        std::unique_lock guard(lock);
        ends = true;
        os_event_raise(wake);
        all_sent.wait_for(guard, for_last_words, [] { return !ends; });
    }
    if (served != 0) end_call(served);
}

void vimo_hold_messages(bool on) {
    holds_messages = on;
    if (!on) os_post(mailbox, next_held_message{});
}

void vimo_answer_state_requests() {
    const ws_uninterrupted whole;
    while (state_is_asked) {
        const auto next = take_state_request_if([](const arrived& one) { return one.call == served; });
        if (!next) return;
        receiver.message(next->message);
    }
}

bool vimo_is_listening() { return listening; }
link_stage vimo_stage() { return stage; }
link_call vimo_call() { return served; }

void vimo_set_identified() {
    if (served != 0) stage = link_stage::identified;
}

void vimo_transport_send(std::string_view message) {
    if (!vimo_is_connected()) return;
    const std::lock_guard guard(lock);
    if (open_call != served) return; // another one has called: these words aren't for him
    for (std::size_t shift = length_bytes * 8; shift != 0;) outgoing += char(message.size() >> (shift -= 8));
    outgoing += message;
    os_event_raise(wake);
}

} // namespace zalvor
