/*
 * Turns mouse messages and the control's notices into events, and into what the list does by
 * itself when an event is not taken up. lv_procedure sees each message first and passes what it
 * does not finish to lvtv_procedure. A press on an item leaves an item_drag in the window's data,
 * a move far enough sets it running, and a release, a new press or the end of the window clears
 * it. For a drop or a new column width the event is raised first, and the list acts only if
 * evt_signal_event returns false.
 */
#include "gui/views/list_view_input.h"

#include "gui/classes/codes/grid_codes.h"
#include "gui/classes/codes/view_codes.h"
#include "gui/events/signalling.h"
#include "gui/places/coords.h"
#include "gui/views/item_groups.h"
#include "gui/views/view_items.h"
#include "platform/windows/input.h"
#include "platform/windows/window.h"

namespace zalvor {

namespace {

struct item_drag { // from the press on, as soon as the mouse has moved far enough
    int item = no_item;
    // in_item is where in the item's box the press fell, so that a drop can place the box's corner
    // rather than the point under the mouse.
    point pressed_at = {}, in_item = {};
    bool runs = false;
};

// Titles.

void raise_for_title(object_number list, const view_msg::title_clicked& title) {
    if (!pock_object_record(list).settings.col_title_3d) return;
    const gui_event::number event = title.press.twice ? gui_event::column_dbl_click : gui_event::column_click;
    evt_signal_event({event, list, {title.column, int(title.press.which), title.press.shift.number()}});
}

void ask_for_size(object_number list, int column, double size) {
    if (!evt_signal_event({gui_event::set_col_size, list, {column, size}})) lv_set_column_size(list, column, size);
}

// Dragging: the item's likeness is the cursor meanwhile.

void lvtv_drag_items(object_number list, item_drag& drag, point to) {
    // The longer of the two ways counts: 3 across and 3 down is no drag yet, 4 across alone is
    // one.
    constexpr int least_way = 4;
    const point way = to - drag.pressed_at;
    if (drag.runs || std::max(std::abs(way.x), std::abs(way.y)) < least_way) return;
    if (!pock_object_record(list).settings.drag_items || drag.item >= lv_control(list).count()) return;
    drag.runs = true;
    os_set_drag_cursor({cursor_shape::arrow, lv_control(list).likeness(drag.item), drag.in_item});
}

void drop_item(object_number list, const item_drag& drag, const msg::mouse_up& up) {
    // A press at 105, 52 on an item whose corner is 100, 40 gives in_item 5, 12; a release at 205,
    // 152 then puts the corner at 200, 140.
    const point corner = up.at - drag.in_item;
    const int item = drag.item;
    // The callback may have removed items, so the number is tested again after the event.
    if (!evt_signal_event(
            {gui_event::set_item_position, list, {item, corner.y, corner.x, int(up.which), up.shift.number()}}) &&
        item < lv_control(list).count())
        lv_control(list).move_item(item, corner);
}

item_drag end_drag(window_id window) {
    // The record is cleared as it is taken, so a second call finds no drag and leaves the cursor
    // alone.
    const item_drag drag = std::exchange(os_data<item_drag>(window), {});
    if (drag.runs) os_set_drag_cursor({});
    return drag;
}

reply press(object_number list, message& m, const msg::mouse_down& down) {
    const view_hit hit = lv_control(list).hit(down.at);
    end_drag(m.to);
    if (hit.part == view_part::heading && down.which == button::left) {
        lv_toggle_group(list, hit.group);
        return true;
    }
    if (hit.item != no_item)
        os_data<item_drag>(m.to) = {hit.item, down.at, down.at - lv_control(list).item_rect(hit.item).corner()};
    return lvtv_procedure(list, m);
}

} // namespace

list_view_control& lv_control(object_number list) { return *os_control<list_view_control>(gui_object_hwnd(list)); }

reply lv_procedure(object_number list, message& m) {
    if (const auto* const down = m.as<msg::mouse_down>()) return press(list, m, *down);
    if (const auto* const up = m.as<msg::mouse_up>())
        if (const item_drag drag = end_drag(m.to); drag.runs) {
            drop_item(list, drag, *up);
            return true;
        }
    if (const auto* const to = m.as<msg::mouse_move>()) {
        if (!to->held) end_drag(m.to); // a callback has refused the release
        // A reference, so that the running state lasts until the next move. While an item is held,
        // moves do not reach lvtv_procedure and so start no tip.
        if (item_drag& drag = os_data<item_drag>(m.to); drag.item != no_item) {
            lvtv_drag_items(list, drag, to->at);
            return true;
        }
    }
    if (m.is<msg::destroying>()) end_drag(m.to);
    if (const auto* const title = m.as<view_msg::title_clicked>()) {
        raise_for_title(list, *title);
        return true;
    }
    if (const auto* const asked = m.as<view_msg::column_fitting>()) {
        ask_for_size(list, asked->column, fit_with_title);
        return true;
    }
    if (const auto* const asked = m.as<view_msg::column_sized>()) {
        ask_for_size(list, asked->column, gui_units_of(list).across.length_to_units(asked->width));
        return true;
    }
    return lvtv_procedure(list, m);
}

void lv_set_column_size(object_number list, int column, double size) {
    constexpr int widest = INT16_MAX;
    list_view_control& control = lv_control(list);
    if (column < 0 || column >= control.column_count()) return;
    // A negative size other than the three special ones matches no branch and leaves the width as
    // it is.
    if (size == fit_with_title || size == fit_contents)
        control.fit_column(column, size == fit_with_title);
    else if (size == usual_size)
        control.set_column_width(column, win_dpi_scale_always(control.usual_width));
    else if (size >= 0) // abs: where XRange falls, as 100 0 does, the pixels come out negative
        control.set_column_width(column,
                                 std::min(widest, std::abs(gui_units_of(list).across.length_to_pixels(float(size)))));
}

} // namespace zalvor
