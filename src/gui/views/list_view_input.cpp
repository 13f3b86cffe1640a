#include "gui/views/list_view_input.h"

#include "gui/events/signalling.h"
#include "gui/views/item_groups.h"
#include "gui/views/view_items.h"
#include "gui/windows/coords.h"
#include "gui/windows/object_look.h"
#include "platform/windows/input.h"
#include "platform/windows/window.h"

namespace zalvor {

namespace {

struct last_press {
    view_hit hit;
    msg::mouse_down down = {};
    int column_width = 0;
    point in_item = {};
    bool dragging = false;
};

// Titles.

void raise_for_title(gui_event::number event, object_number list, const last_press& press) {
    if (pock_object_record(list).settings.col_title_3d)
        evt_signal_event({event, list, {press.hit.column, int(press.down.which), press.down.shift.number()}});
}

void ask_for_size(object_number list, int column, double size) {
    if (!evt_signal_event({gui_event::set_col_size, list, {column, size}})) lv_set_column_size(list, column, size);
}

void end_sizing(object_number list, const last_press& press) { // the width waits for its event
    list_view_control& control = lv_control(list);
    const int column = press.hit.column, width = control.column_width(column);
    if (width == press.column_width) return;
    control.set_column_width(column, press.column_width);
    ask_for_size(list, column, gui_units_of(list).across.length_to_units(width));
}

// Dragging: the item's likeness is the cursor meanwhile.

void lvtv_drag_items(object_number list, last_press& press, point to) {
    constexpr int least_way = 4;
    const point way = to - press.down.at;
    if (press.dragging || std::max(std::abs(way.x), std::abs(way.y)) < least_way) return;
    if (!pock_object_record(list).settings.drag_items || press.hit.item >= lv_control(list).count()) return;
    press.dragging = true;
    os_set_overriding_cursor({cursor_shape::arrow, lv_control(list).likeness(press.hit.item), press.in_item});
}

void drop_item(object_number list, const last_press& press, const msg::mouse_up& up) {
    const point corner = up.at - press.in_item;
    const int item = press.hit.item;
    if (!evt_signal_event(
            {gui_event::set_item_position, list, {item, corner.y, corner.x, int(up.which), up.shift.number()}}) &&
        item < lv_control(list).count())
        lv_control(list).move_item(item, corner);
}

last_press end_press(window_id window) {
    const last_press press = std::exchange(os_data<last_press>(window), {});
    if (press.dragging) gui_apply_cursor(root_object);
    return press;
}

reply press(object_number list, message& m, const msg::mouse_down& down) {
    const list_view_control& control = lv_control(list);
    const view_hit hit = control.hit(down.at);
    end_press(m.to);
    last_press now{hit, down, control.column_width(hit.column)};
    if (hit.item != no_item) now.in_item = down.at - control.item_rect(hit.item).corner();
    if (down.twice && hit.part == view_part::divider) return ask_for_size(list, hit.column, fit_with_title), true;
    if (down.twice && hit.part == view_part::title)
        return raise_for_title(gui_event::column_dbl_click, list, now), true;
    if (hit.part == view_part::heading && down.which == button::left) return lv_toggle_group(list, hit.group), true;
    os_data<last_press>(m.to) = now;
    return lvtv_procedure(list, m);
}

reply release(object_number list, message& m, const msg::mouse_up& up) {
    const last_press press = end_press(m.to);
    if (press.dragging) return drop_item(list, press, up), true;
    const view_hit hit = lv_control(list).hit(up.at);
    const reply answer = lvtv_procedure(list, m);
    if (!gui_is_live(list)) return answer;
    if (press.hit.part == view_part::divider) end_sizing(list, press);
    if (press.hit.part == view_part::title && hit.part == view_part::title && hit.column == press.hit.column)
        raise_for_title(gui_event::column_click, list, press);
    return answer;
}

} // namespace

list_view_control& lv_control(object_number list) { return *os_control<list_view_control>(gui_object_hwnd(list)); }

reply lv_procedure(object_number list, message& m) {
    if (const auto* const down = m.as<msg::mouse_down>()) return press(list, m, *down);
    if (const auto* const up = m.as<msg::mouse_up>()) return release(list, m, *up);
    if (const auto* const to = m.as<msg::mouse_move>()) {
        if (!to->held) end_press(m.to); // a callback has refused the release
        if (last_press& press = os_data<last_press>(m.to); press.hit.item != no_item)
            return lvtv_drag_items(list, press, to->at), true;
    }
    if (m.is<msg::destroying>()) end_press(m.to);
    return lvtv_procedure(list, m);
}

void lv_set_column_size(object_number list, int column, double size) {
    constexpr int widest = INT16_MAX;
    list_view_control& control = lv_control(list);
    if (column < 0 || column >= control.column_count()) return;
    if (size == fit_with_title || size == fit_contents)
        control.fit_column(column, size == fit_with_title);
    else if (size == usual_size)
        control.set_column_width(column, control.usual_width);
    else if (size >= 0)
        control.set_column_width(column,
                                 std::min(widest, std::abs(gui_units_of(list).across.length_to_pixels(float(size)))));
}

} // namespace zalvor
