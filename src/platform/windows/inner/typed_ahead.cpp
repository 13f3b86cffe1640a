#include "platform/windows/typed_ahead.h"

#include "platform/windows/window_record.h"

#include <deque>

namespace zalvor {

namespace {

struct place {
    window_id top_level = window_id::none, control = window_id::none;
    bool is_chosen = false;           // by the user; else he was led there, or the desktop has chosen
    bool is_early = false;            // see os_press_may_wait
    place_id dialog = place_id::none; // that it lies behind: what he did before may yet close that
    bool stands_in = false;           // since the window where he was is hidden, and not by him
    place_id next = place_id::none;   // where his acts there have led him
    place_id before = place_id::none; // where he was then
};

std::deque<place>& places = *new std::deque<place>; // the latest ones
std::uint32_t forgotten = 0;                        // so many came before them
place_id here = place_id::none;
bool is_away = false; // in another program
window_id told_active = window_id::none;

place& at(place_id id) {
    static place nowhere;
    const std::uint32_t position = std::uint32_t(id) - forgotten - 1;
    return id == place_id::none || position >= places.size() ? nowhere = {} : places[position];
}

window_id top_level_of(place_id place) { return os_top_level(at(place).top_level); }
bool is_in(window_id top_level, place_id place) { // which may have gone
    return top_level_of(place) == top_level || at(place).top_level == top_level;
}

place_id begin(place made) {
    constexpr std::size_t most = 10'000;
    if (made.before == place_id::none) made.before = here;
    const window_id his = top_level_of(here);
    made.stands_in = !made.is_chosen && os_act == place_id::none && os_is_window(his) && !os_is_showing(his);
    places.push_back(made);
    if (places.size() > most) {
        places.pop_front();
        ++forgotten;
    }
    return place_id(forgotten + places.size());
}

place_id place_now(place_id then) {
    while (at(then).next != place_id::none) then = at(then).next;
    return then;
}

// A desktop takes its time: what comes there still is from where he has been led on.
place_id latest_in(window_id top_level) {
    for (place_id one = here; one != place_id::none; one = at(one).before)
        if (is_in(top_level, one)) return one;
    for (std::uint32_t i = places.size(); i > 0; --i)
        if (const place_id one{forgotten + i}; is_in(top_level, one)) return one;
    if (!os_is_window(top_level)) return place_id::none;
    const place_id first = begin({top_level});
    if (os_is_enabled(top_level)) here = first;
    return first;
}

bool is_behind(window_id dialog) {
    for (place_id one = at(here).dialog; one != place_id::none; one = at(one).next)
        if (is_in(dialog, one)) return true;
    return false;
}

template <class... Kind> bool is_one_of(const raw_input& raw) {
    return (std::holds_alternative<Kind>(raw.what) || ...);
}

// Of one behind a dialog the user has nothing: he stays in that, unless it is about to close.
place_id place_of_press(window_id top_level, window_id control) {
    const place& now = at(here);
    if (top_level_of(here) == top_level && now.control == control) return here;
    const bool is_early = os_waits_for_turn(top_level);
    const place_id dialog = now.dialog == place_id::none ? here : now.dialog;
    if (is_early || os_is_enabled(top_level))
        here = begin({.top_level = top_level,
                      .control = control,
                      .is_chosen = true,
                      .is_early = is_early,
                      .dialog = is_early ? dialog : place_id::none});
    return here;
}

} // namespace

place_id place_of(const raw_input& raw, window_id pressed) {
    const window_id top_level = raw.top_level == window_id::none ? os_active_window() : raw.top_level;
    // Typed as a menu or a box closes.
    if (top_level == window_id::none) return is_one_of<msg::key_down, msg::key_up>(raw) ? os_here() : place_id::none;
    if (pressed != window_id::none) return place_of_press(os_top_level(pressed), pressed);
    if (is_one_of<msg::mouse_down>(raw)) return here;
    // A desktop may tell of a window that has gone only now. But keys that we make up have no window.
    if (is_one_of<msg::key_down>(raw) && raw.top_level != window_id::none) is_away = false;
    const bool is_key = is_one_of<msg::key_down, msg::key_up>(raw);
    if (is_key && is_behind(top_level)) {
        const window_id his = top_level_of(here);
        if (os_takes_input(his) || os_waits_for_turn(his)) return here;
        os_return_to_dialog();
    }
    const bool is_act =
        is_one_of<msg::key_down, msg::key_up, msg::mouse_up, msg::close_asked, msg::files_dropped, msg::text_dropped>(
            raw);
    return is_act ? latest_in(top_level) : place_id::none;
}

bool os_stays_before(place_id early) {
    const place_id stays = place_now(at(early).before);
    if (!at(early).is_early || stays == early) return false;
    at(early).next = stays;
    return true;
}

bool os_return_to_dialog() {
    const place_id dialog = place_now(std::exchange(at(here).dialog, place_id::none));
    if (dialog == place_id::none || os_takes_input(top_level_of(here))) return false;
    here = dialog;
    return true;
}

// When the window where he was has gone, the desktop chooses the next one.
void note_place_of(const raw_input::activated& change) {
    const bool has_gone = !os_is_showing(top_level_of(here));
    is_away = change.in_another_program && !has_gone;
    if (change.now == window_id::none && !change.in_another_program) return; // a menu or box: it leads back by itself
    // The same one again: the desktop takes its time with the one that we have asked for.
    if (std::exchange(told_active, change.now) == change.now) return;
    if (change.was_asked || change.now == top_level_of(here)) return;
    if (os_is_enabled(change.now))
        here = begin({.top_level = change.now, .is_chosen = !has_gone});
    else if (has_gone && os_is_window(change.now)) // it waits for where his acts there have led him
        here = place_now(latest_in(change.now));
}

bool lead_to(window_id top_level) {
    const place_id from = place_now(os_act);
    const bool stays = os_act != place_id::none && os_user_has_gone_on();
    if (stays && top_level_of(from) == top_level) return false;
    if (is_behind(top_level)) return true;
    place_id to = here;
    if (stays || top_level_of(here) != top_level) to = begin({.top_level = top_level, .before = from});
    const window_id his = top_level_of(here);
    const bool has_clicked_ahead = from != place_id::none && from != here && at(here).is_chosen;
    // He may be in another program, and find this one when he comes back to a window that waits.
    if (has_clicked_ahead && os_waits_for_turn(his))
        at(here).dialog = to;
    else if (!stays || !os_takes_input(his))
        here = to;
    const bool is_circle = place_now(to) == from;
    if (from != place_id::none && from < to && !is_circle && top_level_of(from) != top_level) at(from).next = to;
    return !stays;
}

void lead_back_from(window_id going) {
    const place_id from = place_now(os_act);
    place_id before = from;
    while (before != place_id::none && top_level_of(before) == going) before = at(before).before;
    const bool was_led = top_level_of(place_now(before)) == going;
    if (from == before || !was_led || !os_is_showing(top_level_of(before))) return;
    const place_id to = begin({top_level_of(before)});
    at(from).next = to;
    if (here == from) here = to;
}

place_id os_here() { return is_away ? place_id::none : here; }
window_id os_top_level_at(place_id place) { return top_level_of(place_now(place)); }
bool os_has_led_on(place_id place) { return os_top_level_at(place) != top_level_of(place); }

bool os_user_has_gone_on() {
    return is_away || (here != place_now(os_act) && at(here).is_chosen && os_takes_input(top_level_of(here)));
}

bool os_is_typed_since_act(place_id key) { return os_act != place_id::none && place_now(key) == place_now(os_act); }

bool os_return_to_shown() {
    const window_id his = top_level_of(at(here).before);
    if (!at(here).stands_in || !os_takes_input(his)) return false;
    const place_id from = here, to = begin({.top_level = his});
    here = at(from).next = to;
    os_activate(his);
    return true;
}

window_id os_came_to_from(window_id top_level) {
    place_id before = here;
    while (before != place_id::none && (top_level_of(before) == top_level || !os_is_showing(top_level_of(before))))
        before = at(before).before;
    return !is_away && os_takes_input(top_level_of(before)) ? top_level_of(before) : window_id::none;
}

} // namespace zalvor
