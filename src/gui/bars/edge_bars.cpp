/*
 * Keeps bars at the edges of their parent in place when one of them changes its size, is shown or
 * hidden, or goes away. Such a change alters the free area of the bars that come later among the
 * children, so their areas are recorded first, the change is made, and each of them is then
 * shifted by as much as its area has moved. Recording after the change would give a shift of zero.
 * The code also repeats a bar's layout until no more is asked for, within a limit, and runs the
 * grip by which a form is resized from a bar in its corner.
 */
#include "gui/bars/edge_bars.h"

#include "gui/classes/align_sides.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/common/window_class.h"
#include "gui/objects/object_tree.h"
#include "gui/objects/object_windows.h"
#include "gui/places/places.h"
#include "gui/windows/object_look.h"
#include "gui/windows/placement.h"
#include "parts/splits/split_layout.h"
#include "platform/windows/input.h"
#include "platform/windows/look.h"

namespace zalvor {

namespace {

constexpr int grip_size = 12, least_room_for_grip = 15;

// It is kept with the window while ctl_settle() works: runs marks the outer call, and is_wanted
// asks it for another round.
struct settling {
    bool runs = false, is_wanted = false;
};

using free_areas = std::vector<std::pair<object_number, rect>>; // of bars, before a change

// It bridges the time between ctl_bar_dying() and ctl_bars_changed(), and is kept with the parent
// because the bar itself doesn't last that long.
struct before_removal { // of a parent
    free_areas areas;
};

struct span {
    int start, end;
};

// One direction. A bar that is attached to both ends of its parent keeps its length, whatever it wants.
span with_length(span now, int length, gui_attachment start, gui_attachment end) {
    // For a bar from 100 to 200 and a length of 30, a start attached to the far edge gives 170 to
    // 200. Without stretching, the other cases give 100 to 130.
    if (start == gui_attachment::far_edge) return {now.end - length, now.end};
    const bool stretches = start == gui_attachment::near_edge && end == gui_attachment::far_edge;
    return stretches ? now : span{now.start, now.start + length};
}

// An end that lay at the end of the free area stays there.
span following(span bar, span area_before, span area_now, gui_attachment start, gui_attachment end) {
    // A bar from 200 to 300 in an area from 0 to 300, with both ends attached to the far edge,
    // goes to 180 to 280 when the area shrinks to 280. Had it ended at 290, it wouldn't have
    // touched the area's end and would stay where it is.
    const int at_start = bar.start == area_before.start ? area_now.start - area_before.start : 0;
    const int at_end = bar.end == area_before.end ? area_now.end - area_before.end : 0;
    // An end moves with the edge it is attached to, which needn't be its own side. That is how a
    // bar with both ends at one edge keeps its length.
    const auto shift = [=](gui_attachment to) {
        if (to == gui_attachment::near_edge) return at_start;
        return to == gui_attachment::far_edge ? at_end : 0;
    };
    return {bar.start + shift(start), bar.end + shift(end)};
}

span x_span(rect r) { return {r.left, r.right}; }
span y_span(rect r) { return {r.top, r.bottom}; }

void move_bar(object_number bar, span x, span y) {
    const rect to{x.start, y.start, x.end, y.end};
    if (to != gui_object_pixel_rect(bar)) swin_configure_child(bar, to);
}

// The old area comes from the caller, while the new one is asked for here, after the change.
void ctl_bar_realign_sibling(object_number bar, rect area_before) {
    if (!gui_is_bar(bar) || gui_object_hwnd(bar) == window_id::none) return; // gone, or not yet back from a file
    const auto [top, left, bottom, right] = settings_of(bar).attach;
    const rect now = gui_object_pixel_rect(bar), area = gui_free_bar_area(gui_parent_handle(bar), bar);
    move_bar(bar, following(x_span(now), x_span(area_before), x_span(area), left, right),
             following(y_span(now), y_span(area_before), y_span(area), top, bottom));
}

std::vector<object_number> later_bars(object_number bar) {
    std::vector<object_number> later = gui_children(gui_parent_handle(bar));
    // The first erase leaves the bar itself at the front, and the second removes it together with
    // children that aren't bars. If the bar isn't among the children, the list ends up empty.
    later.erase(later.begin(), std::ranges::find(later, bar));
    std::erase_if(later, [=](object_number other) { return other == bar || !gui_is_bar(other); });
    return later;
}

// The parent may be changing its size just now, and they may not have followed yet.
void let_later_bars_catch_up(object_number bar) {
    const object_number parent = gui_parent_handle(bar);
    for (const object_number other : later_bars(bar))
        gui_run_routine(other, &class_routines::parent_resized, extent{}, gui_get_rect(parent).size());
}

free_areas areas_of_later_bars(object_number bar) {
    free_areas areas;
    for (const object_number other : later_bars(bar))
        areas.emplace_back(other, gui_free_bar_area(gui_parent_handle(bar), other));
    return areas;
}

void let_follow(object_number parent, const free_areas& before) {
    // The order of the children matters: by the time a bar is asked for its new area, those before
    // it in the list have already moved.
    for (const auto& [bar, area] : before) ctl_bar_realign_sibling(bar, area);
    os_send(gui_object_hwnd(parent), msg::bars_moved{});
    split_layout(gui_object_hwnd(parent));
}

bool ctl_point_in_size_grip(object_number bar, point at) {
    const std::optional<rect> grip = ctl_size_grip_rect(bar);
    return grip && grip->contains(at);
}

void gfx_draw_size_grip(canvas& on, rect grip) {
    constexpr int ridge_width = 4;
    const auto diagonal = [&](int length, system_colour ink) {
        on.line({grip.right - length, grip.bottom}, {grip.right, grip.bottom - length}, {os_system_colour(ink)});
    };
    // The lengths are 12, 8 and 4. Each ridge has a light line and two dark ones, for instance at
    // 12, 11 and 10, and the next diagonal, here 9, stays free as a gap.
    for (int length = grip_size; length > 0; length -= ridge_width) {
        diagonal(length, system_colour::button_highlight);
        diagonal(length - 1, system_colour::button_shadow);
        diagonal(length - 2, system_colour::button_shadow);
    }
}

void show_grip_cursor(object_number bar, bool over_grip) {
    struct grip_cursor {
        bool shows = false;
    };
    // The exchange stores the new state and returns the old one, so the cursor is touched just
    // when the pointer enters or leaves the grip.
    if (std::exchange(gui_native<grip_cursor>(bar).shows, over_grip) == over_grip) return;
    if (over_grip)
        os_set_cursor(gui_object_hwnd(bar), {cursor_shape::size_falling});
    else
        gui_apply_cursor(bar);
}

} // namespace

constinit const class_routines edge_bar_routines = ctl_edge_bar_on(window_routines);

bool ctl_bar_is_upright(object_number bar) { return gui_is_upright(settings_of(bar).align); }

rect ctl_bar_turned(object_number bar, rect area) { return ctl_bar_is_upright(bar) ? area.transposed() : area; }

// Moves this bar alone; ctl_bar_realign() is the one that makes the later bars follow.
void ctl_bar_align(object_number bar, extent wanted) {
    const auto [top, left, bottom, right] = settings_of(bar).attach;
    const rect now = gui_object_pixel_rect(bar);
    move_bar(bar, with_length(x_span(now), wanted.width, left, right),
             with_length(y_span(now), wanted.height, top, bottom));
}

void ctl_bar_realign(object_number bar, extent wanted) {
    const object_number parent = gui_parent_handle(bar);
    const rect before = gui_object_pixel_rect(bar);
    if (wanted == before.size()) return;
    let_later_bars_catch_up(bar);
    // The routines that have just run for the other bars may have ended this one.
    if (!gui_is_live(bar)) return;
    const free_areas areas = areas_of_later_bars(bar);
    ctl_bar_align(bar, wanted);
    // A bar that is attached to both ends may have kept its size despite the wish, and then nobody
    // has to follow.
    if (gui_object_pixel_rect(bar) != before) let_follow(parent, areas);
}

bool ctl_bar_apply(const property_change& change) { // a hidden bar leaves no gap
    const object_number bar = change.object;
    if (change.code != prop::visible || settings_of(bar).visible == change.before.visible) return false;
    // The setting has already changed when this is called. The old value is put back for a moment,
    // so that the areas are measured as they were before, and then the new one returns.
    const bool now = std::exchange(settings_of(bar).visible, change.before.visible);
    const free_areas areas = areas_of_later_bars(bar);
    settings_of(bar).visible = now;
    let_follow(gui_parent_handle(bar), areas);
    return false;
}

void ctl_bar_dying(object_number bar) {
    const object_number parent = gui_parent_handle(bar);
    // A parent that is going away itself needs no record, since its bars won't be arranged again.
    if (gui_is_live(parent) && !pock_object_record(parent).dying)
        gui_native<before_removal>(parent).areas = areas_of_later_bars(bar);
}

void ctl_bars_changed(object_number parent) {
    // Taking the areas out leaves an empty list, so a later call without a removal shifts no bar
    // by old numbers. It still informs the parent and lays out the splits.
    let_follow(parent, std::exchange(gui_native<before_removal>(parent).areas, {}));
}

void ctl_bar_set_thickness(object_number bar, int thickness) {
    // Turning makes the length the width in either direction. An upright bar of 20 by 300 gives a
    // length of 300; with a thickness of 25, 300 by 25 is turned back into 25 by 300.
    const int length = ctl_bar_turned(bar, gui_object_pixel_rect(bar)).width();
    ctl_bar_realign(bar, ctl_bar_turned(bar, rect::of({length, thickness})).size());
}

void ctl_settle(object_number bar, void (*lay_out)(object_number)) {
    constexpr int most_rounds = 4; // callbacks could keep it going for ever
    const window_id window = gui_object_hwnd(bar);
    if (window == window_id::none || pock_object_record(bar).dying) return;
    // The wish is recorded before the test for a running call. A call from within lay_out()
    // therefore returns at once, and the outer loop does another round for it.
    os_data<settling>(window).is_wanted = true;
    if (std::exchange(os_data<settling>(window).runs, true)) return;
    struct meanwhile {
        window_id window;
        ~meanwhile() { os_drop_data<settling>(window); }
    } guard{window};
    // The window is asked for its object before its data are touched, because lay_out() may have
    // destroyed the bar. Rounds without a wish do nothing.
    for (int round = 0; round < most_rounds && win_window_object(window); ++round)
        if (std::exchange(os_data<settling>(window).is_wanted, false)) lay_out(bar);
}

bool ctl_is_settling(object_number bar) { return os_find_data<settling>(gui_object_hwnd(bar)); }

bool ctl_awaits_windows(object_number parent) {
    return gui_find_child(parent, [](const gui_record& child) {
        return child.kind == record_kind::window && child.window == window_id::none && !child.dying;
    });
}

std::optional<rect> ctl_size_grip_rect(object_number bar) {
    const object_number form = gui_parent_handle(bar);
    if (!gui_is_placed_by_client_area(form) || !settings_of(form).sizeable) return {};
    if (os_state(gui_object_hwnd(form)) == window_state::maximised) return {};
    // The corner test uses the bar's place within the form, but the result is in the bar's own
    // coordinates: an inside of 300 by 20 from 0, 0 gives a grip from 288, 8 to 300, 20.
    const rect place = gui_object_pixel_rect(bar), room = gui_get_rect(form), inside = gui_get_rect(bar);
    const bool is_in_corner = place.right >= room.right && place.bottom >= room.bottom;
    if (!is_in_corner || std::min(inside.width(), inside.height()) < least_room_for_grip) return {};
    return rect{inside.right - grip_size, inside.bottom - grip_size, inside.right, inside.bottom};
}

reply ctl_size_grip_procedure(message& m) {
    const object_number bar = win_window_object(m.to);
    if (const auto* const press = m.as<msg::mouse_down>();
        press && press->which == button::left && ctl_point_in_size_grip(bar, press->at)) {
        // The press isn't passed on: it starts resizing the form by its bottom right corner, not
        // an action of the bar.
        os_begin_placing(gui_parent_window(bar), zone::bottom_right);
        return true;
    }
    // The bar handles the message first, so the grip is painted on top of what it draws.
    // Afterwards the object may be gone, and its number mustn't be used then.
    const reply answer = m.pass();
    if (win_window_object(m.to) == 0) return answer;
    if (const auto* const move = m.as<msg::mouse_move>()) show_grip_cursor(bar, ctl_point_in_size_grip(bar, move->at));
    if (const auto* const paint = m.as<msg::paint>())
        if (const std::optional<rect> grip = ctl_size_grip_rect(bar)) gfx_draw_size_grip(paint->on, *grip);
    return answer;
}

} // namespace zalvor
