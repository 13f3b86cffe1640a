/*
 * Queues raw input as it comes and turns it, one item at a time, into messages for windows.
 * queue_input stamps an item with its place and log and appends it; take_input takes the front
 * one, offers it to a running drag and to the early-press rule, and otherwise sends it through
 * input_router, which finds the target by capture, pressed control, hit test or focus. The shared
 * `input` carries buttons, keys, capture and drag from one item to the next, so what an item does
 * depends on those taken before it. Simulated input joins the same queue.
 */
#include "platform/windows/input.h"

#include "platform/windows/desktop/guest.h"
#include "platform/windows/menu.h"
#include "platform/windows/typed_ahead.h"
#include "platform/windows/window_record.h"

#include <algorithm>
#include <bitset>
#include <deque>
#include <functional>
#include <iterator>
#include <utility>

namespace zalvor {

namespace {

// The user moves or sizes a window by its frame.
struct placing_drag {
    window_id window;
    zone by;
    point began_at;
    rect began_as;
};

// Input waits in the order in which it came. Which window gets it is decided when its turn comes; its `place` says
// where the user was when he typed or clicked (see typed_ahead.h).
struct input_state {
    // The front of `waiting` is next. `held_back` has the key strokes that a keys_typed_ahead took
    // out, until it puts them back or they are forgotten.
    std::deque<raw_input> waiting, held_back;
    // Indexed by key code, so a code must stay below 256.
    std::bitset<256> keys_down;
    window_id typed_into = window_id::none; // the top-level window in which the latest key went down
    shift_state shift;
    // Both are sets of button bits. `held` follows the input that has been taken, `simulated_held`
    // the simulated input that has been queued, which may still wait.
    int held = 0, simulated_held = 0;
    point pointer;
    window_id capture = window_id::none, under_pointer = window_id::none;
    window_id pressed = window_id::none; // a stock control, or a frame, keeps the mouse until the button is up
    bool pressed_in_frame = false;
    // The control whose played press has no release yet, and the one whose release was played
    // before its press; play_mouse pairs them.
    window_id press_played = window_id::none, release_came_first = window_id::none;
    window_id left_while_pressed = window_id::none; // a top-level window that a dialog has taken the activation from
    bool release_gets_lost = false;                 // it is active again, and the button still down
    std::optional<placing_drag> drag;
    gesture_reader gestures;
    window_id touched = window_id::none;
    window_id text_over = window_id::none; // that is being dragged
};
input_state& input = *new input_state;

struct everywhere {
    cursor overriding, of_drag;
} cursors;

// The cursor of a drag wins as long as it has a picture or a shape of its own. Setting an
// inherited one without a picture brings the overriding cursor back.
void show_cursor_everywhere() {
    const bool drags = cursors.of_drag.picture || cursors.of_drag.shape != cursor_shape::inherited;
    if (backend* const qt = loaded_backend()) qt->set_overriding_cursor(drags ? cursors.of_drag : cursors.overriding);
}

// A default hit is a miss: see_through tells the caller to go on looking behind.
struct hit {
    window_id window = window_id::none;
    zone in = zone::see_through;
};

// As the window's own procedure says, unless that is not to be asked.
enum class parts { asked_for, unasked, of_disabled_form };
// Looks for the innermost window under the point, trying the last child first; a window answers
// for itself only when no child does. Each level makes the point count from its own frame: (50,
// 40) in a frame whose client begins at (4, 24) is (46, 16) in the client, and (6, 6) in a child
// placed at (40, 10). A disabled or hidden window ends the search of its whole branch.
hit find_hit(window_id id, point in_frame, parts which = parts::asked_for) {
    const window_record* const window = find_real_window(id);
    // With of_disabled_form a disabled top-level window passes, but a disabled child in it still
    // does not.
    const bool is_enabled =
        window && (window->plan.enabled || (window->plan.top_level && which == parts::of_disabled_form));
    if (!is_enabled || !window->plan.visible || window->plan.style.ignores_mouse ||
        !rect::of(window->plan.place.size()).contains(in_frame))
        return {};
    const rect client = window->layout.client;
    if (client.contains(in_frame)) {
        // Copied, since a child that is asked may change the list while it is walked. `window`
        // isn't used after the loop for the same reason; `client` is a copy too.
        const std::vector<window_id> children = window->children;
        for (auto child = children.rbegin(); child != children.rend(); ++child)
            if (const hit inner = find_hit(*child, in_frame - client.corner() - os_window_rect(*child).corner(), which);
                inner.in != zone::see_through)
                return inner;
    }
    // The zone begins as what the layout says, and the window's procedure may put another in its
    // place.
    msg::hit_test test{in_frame, client.contains(in_frame) ? zone::client : zone::frame};
    if (which == parts::asked_for) os_send(id, test);
    return test.is == zone::see_through ? hit{} : hit{id, test.is};
}

// In our own reckoning: the desktop may not yet have put the window where we think that it is.
point reckoned_point(const raw_input& raw) { return os_window_rect(raw.top_level).corner() + raw.in_frame; }

point in_client_of(window_id window, const raw_input& raw) {
    // When the target is in another top-level window, as a capture may be, the point can't be
    // reckoned from this frame and the reported screen position has to do.
    return os_from_screen(window, os_top_level(window) == raw.top_level ? reckoned_point(raw) : raw.on_screen);
}

void pointer_is_over(window_id window) {
    // The new window is noted before the messages go out, so a handler that leads back here finds
    // the change already made and the pair isn't sent twice.
    const window_id before = std::exchange(input.under_pointer, window);
    if (before == window) return;
    os_send(before, msg::mouse_left{window});
    os_send(window, msg::mouse_entered{before});
}

cursor_shape cursor_for(zone in) {
    switch (in) {
    case zone::left:
    case zone::right: return cursor_shape::size_across;
    case zone::top:
    case zone::bottom: return cursor_shape::size_down;
    case zone::top_left:
    case zone::bottom_right: return cursor_shape::size_falling;
    case zone::top_right:
    case zone::bottom_left: return cursor_shape::size_rising;
    // os_begin_placing also relies on this: a zone with an inherited cursor is not one to size by.
    default: return cursor_shape::inherited;
    }
}

void show_frame_cursor(hit over) {
    static hit shown;
    if (shown.window == over.window && shown.in == over.in) return;
    // The window shown before is looked up again, as it may be gone, and gets its inherited cursor
    // back, which is what zone::client stands for here. If both are the same window, the second
    // turn has the last word.
    for (const hit change : {hit{shown.window, zone::client}, over})
        if (const window_record* const window = find_window(change.window))
            window->peer->set_cursor(window_layer::frame, {cursor_for(change.in)});
    shown = over;
}

// The capture comes first, then a control pressed in its client area, then a window pressed in its
// frame, then whatever was hit. The window under the pointer is noted before any of these is
// asked, so mouse_entered and mouse_left follow the real pointer even during a capture.
hit mouse_target(const raw_input& raw, shift_state shift) {
    input.shift = shift;
    input.pointer = raw.on_screen;
    const hit over = find_hit(raw.top_level, raw.in_frame);
    pointer_is_over(over.window);
    // Each holder is checked to exist still, since the messages sent above may have destroyed it.
    if (os_is_window(input.capture)) return {input.capture, zone::client};
    if (os_is_window(input.pressed) && !input.pressed_in_frame) return {input.pressed, zone::client};
    if (os_is_window(input.pressed))
        return over.window == input.pressed && over.in != zone::client ? over : hit{input.pressed, zone::frame};
    show_frame_cursor(over);
    return over;
}

// Reckons from where the drag began and not from the last step, so an edge that a limit has
// stopped follows the pointer again once that is back in range. For sizing, the window must exist:
// go_on_dragging checks that.
rect dragged_rect(const placing_drag& drag, point to) {
    const point by = to - drag.began_at;
    if (drag.by == zone::caption) return drag.began_as.moved(by);
    const window_record& window = *find_window(drag.window);
    const margins frame = os_frame_widths(drag.window);
    const auto limited = [](int size, int least, int most) {
        // A `most` of 0 sets no limit. The least size is applied last and so wins a conflict: size
        // 50 with least 120 and most 100 gives 120.
        return std::max(most ? std::min(size, most) : size, least);
    };
    const auto width = [&](int size) {
        return limited(size, std::max(window.least_size.width, frame.left + frame.right), window.most_size.width);
    };
    const auto height = [&](int size) {
        return limited(size, std::max(window.least_size.height, frame.top + frame.bottom), window.most_size.height);
    };
    const auto is = [&](zone a, zone b, zone c) { return drag.by == a || drag.by == b || drag.by == c; };
    rect r = drag.began_as;
    // The opposite edge stays put, and the moving one is derived from the limited width. From left
    // 100 and right 300, a pull of 150 to the right asks for a width of 50; with a least width of
    // 120, left becomes 180 and not 250.
    if (is(zone::left, zone::top_left, zone::bottom_left)) r.left = r.right - width(r.width() - by.x);
    if (is(zone::right, zone::top_right, zone::bottom_right)) r.right = r.left + width(r.width() + by.x);
    if (is(zone::top, zone::top_left, zone::top_right)) r.top = r.bottom - height(r.height() - by.y);
    if (is(zone::bottom, zone::bottom_left, zone::bottom_right)) r.bottom = r.top + height(r.height() + by.y);
    return r;
}

// Needs a running drag, as the optional is read unchecked. It is emptied before the message goes
// out, so the handler finds no drag under way.
void end_drag() { os_send(std::exchange(input.drag, {})->window, msg::user_placing{false}); }

void go_on_dragging(const raw_input& raw) {
    input.pointer = raw.on_screen;
    input.held = raw.held;
    // The release that ends a drag is used up here and reaches no window, so no window may go on
    // counting as pressed.
    input.pressed = window_id::none;
    if (os_is_window(input.drag->window))
        place_window(input.drag->window, dragged_rect(*input.drag, raw.on_screen), true);
    // The drag is asked for again in case placing the window has ended it. What ends it here is
    // the left button being up, whichever kind of input shows that.
    if (input.drag && !(raw.held & int(button::left))) end_drag();
}

// While this input waited, the user has gone on to another of our windows.
bool user_has_left(window_id top_level) {
    const window_id now = os_top_level_at(os_here());
    // Both must be windows: a user who is in none of them has not left for another.
    return os_is_window(top_level) && os_is_window(now) && now != top_level;
}

// Each gives the message for its target, or one to nobody.
struct input_router {
    const raw_input& raw;

    template <class M> queued_message to_client(window_id window, M mouse) {
        mouse.at = in_client_of(window, raw);
        return queued_message::of(window, std::move(mouse));
    }

    // The key goes to the focus if that lies in the top-level window of the key's place, else to
    // that window's last focus, else to the window itself. Keys and shift state are noted first,
    // even if the stroke then goes to nobody.
    template <class M> queued_message to_focus(M stroke, bool down) {
        input.keys_down[std::size_t(stroke.code)] = down;
        input.shift = stroke.shift;
        const window_id top = os_top_level_at(raw.place);
        window_id target = os_contains(top, os_focus()) ? os_focus() : os_last_focus(top);
        if (target == window_id::none) target = top;
        // The hook may be unset, so it is tested before it is called. A target for which it says
        // yes gets the stroke even if its top-level window is disabled.
        const bool may_wait = os_is_of_a_program && os_is_of_a_program(target);
        return may_wait || os_is_enabled(top) ? queued_message::of(target, std::move(stroke)) : queued_message{};
    }

    queued_message operator()(const msg::key_down& press) {
        // Escape takes the window back to where the drag began and is used up. Other keys go their
        // usual way during a drag.
        if (input.drag && press.code == key::escape) {
            place_window(input.drag->window, input.drag->began_as, true);
            if (input.drag) end_drag();
            return {};
        }
        // A first press notes its window, and a repeat counts only there. If Enter is held down in
        // a form and a dialog opens, the repeats that arrive with the dialog as their window are
        // dropped and don't answer it.
        if (!press.repeated)
            input.typed_into = raw.top_level;
        else if (raw.top_level != input.typed_into || os_has_led_on(raw.place) || os_box_is_open())
            return {}; // Qt may have given it to the next window
        if (loaded_backend() && loaded_backend()->keeps_key(press)) return {};
        return to_focus(press, true);
    }
    // None of the checks for a press apply: to_focus has to clear the key in keys_down whatever
    // became of its press.
    queued_message operator()(const msg::key_up& release) { return to_focus(release, false); }

    queued_message operator()(const msg::mouse_down& press) {
        os_close_pop_ups(); // that have opened since: else they would have had it
        input.held = raw.held;
        // If this is the only button down, a `pressed` from before is stale. It must go before
        // mouse_target is asked, or the old control would claim this press.
        if (raw.held == int(press.which)) input.pressed = window_id::none; // a pop-up may have had the last release
        input.press_played = input.release_came_first = window_id::none;
        const hit target = mouse_target(raw, press.shift);
        if (const window_id top = os_top_level(target.window); top != os_active_window())
            user_has_left(top) ? follow_activation(top) : os_activate(top); // which would lead him back
        input.pressed_in_frame = target.in != zone::client;
        // Other windows don't keep the mouse by themselves: without a capture, their moves and
        // releases go to whatever is hit.
        if (input.pressed_in_frame || os_stock_control(target.window)) input.pressed = target.window;
        if (target.in == zone::client) return to_client(target.window, press);
        return queued_message::of(target.window,
                                  msg::frame_mouse_down{target.in, raw.on_screen, press.which, press.twice});
    }

    queued_message operator()(const msg::mouse_up& release) {
        input.release_gets_lost = false;
        // The target is found before `pressed` is cleared, so the release reaches the control that
        // had the press, wherever the pointer is by now. With two buttons down, `pressed` lasts
        // until both are up.
        const hit target = mouse_target(raw, release.shift);
        if (!(input.held = raw.held)) input.pressed = window_id::none;
        if (target.in == zone::client) return to_client(target.window, release);
        return queued_message::of(target.window, msg::frame_mouse_up{target.in, raw.on_screen, release.which});
    }

    queued_message operator()(msg::mouse_move move) {
        // Here `pressed` is cleared first, unlike in mouse_up: a move with no button down shows
        // that the press is over, and the old control must not claim it.
        if (!(move.held = input.held = raw.held)) input.pressed = window_id::none;
        const hit target = mouse_target(raw, move.shift);
        return target.in == zone::client ? to_client(target.window, move) : queued_message{};
    }

    queued_message operator()(const msg::mouse_wheel& wheel) {
        return to_client(mouse_target(raw, wheel.shift).window, wheel);
    }

    // Climbs from the window hit to the nearest ancestor whose style accepts the drop, so a label
    // in a panel that takes files leaves them to the panel. Capture and `pressed` have no say
    // here.
    template <class M> queued_message to_receiver(const M& drop, bool window_style::* accepts) {
        window_id target = find_hit(raw.top_level, raw.in_frame).window;
        while (target != window_id::none && !(os_style(target).*accepts)) target = os_parent(target);
        return to_client(target, drop);
    }
    queued_message operator()(const msg::files_dropped& drop) {
        return to_receiver(drop, &window_style::accepts_files);
    }
    queued_message operator()(const msg::text_over& drag) {
        const queued_message now = drag.gone ? queued_message{} : to_receiver(drag, &window_style::accepts_text);
        // When the drag goes from one window to another, the new one gets the message and the old
        // one is posted a `gone`. When it leaves altogether, only the old one hears of it.
        const window_id before = std::exchange(input.text_over, now.to);
        if (before != now.to) os_post(before, msg::text_over{.at = {}, .gone = true});
        return now;
    }
    queued_message operator()(const msg::text_dropped& drop) { return to_receiver(drop, &window_style::accepts_text); }

    queued_message operator()(const touch& fingers) { // their points count from the frame
        // One touch can make several gestures, so they are posted here instead of being returned.
        for (msg::gesture made : input.gestures.read(fingers)) {
            // The window hit as a gesture begins keeps it to the end, even when the fingers slide
            // off it.
            if (made.begins) input.touched = find_hit(raw.top_level, made.at).window;
            made.at = os_from_screen(input.touched, os_window_rect(raw.top_level).corner() + made.at);
            os_post(input.touched, made);
        }
        return {};
    }

    queued_message operator()(msg::close_asked asked) {
        return os_is_enabled(raw.top_level) ? queued_message::of(raw.top_level, asked) : queued_message{};
    }
    queued_message operator()(raw_input::pointer_gone) {
        pointer_is_over(window_id::none);
        return {};
    }
    queued_message operator()(raw_input::placed) {
        follow_desktop(raw.top_level);
        return {};
    }
    queued_message operator()(raw_input::activated change) {
        // The change may have waited in the queue, so unless the user has moved on, the backend is
        // asked which window is active now.
        if (user_has_left(change.now))
            follow_activation(change.now); // for the keys that come before the next change
        else if (backend* const qt = loaded_backend())
            follow_activation(qt->active_window());
        return {};
    }
    queued_message operator()(raw_input::torn_down) {
        os_destroy_window(raw.top_level);
        return {};
    }
    queued_message operator()(raw_input::deferred) {
        if (backend* const qt = loaded_backend()) qt->play_deferred_input();
        return {};
    }
    queued_message operator()(raw_input::press_in_guest press) {
        return queued_message::of(press.host, msg::guest_pressed{});
    }
    queued_message operator()(raw_input::presses_told answer) {
        return queued_message::of(answer.host, msg::guest_presses_told{answer.asked_about});
    }
};

// A press on a form behind a dialog isn't lost while the dialog may be about to close: see typed_ahead.h.
std::optional<queued_message> take_early_press(const raw_input& raw) {
    const auto* const press = std::get_if<msg::mouse_down>(&raw.what);
    // An empty answer means that this is no early press, and take_input goes on to the usual
    // routing.
    if (!press || os_is_enabled(raw.top_level) || !os_waits_for_turn(raw.top_level)) return {};
    const hit target = find_hit(raw.top_level, raw.in_frame, parts::of_disabled_form);
    if (target.in != zone::client) return {};
    // Called for what it notes: shift state, pointer and the window under it. Its answer is
    // ignored, since the usual hit test finds nothing in a disabled form.
    mouse_target(raw, press->shift);
    input.held = raw.held;
    // Set after mouse_target, so that it doesn't affect that call. The release then goes to this
    // window by its claim as the pressed control.
    input.pressed = target.window; // for the release
    input.pressed_in_frame = false;
    return input_router{raw}.to_client(target.window, *press);
}

// `over` only supplies the top-level window and the point; the target is found anew when the
// input's turn comes. The held buttons are noted at once, so that events queued in a row build on
// each other: a left and then a right press carry left, then left and right.
template <class M> void simulate(window_id over, M mouse, int held) {
    const window_id top = os_top_level(over);
    const point on_screen = os_to_screen(over, mouse.at);
    queue_input({top, mouse, on_screen - os_window_rect(top).corner(), on_screen, input.simulated_held = held});
}

window_id control_pressed_by(const raw_input& raw) {
    if (const auto* const in_guest = std::get_if<raw_input::press_in_guest>(&raw.what)) return in_guest->host;
    if (!std::holds_alternative<msg::mouse_down>(raw.what)) return window_id::none;
    // Neither choice sends a hit_test, so no window's procedure runs just because input is being
    // queued.
    const parts which = os_waits_for_turn(raw.top_level) ? parts::of_disabled_form : parts::unasked;
    return find_hit(raw.top_level, raw.in_frame, which).window;
}

bool is_left_release(const raw_input& raw) {
    const auto* const up = std::get_if<msg::mouse_up>(&raw.what);
    return up && up->which == button::left;
}

} // namespace

bool is_about_buttons(const raw_input& raw) { // and where they are
    return std::holds_alternative<msg::mouse_down>(raw.what) || std::holds_alternative<msg::mouse_up>(raw.what) ||
           std::holds_alternative<msg::mouse_move>(raw.what);
}

bool left_release_waits() { return std::ranges::any_of(input.waiting, is_left_release); }

// Takes the key strokes from the first waiting press onwards out of the queue and leaves the rest
// in order. From up A, down B, move, up B the queue keeps up A and the move, while down B and up B
// are held back. With no press waiting, nothing is taken.
keys_typed_ahead::keys_typed_ahead() {
    const auto is_press = [](const raw_input& raw) { return std::holds_alternative<msg::key_down>(raw.what); };
    const auto is_key = [&](const raw_input& raw) {
        return is_press(raw) || std::holds_alternative<msg::key_up>(raw.what);
    };
    const auto first = std::ranges::find_if(input.waiting, is_press); // keys that are down already may come up
    const auto keys = std::stable_partition(first, input.waiting.end(), std::not_fn(is_key));
    std::move(keys, input.waiting.end(), std::back_inserter(input.held_back));
    input.waiting.erase(keys, input.waiting.end());
}
keys_typed_ahead::~keys_typed_ahead() {
    // The strokes return in their own order, ahead of whatever waits by then. After a call of
    // forget there is nothing to return.
    std::ranges::move(input.held_back, std::inserter(input.waiting, input.waiting.begin()));
    forget();
}
void keys_typed_ahead::forget() { input.held_back.clear(); }

void queue_input(raw_input raw) {
    if (const auto* const change = std::get_if<raw_input::activated>(&raw.what)) note_place_of(*change);
    // Place and log are those of the moment in which the input came; take_input hands them on
    // later, when the windows may have changed.
    raw.place = place_of(raw, control_pressed_by(raw));
    raw.log = os_shown_log;
    // Of several moves in a row only the last counts.
    const bool replaces = std::holds_alternative<msg::mouse_move>(raw.what) && !input.waiting.empty() &&
                          std::holds_alternative<msg::mouse_move>(input.waiting.back().what);
    if (replaces) input.waiting.pop_back();
    input.waiting.push_back(std::move(raw));
}

// The window system keeps the release of a press to itself once a dialog has had the mouse meanwhile. What the user
// does next tells of it.
void make_up_for_lost_release() {
    // Needs a queue that isn't empty, which take_input has checked.
    const raw_input& next = input.waiting.front();
    if (!input.release_gets_lost || !is_about_buttons(next)) return;
    const auto* const press = std::get_if<msg::mouse_down>(&next.what);
    // A left button that goes down must have come up before, so such a press tells of the lost
    // release too, although its own `held` includes the button.
    const bool comes_down_again = press && press->which == button::left;
    const bool is_down = next.held & int(button::left) && !comes_down_again;
    if (is_down || std::holds_alternative<msg::mouse_up>(next.what)) return;
    // The made-up release takes place, log and position from the input that it precedes. Routing
    // it clears release_gets_lost, as any mouse_up does.
    raw_input release = next;
    release.what = msg::mouse_up{{}, button::left, input.shift};
    release.held &= ~int(button::left);
    input.waiting.push_front(std::move(release));
}

// Gives nothing at all if no input waited, and a message to nobody if an item was used up without
// one.
std::optional<queued_message> take_input(place_id& act) {
    if (input.waiting.empty()) return {};
    make_up_for_lost_release();
    // Taken off the queue before it is routed, since routing can run window code that uses the
    // queue as well.
    const raw_input raw = std::move(input.waiting.front());
    input.waiting.pop_front();
    // A drag has the buttons and moves to itself; `act` and os_seen_log then stay as they were.
    if (input.drag && is_about_buttons(raw)) {
        go_on_dragging(raw);
        return queued_message{};
    }
    act = raw.place;
    os_seen_log = raw.log;
    if (auto early = take_early_press(raw)) return early;
    queued_message routed = std::visit(input_router{raw}, raw.what);
    // Routing may have run handlers that destroyed the target, so it is checked once more.
    return os_is_window(routed.to) ? std::move(routed) : queued_message{};
}

// Takes the earliest fitting turn of the wheel out of its order and leaves the other input waiting
// as it was. If several windows contain the point, the first in `windows` gets it.
std::optional<queued_message> take_wheel_over(std::span<const window_id> windows) {
    for (auto raw = input.waiting.begin(); raw != input.waiting.end(); ++raw) {
        const auto* const wheel = std::get_if<msg::mouse_wheel>(&raw->what);
        if (!wheel || wheel->shift.control) continue; // with Ctrl it changes the size of texts
        for (const window_id window : windows) {
            const point at = os_from_screen(window, reckoned_point(*raw));
            if (os_top_level(window) != raw->top_level || !os_is_showing(window) ||
                !os_client_rect(window).contains(at))
                continue;
            // A copy, because the erase below destroys the item that `wheel` points into.
            msg::mouse_wheel turned = *wheel;
            turned.at = at;
            input.waiting.erase(raw);
            return queued_message::of(window, turned);
        }
    }
    return {};
}

bool take_click_in(window_id window, rect place) {
    const auto is_there = [&](const raw_input& raw) {
        return os_top_level(window) == raw.top_level && os_is_showing(window) &&
               place.contains(os_from_screen(window, reckoned_point(raw)));
    };
    const auto press = std::ranges::find_if(input.waiting, [&](const raw_input& raw) {
        const auto* const down = std::get_if<msg::mouse_down>(&raw.what);
        return down && down->which == button::left && is_there(raw);
    });
    // Without a press this search begins at the end and finds the end, so the next test covers
    // both cases. The first left release after the press decides: if it lies outside, the click
    // stays queued and no later one is tried.
    const auto release = std::find_if(press, input.waiting.end(), is_left_release);
    if (release == input.waiting.end() || !is_there(*release)) return false;
    // Erasing from a deque invalidates iterators, so the press is kept as an index. The release
    // goes first because it lies behind: with the press at 2 and the release at 5, erasing 5
    // leaves 2 where it was.
    const auto first = press - input.waiting.begin();
    input.waiting.erase(release);
    input.waiting.erase(input.waiting.begin() + first);
    return true;
}

// A press that was held back for a callback may come after its release: the control must not stay pressed.
void play_mouse(window_record& control, message& m) {
    const auto* const press = m.as<msg::mouse_down>();
    // A release without a played press of this control is played all the same, but noted. When the
    // press comes, it is followed at once by a second release, made up at the point of the press.
    if (!press && std::exchange(input.press_played, window_id::none) != control.id)
        input.release_came_first = control.id;
    if (press) input.press_played = control.id;
    control.peer->play(m);
    // Playing the press may have destroyed the control. The note is cleared even if it was for
    // another one.
    if (!press || control.dying || std::exchange(input.release_came_first, window_id::none) != control.id) return;
    msg::mouse_up release{press->at, press->which, press->shift};
    // The message only points to `release`, which must therefore live until the play call is over.
    message late{control.id, &typeid(release), &release};
    input.press_played = window_id::none;
    control.peer->play(late);
}

void note_activation(window_id before, window_id now) {
    const bool is_down = os_buttons_held() & int(button::left);
    // Compared before the next line overwrites the note. A press in form A that opens dialog D
    // notes A; if A becomes active again with the button still down, the release counts as lost. A
    // change from none leaves the note alone, so going from A to none to D works as well.
    if (now != window_id::none && now == input.left_while_pressed) input.release_gets_lost = is_down;
    if (before != window_id::none) input.left_while_pressed = is_down ? before : window_id::none;
}

void forget_keys_held() {
    input.keys_down.reset();
    input.shift = {};
}

void os_set_capture(window_id window) {
    // An id without a real window gives the capture up. The new holder is in place before the old
    // one is told, so its handler already sees it in os_capture.
    if (!find_real_window(window)) window = window_id::none;
    if (const window_id before = std::exchange(input.capture, window); before != window)
        os_send(before, msg::capture_lost{window});
}

window_id os_capture() { return input.capture; }

void os_take_all_input(window_id pop_up) {
    if (const window_record* const window = find_real_window(pop_up)) window->peer->take_all_input();
}

void os_end_letter_search() {
    if (loaded_backend()) loaded_backend()->end_letter_search();
}

bool os_key_is_down(key code) {
    switch (code) {
    case key::left_button:
    case key::right_button:
    // The codes of these keys serve as bits of the held set, so they must equal the values of
    // `button`. Keys and shift state are as of the input taken so far, not of what still waits.
    case key::middle_button: return os_buttons_held() & int(code);
    case key::shift: return input.shift.shift;
    case key::control: return input.shift.control;
    case key::alt: return input.shift.alt;
    default: return input.keys_down[std::size_t(code)];
    }
}

bool os_key_is_locked(key code) { return loaded_backend() && loaded_backend()->key_is_locked(code); }
std::u32string os_key_for_character(char32_t c) {
    return loaded_backend() ? loaded_backend()->key_for_character(c) : U"";
}

// For Alt with a letter key on a layout that isn't Latin: if the A key types U+0444, the answer is
// the same press with the letter of its code as text. Text within ASCII gives nothing, and neither
// does Ctrl with Alt, which is how Windows reports AltGr.
std::optional<msg::key_down> os_latin_choice(const msg::key_down& press) {
    constexpr char32_t last_of_ascii = 0x7F;
    const bool may_choose = press.shift.alt && !press.shift.control && !press.text.empty();
    const bool has_latin_letter = press.code >= key_of('A') && press.code <= key_of('Z');
    if (!may_choose || !has_latin_letter || press.text.front() <= last_of_ascii) return {};
    return msg::key_down{press.code, {char32_t(press.code)}, press.shift, press.repeated};
}

// A release while a dialog waits for its answer is told to none of our windows.
int os_buttons_held() {
    // While button input waits, the backend is ahead of what has been taken, so `held` is left
    // alone. Otherwise the mask only removes buttons: left and right held, with just left down in
    // truth, becomes left. A new press counts once it is taken.
    if (os_display() == display::desktop && std::ranges::none_of(input.waiting, is_about_buttons))
        input.held &= the_backend()->buttons_held();
    return input.held;
}

bool os_input_waits() { return !input.waiting.empty(); }

bool os_press_waits() {
    return std::ranges::any_of(input.waiting, [](const raw_input& raw) {
        return std::holds_alternative<msg::key_down>(raw.what) || std::holds_alternative<msg::mouse_down>(raw.what) ||
               std::holds_alternative<raw_input::press_in_guest>(raw.what);
    });
}

point os_pointer() { return os_display() == display::desktop ? the_backend()->pointer() : input.pointer; }

void os_move_pointer(point on_screen) {
    input.pointer = on_screen;
    if (os_display() == display::desktop) the_backend()->move_pointer(on_screen);
}

window_id os_window_at(point on_screen) {
    std::vector<window_id> windows = os_top_level_windows();
    // Added a second time at the end, so that the walk from the back tries the active window
    // first.
    if (os_is_window(os_active_window())) windows.push_back(os_active_window());
    for (auto top = windows.rbegin(); top != windows.rend(); ++top)
        if (const hit found = find_hit(*top, on_screen - os_window_rect(*top).corner()); found.in != zone::see_through)
            return found.window;
    return window_id::none;
}

void os_begin_placing(window_id window, zone by) {
    const bool movable_zone = by == zone::caption || cursor_for(by) != cursor_shape::inherited;
    // Without a button down there would be no release to end the drag, and a second drag would
    // overwrite the first.
    if (!movable_zone || input.drag || !os_key_is_down(key::left_button) || !find_real_window(window)) return;
    // Begins at the pointer of the latest input taken, not where the pointer is now, so moves that
    // still wait count: from 500, a waiting move to 520 shifts the window by 20.
    input.drag = {window, by, input.pointer, os_window_rect(window)};
    os_send(window, msg::user_placing{true});
}

void os_set_cursor(window_id id, const cursor& over_it) {
    if (const window_record* const window = find_real_window(id))
        window->peer->set_cursor(window_layer::client, over_it);
}

void os_set_overriding_cursor(const cursor& everywhere) {
    cursors.overriding = everywhere;
    show_cursor_everywhere();
}

void os_set_drag_cursor(const cursor& everywhere) {
    cursors.of_drag = everywhere;
    show_cursor_everywhere();
}

void os_set_caret(window_id id, rect place) {
    if (const window_record* const window = find_real_window(id)) window->peer->set_caret(place);
}

void os_simulate_key(key code, std::u32string text, shift_state shift) {
    queue_input({.what = msg::key_down{code, std::move(text), shift}});
    queue_input({.what = msg::key_up{code, shift}});
}

void os_type_first(std::u32string_view text) {
    auto first = input.waiting.begin();
    for (const char32_t c : text)
        for (raw_input stroke : {raw_input{.what = msg::key_down{key::none, std::u32string(1, c)}},
                                 raw_input{.what = msg::key_up{key::none}}}) {
            stroke.place = place_of(stroke, window_id::none);
            // Steps past the stroke just inserted, so the text keeps its order ahead of all that
            // waits: "ab" before X gives down a, up a, down b, up b, X. As queue_input would
            // append, it is bypassed and the place is set here.
            first = std::next(input.waiting.insert(first, std::move(stroke)));
        }
}

void os_simulate_mouse(window_id over, msg::mouse_down press) {
    simulate(over, press, input.simulated_held | int(press.which));
}
void os_simulate_mouse(window_id over, msg::mouse_up release) {
    simulate(over, release, input.simulated_held & ~int(release.which));
}
void os_simulate_mouse(window_id over, msg::mouse_move move) { simulate(over, move, input.simulated_held); }
void os_simulate_mouse(window_id over, msg::mouse_wheel turn) { simulate(over, turn, input.simulated_held); }

void os_simulate_touch(window_id over, touch now) {
    const window_id top = os_top_level(over);
    // The fingers come in client points of `over` and are queued as points in the top-level frame,
    // as input_router expects.
    for (point& finger : now.fingers) finger = os_to_screen(over, finger) - os_window_rect(top).corner();
    queue_input({top, std::move(now)});
}

void os_simulate_click(window_id over, point at, button which) {
    // Both halves are only queued, so nothing has been clicked yet when this returns.
    os_simulate_mouse(over, msg::mouse_down{at, which});
    os_simulate_mouse(over, msg::mouse_up{at, which});
}

} // namespace zalvor
