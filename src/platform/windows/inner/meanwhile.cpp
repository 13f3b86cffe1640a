#include "platform/windows/meanwhile.h"

#include "platform/process.h"
#include "platform/sleeping.h"
#include "platform/windows/desktop/display_end.h"
#include "platform/windows/desktop/stopping_parts.h"
#include "platform/windows/show_now.h"
#include "platform/windows/unserved.h"
#include "platform/windows/window_record.h"

#include <cfenv>
#include <poll.h>

namespace zalvor {

namespace {

std::vector<window_id>& living = *new std::vector<window_id>;
thread_local bool has_the_windows = false;
bool nobody_is_served = false;
stopping_parts& stopping = *new stopping_parts;

struct serving_nobody {
    serving_nobody() { nobody_is_served = true; }
    ~serving_nobody() { nobody_is_served = false; }
};

// Qt leaves flags that would pass for an overflow in the arithmetic that is under way.
class keep_floating_state {
    std::fenv_t state;

  public:
    keep_floating_state() { std::fegetenv(&state); }
    ~keep_floating_state() { std::fesetenv(&state); }
};

void serve_the_living() {
    try {
        {
            const serving_nobody scope; // nobody may hear now that a control has another size
            stretch_to_desktop();
        }
        if (left_release_waits()) hide_outlines_of_drag();
        while (std::optional<queued_message> wheel = take_wheel_over(living)) os_dispatch(*wheel);
        for (const stopping_parts::part& part : stopping.parts)
            while (take_click_in(part.window, part.place)) stopping.stop();
        for (const window_id window : living)
            if (const window_record* const record = find_window(window);
                record && !record->invalid.empty() && os_is_showing(window))
                paint_window(window);
    } catch (...) {
        pump_keep_error(std::current_exception());
    }
}

// False: the display is lost, which the next one to serve windows will find.
bool give_qt_its_turn(std::span<const pollfd> descriptors, double seconds) {
    if (!loaded_backend()) return false;
    const keep_the_dead keeper(true);
    const keep_floating_state unchanged;
    const bool has_display = [&] {
        const serving_nobody scope;
        return loaded_backend()->wait_meanwhile(descriptors, seconds);
    }();
    serve_the_living();
    loaded_backend()->flush();
    return has_display;
}

void sleep_meanwhile(std::span<const int> descriptors, double seconds) {
    constexpr double second = 1e7; // as os_steady_time counts
    const std::int64_t start = os_steady_time();
    std::vector<pollfd> entries;
    for (const int descriptor : descriptors) entries.push_back({descriptor, POLLIN, 0});
    for (double left = seconds; seconds < 0 || left > 0; left = seconds - double(os_steady_time() - start) / second)
        if (poll(entries.data(), entries.size(), 0) != 0 || !give_qt_its_turn(entries, seconds < 0 ? -1 : left)) return;
}

} // namespace

bool is_served_now(const message& sent) {
    return !nobody_is_served || (sent.is<msg::scrolled>() && lives_meanwhile(sent.to));
}

bool lives_meanwhile(window_id window) { return std::ranges::find(living, window) != living.end(); }
bool os_nobody_is_served() { return nobody_is_served; }

void os_stop_meanwhile(stopping_parts known) { stopping = std::move(known); }

bool menus_open_meanwhile(window_id top_level) {
    return !stopping.menus.empty() &&
           std::ranges::any_of(living, [=](window_id one) { return os_top_level(one) == top_level; });
}

void open_menu_meanwhile(menu_items& opening) {
    const auto known = std::ranges::find(stopping.menus, opening.id, [](const menu& one) { return one->id; });
    opening.items = known == stopping.menus.end() ? std::vector<menu_item>() : (*known)->items;
}

bool chosen_meanwhile(int item) {
    const auto stops = [item](const menu_item& one) { return one.id == item && one.enabled; };
    const auto holds_it = [&](const menu& one) { return std::ranges::any_of(one->items, stops); };
    if (!nobody_is_served || !std::ranges::any_of(stopping.menus, holds_it)) return false;
    stopping.stop();
    return true;
}

void keep_windows_in_sight() {
    has_the_windows = true;
    os_sleep_first = sleep_meanwhile;
}

void os_live_meanwhile(window_id window) {
    std::erase_if(living, [](window_id one) { return !os_is_window(one); });
    living.push_back(window);
}

void os_show_before_blocking() {
    constexpr double glance = 0.01;
    constexpr std::int64_t patience = 20'000'000, frame = 200'000; // as os_steady_time counts: a busy desktop is slow
    static std::int64_t painted = 0;
    if (!has_the_windows || nobody_is_served) return;
    if (windows_wait_for_paint() && (has_new_window || os_steady_time() - painted > frame)) {
        os_show_now();
        painted = os_steady_time();
    }
    if (!std::exchange(has_new_window, false)) return;
    const std::int64_t end = os_steady_time() + patience;
    while (loaded_backend() && loaded_backend()->has_window_to_come() && os_steady_time() < end)
        give_qt_its_turn({}, glance);
}

void os_catch_up() {
    if (!has_the_windows || nobody_is_served || !give_qt_its_turn({}, 0)) return;
    for (const window_id window : os_top_level_windows()) follow_desktop(window);
}

void os_show_meanwhile() {
    constexpr std::int64_t often_enough = 500'000; // as os_steady_time counts
    static std::int64_t latest = 0;
    if (!has_the_windows || nobody_is_served) return;
    const std::int64_t now = os_steady_time();
    if (now - std::max(latest, pump_looked_at()) < often_enough) return;
    show_early_windows();
    give_qt_its_turn({}, 0);
    latest = os_steady_time();
}

} // namespace zalvor
