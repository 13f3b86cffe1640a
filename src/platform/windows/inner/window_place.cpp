// Where a window is, whether it shows, and its style and text.
#include "platform/windows/screen.h"
#include "platform/windows/window_record.h"

#include <utility>

namespace zalvor {

namespace {

// Set by the first top-level window that os_show_window makes visible, and not taken back when
// that is hidden.
bool has_shown_window = false;

// Qt takes no larger widgets, and no sum of a few such numbers overflows.
rect within_reason(rect asked) {
    // Each edge ends up from -8388608 to 8388607. Right and bottom are also held at or beyond left
    // and top, so a rect turned inside out becomes empty: left 10 and right 4 give 10 and 10.
    constexpr int limit = 1 << 23;
    const auto cut = [](int n) { return std::clamp(n, -limit, limit - 1); };
    const int left = cut(asked.left), top = cut(asked.top);
    return {left, top, std::max(left, cut(asked.right)), std::max(top, cut(asked.bottom))};
}

// Room inside the border for scroll bars and menu bar. Stock controls get none from here.
margins bar_widths(const window_record& window) {
    if (!window.is_plain()) return {};
    return os_scroll_bar_widths(window.id) + margins{.top = window.menu_bar ? os_metric(metric::menu_bar_height) : 0};
}

// The message starts with the widths of our own border, and procedures may change them in place.
// The result is only noted: layout_at reads it, so whoever calls this has to lay out afterwards.
void measure_frame(window_record& window) {
    msg::measure_frame frame{border_widths(window)};
    os_send(window.id, frame);
    window.drawn_frame = frame.widths;
}

// Makes the widgets and pixels follow the record. Answers the former layout.
frame_layout lay_out(window_record& window, rect place) {
    const frame_layout before = std::exchange(window.layout, layout_at(window, place));
    window.peer->place(window.layout);
    if (window.layout.client.size() != before.client.size()) pixels_follow_size(window);
    // The client rect is relative to the window's corner, so a mere move changes neither of these
    // and draws nothing anew.
    if (window.layout.client != before.client || window.layout.outer.size() != before.outer.size())
        os_invalidate_frame(window.id);
    pixels_follow_places();
    return before;
}

// The normal place is noted only in the normal state. A maximised window thus keeps the one it is
// to return to.
void set_place(window_record& window, rect to) {
    window.plan.place = within_reason(to);
    if (window.state == window_state::normal) window.normal_place = window.plan.place;
    lay_out_and_tell(window, window.plan.place);
}

rect maximised_place(const window_record& window) {
    return window.plan.top_level ? os_screen_nearest(window.plan.place.centre()).work_area
                                 : os_client_rect(window.plan.parent);
}

// True only if the walk reaches a top-level window and each window on the way has the quality. A
// chain that ends earlier, at a missing window, counts as no.
bool holds_up_to_the_top(window_id id, bool window_plan::* quality) {
    for (const window_record* window; (window = find_real_window(id)) && window->plan.*quality; id = os_parent(id))
        if (window->plan.top_level) return true;
    return false;
}

} // namespace

bool os_has_shown_window() { return has_shown_window; }

// Works out the parts without changing anything, so it also serves for a place that is only tried.
// A window of 200 by 100 with a frame of 2, a menu bar of 20 and a vertical bar of 16 has its
// inside at (2, 2, 198, 98), its client area at (2, 22, 182, 98) and the bar at (182, 22, 198,
// 98). The horizontal bar is then empty.
frame_layout layout_at(const window_record& window, rect place) {
    const rect inside = rect::of(place.size()).shrunk(window.drawn_frame);
    const margins bars = bar_widths(window);
    const rect client = inside.shrunk(bars);
    return {.outer = place,
            .client = client,
            .menu_bar = {inside.left, inside.top, inside.right, client.top},
            .horizontal_bar = {client.left, client.bottom, client.right, client.bottom + bars.bottom},
            .vertical_bar = {client.right, client.top, client.right + bars.right, client.bottom}};
}

// The keeper has to outlive both messages: an answer to `moved` may destroy the window, whose
// record is read again for `sized`.
void lay_out_and_tell(window_record& window, rect place) {
    const keep_the_dead keeper;
    const frame_layout before = lay_out(window, place);
    if (window.layout.outer.corner() != before.outer.corner()) os_send(window.id, msg::moved{place.corner()});
    // It is the client size that counts. A bar that comes or goes sends `sized` although the
    // window's place is the same.
    if (window.layout.client.size() != before.client.size()) os_send(window.id, msg::sized{window.client().size()});
}

// Uses lay_out directly, so a new window hears of no move or size. The frame is measured first,
// because the layout is cut from it.
void lay_out_new_window(window_id id) {
    window_record* const window = find_real_window(id);
    if (!window) return;
    const keep_the_dead keeper;
    window->plan.place = within_reason(window->plan.place);
    measure_frame(*window);
    lay_out(*window, window->plan.place);
}

// Procedures may change the place or refuse it, and are asked only if it differs from the present
// one. Answers false if it was refused or the window is gone, and true if there was nothing to
// change.
bool place_window(window_id id, rect to, bool by_user) {
    if (!find_real_window(id)) return false;
    msg::placing asked{.to = to, .by_user = by_user};
    if (to != os_window_rect(id)) os_send(id, asked);
    // Found again, since the answer to `placing` may have destroyed the window.
    window_record* const window = find_window(id);
    if (!window || asked.refused) return false;
    if (asked.to != window->plan.place) set_place(*window, asked.to);
    return true;
}

void follow_desktop(window_id id) {
    // Pieces that were moved apart meanwhile go back to their recorded layout before anything is
    // compared with it.
    end_stretch();
    window_record* const window = find_real_window(id);
    if (!window || !window->plan.top_level || !window->plan.visible) return;
    const keep_the_dead keeper;
    const window_state before = window->state;
    // The record has the new state before the message goes out, so procedures that ask os_state
    // get that one.
    if (const window_state now = window->peer->state_on_desktop(); now != before)
        os_send(id, msg::state_changed{std::exchange(window->state, now), now});
    // A minimised window keeps the place it had.
    if (window->dying || window->state == window_state::minimised) return;
    // The place comes from here: the desktop doesn't know it if the window has been maximised from the start.
    if (before == window_state::maximised && window->state == window_state::normal)
        return set_place(*window, window->normal_place);
    const rect there = window->peer->rect_on_desktop();
    // A maximised place is taken as it is; only in the normal state do the procedures have a say,
    // by place_window.
    if (window->state == window_state::maximised) return set_place(*window, there);
    place_window(id, there, true);
    if (!window->dying && window->plan.place != there) window->peer->place(window->layout); // refused or changed
}

bool os_place_window(window_id window, rect to) { return place_window(window, to, false); }

// Measures the frame again at the same place, so what changes is the room for the client area, and
// `sized` follows if it did.
void os_frame_changed(window_id id) {
    window_record* const window = find_real_window(id);
    if (!window) return;
    const keep_the_dead keeper;
    measure_frame(*window);
    os_invalidate_frame(id);
    if (!window->dying) lay_out_and_tell(*window, window->plan.place);
}

rect os_window_rect(window_id id) {
    const window_record* const window = find_window(id);
    return window ? window->plan.place : rect{};
}

rect os_client_rect(window_id id) {
    const window_record* const window = find_window(id);
    return window ? window->client() : rect{};
}

margins os_frame_widths(window_id id) {
    const window_record* const window = find_window(id);
    return window ? window->drawn_frame + bar_widths(*window) : margins{};
}

// A child's place is relative to its parent's client area, so each level adds its own place and
// the corner of its client area. The point (5, 5) in a top-level window at (50, 20) whose client
// area starts at (2, 22) is (57, 47) on the screen.
point os_to_screen(window_id id, point at) {
    for (const window_record* window; (window = find_real_window(id)); id = os_parent(id))
        at = at + window->layout.client.corner() + window->plan.place.corner();
    return at;
}

point os_from_screen(window_id window, point on_screen) { return on_screen - os_to_screen(window, {}); }

void os_set_size_limits(window_id id, extent least, extent most) {
    window_record* const window = find_real_window(id);
    if (!window) return;
    window->least_size = least;
    window->most_size = most;
    window->peer->set_size_limits(least, most);
}

void os_show_window(window_id id, bool activate) {
    window_record* const window = find_real_window(id);
    if (!window || window->dying) return;
    window->appears = window_record::not_early;
    // Children, pop-ups and minimised windows are shown without being activated.
    activate &= window->plan.top_level && !window->plan.style.pop_up && window->state != window_state::minimised;
    if (!std::exchange(window->plan.visible, true)) {
        window->peer->show(true, activate);
        has_new_window |= window->plan.top_level;
        has_shown_window |= window->plan.top_level;
        paint_when_showing(id);
        os_send(id, msg::shown{true});
    }
    // Comes last because os_activate raises only a visible window. It also applies to one that was
    // visible before. The record isn't touched after `shown`, whose answer may have destroyed it.
    if (activate) os_activate(id);
}

void os_hide_window(window_id id) {
    window_record* window = find_real_window(id);
    if (!window) return;
    const bool came_early = std::exchange(window->appears, window_record::not_early) == window_record::came_early;
    // A window that came early goes on from here although its record doesn't say visible, as its
    // widget has to be hidden too.
    if (!std::exchange(window->plan.visible, false) && !came_early) return;
    give_up_input(id); // first: the desktop has somebody then to give the keyboard to
    window = find_real_window(id);
    if (!window || window->plan.visible) return; // whoever lost the keyboard had an answer to that
    window->peer->show(false, false);
    os_send(id, msg::shown{false});
}

bool os_is_visible(window_id id) {
    const window_record* const window = find_window(id);
    return window && window->plan.visible;
}

bool os_is_showing(window_id window) { return holds_up_to_the_top(window, &window_plan::visible); }

// The record may still be without a peer here. Setting the same value again does nothing, so
// `enabled` tells only of changes.
void os_enable_window(window_id id, bool enabled) {
    window_record* const window = find_window(id);
    if (!window || std::exchange(window->plan.enabled, enabled) == enabled) return;
    if (window->peer) window->peer->enable(enabled);
    // A top-level window is disabled behind a dialog, and is to come back as it was.
    if (!enabled && !window->plan.top_level) give_up_input(id);
    os_send(id, msg::enabled{enabled});
}

bool os_is_enabled(window_id id) {
    const window_record* const window = find_window(id);
    return window && window->plan.enabled;
}

bool os_takes_input(window_id window) {
    return os_is_showing(window) && holds_up_to_the_top(window, &window_plan::enabled);
}

// The state is set before the place, since set_place looks at it to decide whether to note the
// normal place. Only the peer of a top-level window hears of the state; a child is maximised by
// its place alone. Minimising leaves the place as it is.
void os_set_state(window_id id, window_state state) {
    window_record* const window = find_real_window(id);
    if (!window || std::exchange(window->state, state) == state) return;
    if (window->plan.top_level) window->peer->set_state(state);
    if (state == window_state::normal) set_place(*window, window->normal_place);
    if (state == window_state::maximised) set_place(*window, maximised_place(*window));
}

window_state os_state(window_id id) {
    const window_record* const window = find_window(id);
    return window ? window->state : window_state::normal;
}

rect os_normal_rect(window_id id) {
    const window_record* const window = find_window(id);
    return window ? window->normal_place : rect{};
}

void os_set_normal_rect(window_id id, rect to) {
    window_record* const window = find_real_window(id);
    if (!window) return;
    if (window->state == window_state::normal)
        os_place_window(id, to);
    else
        window->normal_place = to;
}

window_style os_style(window_id id) {
    const window_record* const window = find_window(id);
    return window ? window->plan.style : window_style{};
}

void os_set_style(window_id id, const window_style& style) {
    window_record* const window = find_real_window(id);
    if (!window || std::exchange(window->plan.style, style) == style) return;
    window->peer->set_style(style);
    // The edge is part of the style, so the widths of the frame may be different now.
    os_frame_changed(id);
}

// Changes one stock control into another; a plain window stays plain. The peer is given the text
// again after the change, and the focus if the window has it.
void os_set_kind(window_id id, window_kind kind) {
    window_record* const window = find_real_window(id);
    if (!window || window->is_plain() || std::exchange(window->plan.kind, kind) == kind) return;
    window->peer->set_kind(kind);
    window->peer->set_text(window->plan.text);
    if (os_focus() == id) window->peer->take_focus();
}

// What the user has typed goes before the text in the record, which may lag behind it.
std::u32string os_text(window_id id) {
    const window_record* const window = find_window(id);
    if (!window) return {};
    return window->peer ? window->peer->edited_text().value_or(window->plan.text) : window->plan.text;
}

void os_set_text(window_id id, std::u32string_view text) {
    window_record* const window = find_window(id);
    if (!window) return;
    const keep_the_dead keeper;
    // Noted in the record first, so a window without a peer has its text too. `text_set` is sent
    // even if the text is the same.
    window->plan.text = text;
    if (window->peer) window->peer->set_text(window->plan.text);
    os_send(id, msg::text_set{});
}

} // namespace zalvor
