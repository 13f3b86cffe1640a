#include "platform/windows/pump.h"

#include "platform/process.h"
#include "platform/sleeping.h"
#include "platform/windows/typed_ahead.h"
#include "platform/windows/window_record.h"

#include <cerrno>
#include <deque>
#include <map>
#include <mutex>
#include <optional>
#include <poll.h>
#include <set>
#include <utility>

namespace zalvor {

namespace {

using instant = std::int64_t; // as os_steady_time counts
constexpr instant second = 10'000'000, never = INT64_MAX;

instant span_of(double seconds) {
    constexpr double ages = 1e10;
    return instant(std::min(seconds, ages) * second);
}

// Posted messages, which other threads add to.
class letter_box {
  public:
    void open() {
        if (bell < 0) bell = os_event_make();
    }
    void put(queued_message posted) {
        const std::lock_guard guard(lock);
        letters.push_back(std::move(posted));
        if (std::exchange(asleep, false)) os_event_raise(bell);
    }
    std::optional<queued_message> take() {
        const std::lock_guard guard(lock);
        asleep = false;
        if (letters.empty()) return {};
        queued_message first = std::move(letters.front());
        letters.pop_front();
        return first;
    }
    bool is_empty() {
        const std::lock_guard guard(lock);
        return letters.empty();
    }
    bool may_sleep() { // and then the next letter rings
        const std::lock_guard guard(lock);
        return asleep = letters.empty();
    }
    int bell = -1;

  private:
    std::mutex lock;
    std::deque<queued_message> letters;
    bool asleep = false;
};

using timer_name = std::pair<window_id, int>;
struct timer_record {
    instant interval, due;
};
struct watch {
    window_id window;
    awaited what;
};

struct paint_is_due {};

// Each look outside starts a round, in which all that was ready then has one turn.
struct pump_state {
    letter_box posted;
    std::map<timer_name, timer_record> timers;
    std::set<std::pair<instant, timer_name>> by_due_time;
    std::map<int, watch> watches;

    std::deque<msg::descriptor_ready> ready;
    std::vector<window_id> to_paint; // the next one last
    instant round_began = 0;
    int taken_in_a_row = 0; // posted messages and input, since anything else had a turn

    bool woken = false, descriptors_first = false;
    bool sleeps_aside = false; // while other threads may change what is watched
    std::exception_ptr kept_error;
    place_id act = place_id::none; // of the user's act that led to the latest message: see os_act
};
pump_state& pump = *new pump_state; // never destroyed: other threads may post until the very end

std::optional<queued_message> take_posted() {
    while (auto letter = pump.posted.take())
        if (os_is_window(letter->to)) return letter;
    return {};
}

std::optional<queued_message> take_ready_descriptor() {
    while (!pump.ready.empty()) {
        msg::descriptor_ready ready = pump.ready.front();
        pump.ready.pop_front();
        const auto watched = pump.watches.find(ready.descriptor);
        if (watched == pump.watches.end()) continue;
        ready.readable &= watched->second.what.readable;
        ready.writable &= watched->second.what.writable;
        if (ready.readable || ready.writable) return queued_message::of(watched->second.window, ready);
    }
    return {};
}

void start_timer(timer_name name, timer_record timer) {
    os_kill_timer(name.first, name.second);
    pump.timers[name] = timer;
    pump.by_due_time.emplace(timer.due, name);
}

instant next_tick() { return pump.by_due_time.empty() ? never : pump.by_due_time.begin()->first; }

std::optional<queued_message> take_tick() {
    if (next_tick() > pump.round_began) return {};
    const timer_name name = pump.by_due_time.begin()->second;
    const auto [interval, due] = pump.timers[name];
    const instant now = os_steady_time();
    start_timer(name, {interval, due + interval > now ? due + interval : now + interval});
    return queued_message::of(name.first, msg::timer{name.second});
}

std::optional<queued_message> take_from_round() {
    if (auto ready = take_ready_descriptor()) return ready;
    if (pump.to_paint.empty()) return take_tick();
    const window_id window = pump.to_paint.back();
    pump.to_paint.pop_back();
    return queued_message::of(window, paint_is_due{});
}

std::optional<queued_message> take_message() {
    constexpr int longest_row = 256;
    pump.act = place_id::none;
    os_seen_log.reset();
    if (pump.kept_error) std::rethrow_exception(std::exchange(pump.kept_error, nullptr));
    if (std::exchange(pump.woken, false)) return queued_message{};
    if (pump.taken_in_a_row == longest_row) return take_from_round();
    const bool input_first = ++pump.taken_in_a_row == longest_row;
    if (auto input = input_first ? take_input(pump.act) : std::nullopt) return input;
    if (auto letter = take_posted()) {
        pump.act = os_here(); // as a rule the message tells what the user has chosen in a menu
        return letter;
    }
    if (auto input = take_input(pump.act)) return input;
    return take_from_round();
}

void poll_until(std::span<pollfd> entries, instant end) {
    constexpr long nanoseconds = 100;
    const instant left = std::max<instant>(0, end - os_steady_time());
    const timespec limit{left / second, left % second * nanoseconds};
    const auto sleep = [&] { // after a signal we look again
        ppoll(entries.data(), entries.size(), end == never ? nullptr : &limit, nullptr);
    };
    if (!os_around_sleep) return sleep();
    pump.sleeps_aside = true;
    os_around_sleep(std::ref(sleep));
    pump.sleeps_aside = false;
}

// Qt sleeps in our place, and we only ask the descriptors afterwards.
void sleep_until(std::span<pollfd> entries, instant end) {
    if (backend* const qt = loaded_backend()) {
        const double seconds = end == never ? -1 : double(std::max<instant>(0, end - os_steady_time())) / second;
        if (!qt->wait(entries, seconds)) lose_display();
        end = 0;
    }
    poll_until(entries, end);
}

// Sleeps until `end` at most, and starts a round. The position of a readable one among the descriptors, or -1.
int look_outside(std::span<const int> descriptors, instant end) {
    std::vector<pollfd> entries;
    for (const int descriptor : descriptors) entries.push_back({descriptor, POLLIN, 0});
    for (const auto& [descriptor, watch] : pump.watches)
        entries.push_back({descriptor, short(watch.what.readable * POLLIN | watch.what.writable * POLLOUT), 0});
    entries.push_back({pump.posted.bell, POLLIN, 0});

    const bool idle = !os_input_waits() && !windows_wait_for_paint() && pump.posted.may_sleep();
    sleep_until(entries, idle ? std::min(end, next_tick()) : 0);

    if (entries.back().revents) os_event_clear(pump.posted.bell);
    entries.pop_back();
    pump.round_began = os_steady_time();
    pump.taken_in_a_row = 0;
    for (const window_id window : take_windows_to_paint()) pump.to_paint.push_back(window);
    for (const pollfd& entry : std::span(entries).subspan(descriptors.size()))
        if (entry.revents)
            pump.ready.push_back({entry.fd, bool(entry.revents & ~POLLOUT), bool(entry.revents & ~POLLIN)});
    for (std::size_t i = 0; i < descriptors.size(); ++i)
        if (entries[i].revents) return int(i);
    return -1;
}

} // namespace

void (*os_around_sleep)(const std::function<void()>&) = nullptr;

void pump_open() { pump.posted.open(); }

void pump_wake() { pump.woken = true; }
void os_look_at_descriptors_next() { pump.descriptors_first = true; }
std::int64_t pump_looked_at() { return pump.round_began; }

void pump_keep_error(std::exception_ptr error) {
    if (!pump.kept_error) pump.kept_error = std::move(error);
}

void pump_forget(window_id window) {
    for (auto timer = pump.timers.lower_bound({window, INT32_MIN});
         timer != pump.timers.end() && timer->first.first == window;)
        os_kill_timer(window, (timer++)->first.second);
    std::erase_if(pump.watches, [&](const auto& entry) { return entry.second.window == window; });
}

void os_post_message(queued_message posted) { pump.posted.put(std::move(posted)); }

void dispatch_posted() {
    while (auto letter = take_posted()) {
        pump.act = os_act;
        os_dispatcher(*letter);
    }
}

void os_set_timer(window_id window, int id, double seconds) {
    const instant interval = std::max<instant>(1, span_of(seconds));
    if (!os_is_window(window)) return;
    start_timer({window, id}, {interval, os_steady_time() + interval});
    if (os_awaits_more) os_awaits_more();
}

void os_kill_timer(window_id window, int id) {
    const auto timer = pump.timers.find({window, id});
    if (timer == pump.timers.end()) return;
    pump.by_due_time.erase({timer->second.due, timer->first});
    pump.timers.erase(timer);
}

void (*os_awaits_more)() = nullptr;
bool os_awaits_messages() { return !pump.timers.empty() || !pump.watches.empty() || !pump.posted.is_empty(); }

void os_end_sleep_of_other() {
    if (!pump.sleeps_aside) return;
    pump_wake();
    os_event_raise(pump.posted.bell);
}

void os_watch_descriptor(window_id window, int descriptor, awaited what) {
    os_end_sleep_of_other(); // it looks at what was watched before
    if (os_is_window(window) && (what.readable || what.writable)) {
        pump.watches[descriptor] = {window, what};
        if (os_awaits_more) os_awaits_more();
        return;
    }
    pump.watches.erase(descriptor);
    std::erase_if(pump.ready, [&](const auto& ready) { return ready.descriptor == descriptor; });
}

wait_answer os_next_message(std::span<const int> descriptors, double seconds) {
    const os_answering nobody(place_id::none); // what the user does to Qt's menus meanwhile is an act of its own
    constexpr instant without_sleep = 0;
    if (std::exchange(pump.descriptors_first, false))
        if (const int position = look_outside(descriptors, without_sleep); position >= 0)
            return {.is = wait_answer::readable, .position = position};
    if (auto taken = take_message()) return {.is = wait_answer::message, .taken = std::move(*taken)};
    const instant end = seconds < 0 ? never : os_steady_time() + span_of(seconds);
    do {
        if (const int position = look_outside(descriptors, end); position >= 0)
            return {.is = wait_answer::readable, .position = position};
        if (auto taken = take_message()) return {.is = wait_answer::message, .taken = std::move(*taken)};
    } while (pump.round_began < end);
    return {};
}

reply os_dispatch(queued_message& taken) {
    const os_answering its_act(pump.act);
    if (!taken.as<paint_is_due>()) return os_send_message({taken.to, taken.kind, taken.body.get()});
    paint_window(taken.to);
    return 0;
}

reply (*os_dispatcher)(queued_message&) = os_dispatch;

int os_wait_and_dispatch(std::span<const int> descriptors, double seconds) {
    wait_answer next = os_next_message(descriptors, seconds);
    if (next.is == wait_answer::message) os_dispatcher(next.taken);
    return next.position;
}

void os_dispatch_until_idle() {
    for (wait_answer next; (next = os_next_message({}, 0)).is == wait_answer::message;) os_dispatcher(next.taken);
}

} // namespace zalvor
