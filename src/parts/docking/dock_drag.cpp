/*
 * Dragging works through a procedure pushed onto the pressed window while it has the mouse
 * capture. Moves reach follow, which starts the drag once the pointer is far enough away and
 * redraws the outline. A release reaches mouse_rises, which ends the drag first and drops the
 * window afterwards. Outline and drop both get their place from ctl_dock_find_drop_site. The state
 * they share is `current`: end clears it, and since a message sent to a window may lead there,
 * follow compares its own held drag with `current` after such calls.
 */
#include "parts/docking/dock_drag.h"

#include "parts/docking/dock_site.h"
#include "parts/monitor_fit.h"
#include "platform/windows/desktop/overlay.h"
#include "platform/windows/input.h"
#include "platform/windows/look.h"
#include "platform/windows/window.h"

#include <ranges>

namespace zalvor {

namespace {

// Callbacks run in the middle of each step, and may end the drag: whoever works on one holds it, and looks again.
struct dock_drag {
    window_id window;
    point pressed_at;
    grasped_by part;
    layer_id layer = layer_id::none;
    bool runs = false, is_asking = false;
    rect began_as = {}; // on the screen
    overlay outline{};
};
using held_drag = std::shared_ptr<dock_drag>;
// Null while nobody drags. The pointer itself is never freed, so it can still be read while other
// statics are destroyed at exit.
held_drag& current = *new held_drag;

rect on_screen(window_id window) { return os_window_rect(window).moved(os_to_screen(os_parent(window), {})); }

// The list is read from its end, where the uppermost window stands. The dragged one is passed
// over, or it would hide what lies beneath it.
window_id uppermost_at(const std::vector<window_id>& windows, point at, window_id dragged) {
    for (const window_id window : windows | std::views::reverse)
        if (window != dragged && os_is_visible(window) && !os_style(window).ignores_mouse &&
            on_screen(window).contains(at))
            return window;
    return window_id::none;
}

// From the innermost outwards.
std::vector<window_id> ctl_windows_under_cursor(point at, window_id dragged) {
    // Goes down one level at a time and puts each find in front, so the innermost comes first. A
    // disabled window ends the descent and is left out, with all inside it.
    std::vector<window_id> found;
    for (window_id window = uppermost_at(os_top_level_windows(), at, dragged); os_is_enabled(window);
         window = uppermost_at(os_children(window), at, dragged))
        found.insert(found.begin(), window);
    return found;
}

// A window that floats already, or has no known floating size, keeps its size and the exact point
// of grasp. A docked one takes its remembered size, which it may change by message, and the grasp
// is clamped to fit: pressed at x = 300 and now only 200 wide, it hangs from x = 100, with the
// pointer within the upper half of the caption's height.
rect floating_outline(const dock_drag& drag, point at) {
    const dock_record record = ctl_dock_record_of(drag.window);
    const dock_entry* const entry =
        record ? hook_dock_entry(drag.window, record->id, dock_entry_missing::stays) : nullptr;
    dock_msg::floating_size size;
    if (entry && entry->floating) size.is = entry->floating->size();
    if (os_parent(drag.window) != window_id::none) os_send(drag.window, size);
    const point grasp = drag.pressed_at - drag.began_as.corner();
    if (!size.is || os_parent(drag.window) == window_id::none) return rect::at(at - grasp, drag.began_as.size());
    const int in_its_caption = os_metric(metric::caption_height) / 2;
    return rect::at(at - point{std::clamp(grasp.x, 0, size.is->width / 2), std::clamp(grasp.y, 0, in_its_caption)},
                    *size.is);
}

struct drop_target {
    window_id site;
    ctl_dock_placement drop;
};

drop_target ctl_dock_find_drop_site(const dock_drag& drag, point at, shift_state shift) {
    ctl_dock_placement floating{.place = floating_outline(drag, at), .cursor = at};
    // What stands on the desktop already may hang over its edge, if the user wants that.
    const bool comes_to_desktop = os_parent(drag.window) != window_id::none || !os_is_visible(drag.window);
    if (comes_to_desktop) floating.place = win_whole_on_monitor(floating.place);
    // Each site gets a fresh copy of `floating`, because ctl_dock_drop_position writes to the drop
    // even when it declines. The first site to agree wins, which is the innermost.
    if (!shift.control)
        for (const window_id site : ctl_windows_under_cursor(at, drag.window))
            if (ctl_dock_placement drop = floating;
                ctl_dock_site_accepts(site, drag.window) && ctl_dock_drop_position(site, drag.window, drop))
                return {site, drop};
    return {window_id::none, floating};
}

void end(const held_drag& drag) {
    if (current != drag) return;
    // Cleared before the capture is let go, so that the loss of capture this brings finds no drag
    // to cancel.
    current = nullptr;
    drag->outline.hide();
    os_drop_procedure(drag->window, drag->layer);
    if (os_capture() == drag->window) os_set_capture(window_id::none);
}

// By value, since ctl_dock_drag_takes_key passes `current` itself: end sets that to null, and the
// drag is still needed after it.
void cancel(held_drag drag) {
    end(drag);
    if (drag->runs) os_send(drag->window, dock_msg::drag_cancelled{});
}

void start(const held_drag& drag) {
    dock_msg::drag_starting asked;
    os_send(drag->window, asked);
    if (asked.refused) return end(drag);
    drag->runs = true;
    drag->began_as = on_screen(drag->window);
}

void follow(const held_drag& drag, point at, shift_state shift) {
    const point way = at - drag->pressed_at;
    if (!drag->runs && std::max(std::abs(way.x), std::abs(way.y)) < os_metric(metric::drag_distance)) return;
    // Callbacks may let further moves in while one is still being worked on, and those are
    // dropped. After an early return the flag stays set, which no longer matters to a drag that
    // has ended.
    if (std::exchange(drag->is_asking, true)) return;
    if (!drag->runs) start(drag);
    if (current != drag) return;
    const rect outline = ctl_dock_find_drop_site(*drag, at, shift).drop.place;
    if (current == drag) drag->outline.show_frame(outline, os_metric(metric::sizing_frame));
    drag->is_asking = false;
}

void move_floating(window_id window, rect to) {
    msg::placing asked{.to = to, .by_user = true};
    os_send(window, asked);
    if (!asked.refused) os_place_window(window, asked.to);
    os_send(window, dock_msg::placed{});
}

void ctl_dock_drop(const dock_drag& drag, point at, shift_state shift) {
    const auto [site, drop] = ctl_dock_find_drop_site(drag, at, shift);
    // Looked up only now, because the search above sends messages, and the window may have lost
    // its record meanwhile.
    const dock_record record = ctl_dock_record_of(drag.window);
    if (!record) return;
    if (site == window_id::none && os_parent(drag.window) == window_id::none)
        move_floating(drag.window, drop.place);
    else
        ctl_dock_place(record, site, drop);
}

// These two say whether the input is the drag's alone.
bool mouse_moves(const held_drag& drag, const msg::mouse_move& move) {
    if (move.held & int(button::left))
        follow(drag, os_to_screen(drag->window, move.at), move.shift);
    else
        cancel(drag); // the release went elsewhere
    // A press on the caption belongs to the drag from the start. One in the client area goes on to
    // the window until the drag runs, so a plain click still works there.
    return drag->runs || drag->part == grasped_by::caption;
}

bool mouse_rises(const held_drag& drag, const msg::mouse_up& up) {
    if (up.which != button::left) return drag->runs;
    // Capture and outline are gone before the drop sends its messages. What `runs` says outlasts
    // this, as the caller holds the drag; if it never ran, the press was a click and only brings
    // the focus.
    end(drag);
    if (drag->runs)
        ctl_dock_drop(*drag, os_to_screen(drag->window, up.at), up.shift);
    else if (!os_contains(drag->window, os_focus()))
        os_set_focus(drag->window);
    return drag->runs || drag->part == grasped_by::caption;
}

reply ctl_dock_drag_proc(message& m) {
    // This copy keeps the drag alive while the handlers below end it.
    const held_drag drag = current;
    if (!drag) return m.pass();
    if (m.is<msg::destroying>()) end(drag);
    if (m.is<msg::capture_lost>()) cancel(drag);
    const auto unless = [&](bool taken) { return taken ? reply(true) : m.pass(); };
    return m.handle([&](msg::mouse_move& move) { return unless(mouse_moves(drag, move)); },
                    [&](msg::released<msg::mouse_move>& move) { return unless(mouse_moves(drag, move.input)); },
                    [&](msg::mouse_up& up) { return unless(mouse_rises(drag, up)); },
                    [&](msg::released<msg::mouse_up>& up) { return unless(mouse_rises(drag, up.input)); },
                    [&](msg::mouse_down&) { return unless(drag->runs); });
}

} // namespace

bool ctl_dock_begin_drag(window_id window, point on_screen, grasped_by part) {
    const dock_record record = ctl_dock_record_of(window);
    if (!record || !record->has(dock_flag::dockable) || current) return false;
    os_set_capture(window);
    current = held_drag(new dock_drag{window, on_screen, part, os_push_procedure(window, ctl_dock_drag_proc)});
    return true;
}

bool ctl_dock_drag_takes_key(const msg::key_down& press) {
    // Before the drag runs, keys go their usual way, Esc included.
    if (!current || !current->runs) return false;
    if (press.code == key::escape) cancel(current);
    return true;
}

} // namespace zalvor
