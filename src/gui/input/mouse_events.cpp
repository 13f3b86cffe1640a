/*
 * Raises the mouse's events for a window and holds the input back until they have been answered.
 * Input without an event goes to the class at once, unless a left press is still waiting. An
 * allowed click, move or turn of the wheel comes back from play_mouse as msg::released, which
 * swin_mouse_procedure passes on. A waiting left press is queued with its window under a number,
 * and later moves and the release are kept with it. play_press passes them on in order;
 * mouse_refused drops them together.
 */
#include "gui/input/mouse_events.h"

#include "gui/classes/codes/window_codes.h"
#include "gui/dragging/object_dragging.h"
#include "gui/events/methods.h"
#include "gui/events/signalling.h"
#include "gui/input/dialog_keys.h"
#include "gui/input/gesture_events.h"
#include "gui/objects/object_tree.h"
#include "gui/objects/object_windows.h"
#include "gui/windows/object_look.h"
#include "memory/values/pockutil.h"
#include "platform/windows/controls/view_controls.h"
#include "platform/windows/input.h"
#include "platform/windows/window.h"

#include <deque>
#include <optional>

namespace zalvor {

namespace {

// Places in the event's message, three more than the index among the numbers raised: the button is
// at index 2 and item 5, the wheel's distance at index 4 and item 7.
enum mouse_message_item : word { button_item = 5, mouse_shift_item, distance_item };
constexpr unsigned own_number = 4; // behind those that its message shows
constexpr int lines_in_a_notch = 3;

// Moves and the release must not overtake the press whose event still waits.
struct waiting_press {
    int number = 0;
    std::optional<msg::mouse_move> dragged = {}; // the latest move
    std::optional<msg::mouse_up> release = {};
    bool release_has_event = false; // which waits, too
};
struct waiting_presses { // of a window
    // In ascending order, as the count only grows and new presses go to the back; take_press
    // relies on this.
    std::deque<waiting_press> in_order;
};
int presses = 0, latest_left_press = 0; // by their numbers
std::optional<waiting_press> has_its_turn;

// Takes presses off the front up to that number, so earlier ones go too, with the input they held.
// Only an exact match is returned. With 3, 5 and 8 waiting, 5 gives press 5 and leaves 8; 4 would
// drop 3 and give nothing.
std::optional<waiting_press> take_press(window_id window, int number) {
    std::optional<waiting_press> taken;
    waiting_presses* const waiting = os_find_data<waiting_presses>(window);
    while (waiting && !waiting->in_order.empty() && waiting->in_order.front().number <= number) {
        taken = waiting->in_order.front();
        waiting->in_order.pop_front();
    }
    return taken && taken->number == number ? taken : std::nullopt;
}

// Null if the last left press has been taken, was not queued or went to another window; later
// input need not wait then. The pointer leads into the queue and is good only until that press is
// taken.
waiting_press* latest_press_if_it_waits(window_id window) {
    waiting_presses* const all = os_find_data<waiting_presses>(window);
    const bool waits = all && !all->in_order.empty() && all->in_order.back().number == latest_left_press;
    return waits ? &all->in_order.back() : nullptr;
}

// Windows also sends moves when the pointer has stood still. Comparing target and place with the
// last ones keeps those from raising events.
struct last_move {
    object_number target;
    point at;
    bool operator==(const last_move&) const = default;
} moved_last;

bool offering_menu = false; // whose event has been raised already

object_number target_of(object_number object, gui_event::number event, point at) {
    const object_number child = gui_drawn_child_at(object, at, [=](object_number n) { return evt_is_bound(n, event); });
    return child ? child : object;
}

// The one that acts on its mouse events. Other objects without a window do nothing by themselves.
window_id acting_window(object_number object) {
    return gui_is(object, gui_class::tool_button) ? gui_parent_window(object) : gui_object_hwnd(object);
}

// The count of presses goes along as the fifth number. When the event is answered,
// call.raised(own_number) reads it back and so finds the press that waits.
bool swin_mouse_event(object_number object, gui_event::number event, point at, int buttons, shift_state shift) {
    const event_numbers numbers{at.y, at.x, buttons, shift.number(), presses};
    return evt_signal_event({event, target_of(object, event, at), numbers});
}

reply press(object_number object, message& m, const msg::mouse_down& down) {
    swin_goes_on_where_he_is();
    ++presses;
    if (down.which == button::left) latest_left_press = presses;
    const bool may_drag =
        down.which == button::left && !down.twice && !gui_is(object, gui_class::grid); // it asks later
    // If this starts a drag the press is used up, and no event is raised for it.
    if (may_drag && ctl_begin_move(object, down.at)) return true;
    const gui_event::number event = down.twice ? gui_event::mouse_dbl_click : gui_event::mouse_down;
    if (!swin_mouse_event(object, event, down.at, int(down.which), down.shift)) return m.pass();
    // Only a press that will be played to this same window is queued here. Otherwise play_mouse
    // would look in another queue, and moves and release would wait here for a press that never
    // comes.
    if (down.which == button::left && acting_window(target_of(object, event, down.at)) == m.to)
        os_data<waiting_presses>(m.to).in_order.push_back({.number = presses});
    return true;
}

// A release with an event is played when that event is answered, and the waiting press is only
// told of it. One without is kept with the press if that still waits.
reply release(object_number object, message& m, const msg::mouse_up& up) {
    const bool has_event = swin_mouse_event(object, gui_event::mouse_up, up.at, int(up.which), up.shift);
    waiting_press* const waiting = up.which == button::left ? latest_press_if_it_waits(m.to) : nullptr;
    if (waiting) waiting->release_has_event = has_event;
    if (has_event) return true;
    if (!waiting) return m.pass();
    waiting->release = up;
    return true;
}

// Passes the press, then the latest move, then the release, in the order in which the class would
// have met them without the wait.
void play_press(message& m, msg::mouse_down down) {
    std::optional<waiting_press> found = std::exchange(has_its_turn, {}); // none: a program plays it
    std::optional<msg::mouse_up> release = found ? found->release : std::nullopt;
    // The button is up and no event for its release waits. If no release was kept either, one at
    // (-1, -1), outside the client area, is made up, or the class would go on as if the button
    // were down.
    const bool is_over = found && !found->release_has_event && !os_key_is_down(key::left_button);
    constexpr point elsewhere{-1, -1};
    if (!release && is_over) release = {elsewhere, down.which, down.shift}; // a dialog of the callback has had it
    m.pass(std::move(down));
    if (found && found->dragged) m.pass(std::move(*found->dragged));
    if (release) m.pass(std::move(*release));
}

reply move(object_number object, message& m, const msg::mouse_move& to) {
    gui_show_cursor_at(object, to.at);
    const last_move now{target_of(object, gui_event::mouse_move, to.at), to.at};
    const bool is_news = std::exchange(moved_last, now) != now;
    if (is_news && swin_mouse_event(object, gui_event::mouse_move, to.at, to.held, to.shift)) return true;
    waiting_press* const waiting = to.held & int(button::left) ? latest_press_if_it_waits(m.to) : nullptr;
    if (!waiting) return m.pass();
    waiting->dragged = to;
    return true;
}

// A sideways turn raises nothing and goes on to the class. The fifth number is the distance here,
// not the count of presses, so a wheel event can't be used to look up a press.
bool swin_mouse_wheel(object_number object, const msg::mouse_wheel& wheel) {
    return wheel.along == direction::vertical &&
           evt_signal_event({gui_event::mouse_wheel,
                             target_of(object, gui_event::mouse_wheel, wheel.at),
                             {wheel.at.y, wheel.at.x, os_buttons_held(), wheel.shift.number(), wheel.turned,
                              lines_in_a_notch, msg::mouse_wheel::notch}});
}

bool swin_context_menu_event(object_number object, point on_screen) {
    if (offering_menu) return false;
    const point at = os_from_screen(gui_object_hwnd(object), on_screen);
    const object_number target = target_of(object, gui_event::context_menu, at);
    const point told = target == object ? at : point{};
    return evt_signal_event({gui_event::context_menu, target, {told.y, told.x}});
}

// The flag is reset by a destructor, so that it falls even if the class throws while it has the
// request.
void offer_menu(message& m, msg::context_menu asked) {
    struct meanwhile {
        ~meanwhile() { offering_menu = false; }
    } guard;
    offering_menu = true;
    m.pass(std::move(asked));
}

bool swin_help_event(object_number object) {
    constexpr bool by_key = true;
    const point at = os_from_screen(gui_object_hwnd(object), os_pointer());
    return evt_signal_event({gui_event::help, target_of(object, gui_event::help, at), {at.y, at.x, by_key}});
}

int item_at(object_number object, point at) { // of a view
    const view_control* const view = os_control<view_control>(gui_object_hwnd(object));
    return view ? view->hit(at).item : no_item;
}

bool signal_drop(gui_event::number event, object_number target, const msg::files_dropped& drop) {
    const temp_entry names{pock_from_texts(drop.names)};
    return evt_signal_event({event, target, {item_at(target, drop.at), drop.shift.number()}, 0, &names});
}

bool swin_drop_objects(object_number object, const msg::objects_dropped& drop) {
    return signal_drop(gui_event::drop_objects, target_of(object, gui_event::drop_objects, drop.at), drop);
}

// A child gets the drop only if it accepts files and has the event bound. Without such a child the
// drop goes to the object itself, where neither is asked here.
bool swin_drop_files(object_number object, const msg::files_dropped& drop) {
    const object_number child = gui_drawn_child_at(object, drop.at, [](object_number n) {
        return pock_object_record(n).settings.accept_files && evt_is_bound(n, gui_event::drop_files);
    });
    return signal_drop(gui_event::drop_files, child ? child : object, drop);
}

bool swin_gesture(object_number object, const msg::gesture& made) {
    return ctl_gesture_message(target_of(object, ctl_gesture_event(made.kind), made.at), made);
}

// Events that have been allowed, or that APL code has made.

void allow_press(const method_call& call, window_id window, const msg::mouse_down& press) {
    // Must be set before the message is sent, as play_press runs within os_send and reads it
    // there.
    has_its_turn = take_press(window, int(call.raised(own_number)));
    os_send(window, msg::released<msg::mouse_down>{press});
}

void play_mouse(const method_call& call) {
    const window_id window = acting_window(call.object);
    const point at = evt_message_point(call);
    const int buttons = evt_message_int(call, button_item, 0);
    const shift_state shift = shift_state::of(evt_message_int(call, mouse_shift_item, 0));
    if (call.number == gui_event::mouse_wheel) {
        os_send(window, msg::released<msg::mouse_wheel>{{at, evt_message_int(call, distance_item, 0), shift}});
        return;
    }
    if (shift.alt) return; // with Alt the callbacks run, but the object itself does nothing
    if (call.number == gui_event::mouse_move) {
        // Only a move made by the program sets the real pointer. The user's own pointer may have
        // gone further while the event waited, and would be pulled back.
        if (call.made_by_nq) os_move_pointer(os_to_screen(window, at));
        os_send(window, msg::released<msg::mouse_move>{{at, shift, buttons}});
        return;
    }
    const auto which = button(buttons);
    // Just one of the three buttons can be played. A sum of several is no such button and leaves
    // the object alone.
    if (buttons != int(which) || (which != button::left && which != button::right && which != button::middle)) return;
    if (call.number == gui_event::mouse_up)
        os_send(window, msg::released<msg::mouse_up>{{at, which, shift}});
    else
        allow_press(call, window, {at, which, shift, call.number != gui_event::mouse_down});
}

bool mouse_method(method_call& call) {
    const window_id window = gui_object_hwnd(call.object);
    switch (call.number) {
    case gui_event::mouse_down:
    case gui_event::mouse_up:
    case gui_event::mouse_move:
    case gui_event::mouse_dbl_click:
    case gui_event::mouse_wheel: play_mouse(call); return true;
    case gui_event::context_menu:
        os_send(window, msg::released<msg::context_menu>{{window, os_pointer(), false}});
        return true;
    default: return false;
    }
}

bool mouse_refused(method_call& call) {
    using namespace gui_event;
    if (call.number != mouse_down && call.number != mouse_up && call.number != mouse_dbl_click) return false;
    const window_id window = acting_window(call.object);
    take_press(window, int(call.raised(own_number)));
    // The class won't see the release that would end its capture, so a window that holds the mouse
    // is made to let go.
    if (os_capture() == window) os_set_capture(window_id::none);
    return true;
}

} // namespace

const class_routines mouse_routines{.base = &dragged_windows, .method = mouse_method, .refused = mouse_refused};

// Input from the user raises an event first; msg::released input goes on without one, or every
// allowed event would raise itself again. What unless() finds untaken goes on to the class.
reply swin_mouse_procedure(object_number object, message& m) {
    const auto unless = [&](bool taken) { return taken ? reply(true) : m.pass(); };
    return m.handle([&](msg::mouse_down& down) { return press(object, m, down); },
                    [&](msg::mouse_up& up) { return release(object, m, up); },
                    [&](msg::mouse_move& to) { return move(object, m, to); },
                    [&](msg::mouse_wheel& wheel) { return unless(swin_mouse_wheel(object, wheel)); },
                    [&](msg::context_menu& asked) { return unless(swin_context_menu_event(object, asked.on_screen)); },
                    [&](msg::help_asked&) { return unless(swin_help_event(object)); },
                    [&](msg::files_dropped& drop) { return unless(swin_drop_files(object, drop)); },
                    [&](msg::objects_dropped& drop) { return unless(swin_drop_objects(object, drop)); },
                    [&](msg::gesture& made) { return unless(swin_gesture(object, made)); },
                    [&](msg::released<msg::mouse_down>& it) { play_press(m, it.input); },
                    [&](msg::released<msg::mouse_up>& it) { m.pass(std::move(it.input)); },
                    [&](msg::released<msg::mouse_move>& it) { m.pass(std::move(it.input)); },
                    [&](msg::released<msg::mouse_wheel>& it) { m.pass(std::move(it.input)); },
                    [&](msg::released<msg::context_menu>& it) { offer_menu(m, it.input); });
}

} // namespace zalvor
