// Which top-level window is active, and which window has the focus. Any message may move either: after each we look
// whether we still have the last word.
#include "platform/windows/menu.h"
#include "platform/windows/typed_ahead.h"
#include "platform/windows/window_record.h"

#include <utility>

namespace zalvor {

namespace {

window_id active = window_id::none, focus = window_id::none;
window_id told = window_id::none; // that it has the focus, and not yet that it lost it
int stays_behind = 0;             // above 0: os_set_focus activates no other window, and only notes its focus there
auto& observers = *new std::vector<std::function<void(window_id, window_id)>>;

bool may_have_focus(window_id id) {
    if (!find_real_window(id)) return false;
    for (const window_record* window; (window = find_window(id)); id = os_parent(id))
        if (!window->plan.enabled || window->dying || window->plan.style.pop_up) return false;
    return true;
}

void move_focus(window_id to) {
    const window_id from = std::exchange(focus, to);
    window_record* const top = find_window(os_top_level(to));
    if (top) top->focused_by = os_act; // also if he clicks where he is
    if (from == to) return;
    if (top) {
        top->last_focus = to;
        find_window(to)->peer->take_focus();
    }
    os_send(std::exchange(told, window_id::none), msg::focus_lost{to});
    if (focus != to || told == to) return;
    os_send(told = to, msg::focus_gained{from});
    for (std::size_t i = 0; i < observers.size() && focus == to; ++i) observers[i](from, to);
}

void set_active(window_id top_level) {
    const window_id before = std::exchange(active, top_level);
    if (before == top_level) return;
    note_activation(before, top_level);
    os_send(before, msg::activated{false});
    if (active == top_level) os_send(top_level, msg::activated{true});
    if (os_top_level(focus) != active) move_focus(window_id::none);
}

// Its owner, or else the foremost.
window_id next_to_activate(window_id leaving) {
    std::vector<window_id> candidates = os_top_level_windows();
    candidates.push_back(os_top_level(os_owner(leaving)));
    const auto found = std::find_if(candidates.rbegin(), candidates.rend(), [&](window_id window) {
        return window != leaving && os_is_showing(window) && may_have_focus(window);
    });
    return found == candidates.rend() ? window_id::none : *found;
}

} // namespace

void os_set_focus(window_id window) {
    if (window == window_id::none) return move_focus(window);
    if (!may_have_focus(window)) return;
    if (const window_id top = os_top_level(window); top != active) {
        find_window(top)->last_focus = window;
        if (stays_behind > 0) return;
        os_activate(top);
        if (active != top || !may_have_focus(window)) return;
    }
    move_focus(window);
}

window_id os_focus() { return focus; }

window_id os_last_focus(window_id top_level) {
    const window_record* const top = find_window(top_level);
    return top && os_contains(top_level, top->last_focus) ? top->last_focus : window_id::none;
}

bool os_focus_clicked_since_act(window_id top_level) {
    const window_record* const top = find_window(top_level);
    return top && is_click_since_act(top->focused_by, os_last_focus(top_level));
}

void os_set_last_focus(window_id window) {
    if (!may_have_focus(window)) return;
    const window_id top = os_top_level(window);
    if (top == active) return os_set_focus(window);
    find_window(top)->last_focus = window;
}

void os_activate(window_id window) {
    const window_id top = os_top_level(window);
    if (!may_have_focus(top)) return;
    if (os_is_visible(top)) {
        if (!lead_to(top)) return; // the user has gone to another window himself, and stays there
        os_raise_window(top);
        find_window(top)->peer->activate();
    }
    set_active(top);
}

window_id os_active_window() { return active; }
void os_observe_focus(std::function<void(window_id, window_id)> observer) { observers.push_back(std::move(observer)); }

focus_stays_behind::focus_stays_behind() { ++stays_behind; }
focus_stays_behind::~focus_stays_behind() { --stays_behind; }

void follow_activation(window_id top_level) {
    if (top_level == window_id::none) forget_keys_held(); // their release goes to somebody else
    // A disabled window has come to the front. After a click behind a dialog the user is still in the dialog, which
    // becomes active again. But some desktops also activate a disabled window by themselves when a menu or a box has
    // closed: if the user is in that window, no other takes its place. Behind an open menu it stays in front, too.
    if (find_window(top_level) && !may_have_focus(top_level) && !os_pop_up_is_open()) {
        const window_id where_he_is = os_top_level_at(os_here());
        if (may_have_focus(where_he_is)) return os_activate(where_he_is);
    }
    set_active(may_have_focus(top_level) ? top_level : window_id::none);
}

void give_up_input(window_id window) {
    if (os_contains(window, os_capture())) os_set_capture(window_id::none);
    if (window_record* const top = find_window(os_top_level(window));
        top && top->id != window && os_contains(window, top->last_focus))
        top->last_focus = window_id::none;
    if (os_top_level(window) == window) lead_back_from(window);
    if (window == active) {
        // If the user has gone to another window himself, `before` is that one: the desktop activates it, and we only
        // note that.
        if (const window_id before = os_came_to_from(window); before != window_id::none)
            return os_user_has_gone_on() ? set_active(before) : os_activate(before);
        window_id next = next_to_activate(window);
        // On a desktop it is not for us to pull one of our windows in front of those of other programs. But where this
        // one goes before it has come, another one is still active.
        if (os_display() != display::offscreen && next != os_top_level(os_owner(window))) {
            backend* const qt = loaded_backend();
            next = qt ? qt->active_window() : window_id::none;
        }
        set_active(next != window && may_have_focus(next) ? next : window_id::none);
    } else if (os_contains(window, focus)) {
        move_focus(may_have_focus(os_parent(window)) ? os_parent(window) : window_id::none);
    }
}

} // namespace zalvor
