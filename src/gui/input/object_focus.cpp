/*
 * Finds the next object for the keyboard's focus, and a form's default and cancel buttons, by
 * walking the tree of objects. gui_move_focus chooses between two walks: one goes round the
 * siblings, the other depth first through the whole form. Both return the first object that
 * gui_is_focus_stop lets through, or 0 once they are back at their start. The focus itself is not
 * moved here; the caller gets a number.
 */
#include "gui/input/object_focus.h"

#include "gui/classes/class_tables.h"
#include "gui/classes/codes/bar_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/input/input_messages.h"
#include "gui/objects/object_names.h"
#include "gui/objects/object_tree.h"
#include "gui/objects/object_windows.h"
#include "gui/objects/tab_links.h"
#include "gui/properties/style_words.h"
#include "memory/values/heldlist.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "platform/windows/window.h"

#include <set>

namespace zalvor {

namespace {

using enum gui_class;

bool is_one_of(object_number object, class_set classes) {
    return gui_is_live(object) && classes.has(pock_object_record(object).class_code);
}
bool is_radio(object_number object) {
    return gui_is(object, button) && settings_of(object).style_code == gui_style::radio;
}
bool has_own_order(object_number object) {
    return is_one_of(object, {form, property_page}) || gui_is_mdi_child(object);
}

object_number beside(object_number object, focus_direction way) {
    const gui_record& record = pock_object_record(object);
    return way == focus_direction::forward ? record.next_sibling : record.prev_sibling;
}
object_number first_in(object_number parent, focus_direction way) {
    return way == focus_direction::forward ? gui_first_child(parent) : gui_last_child(parent);
}
// Goes on at the other end of the same parent. With A, B and C as children, forward from C gives
// A; an only child gives itself.
object_number round_from(object_number object, focus_direction way) {
    const object_number next = beside(object, way);
    return next ? next : first_in(pock_object_record(object).parent, way);
}

// A run of radio buttons is entered at the one that is on.
object_number checked_radio_from(object_number first, focus_direction way) {
    for (object_number at = first; is_radio(first) && at; at = beside(at, way))
        if (is_radio(at) && settings_of(at).state != 0) return at;
    return first;
}

// The first candidate from this sibling on, or `stop` if that comes before.
object_number gui_focus_step(object_number from, focus_direction way, object_number stop) {
    // The stop is returned before any other test, so the walk can end at its start even if that is
    // inactive. What is skipped here is skipped with everything inside it, as the walk enters only
    // what it gets from here.
    for (object_number at = from; at; at = beside(at, way)) {
        if (at == stop) return at;
        if (settings_of(at).active && !gui_is(at, mdi_client) && !has_own_order(at) && !ctl_covering_tab(at))
            return checked_radio_from(at, way);
    }
    return 0;
}

// An object that is no stop can still be walked through: a Group is refused here, but
// next_in_tab_order goes on to its children.
bool gui_is_focus_stop(object_number object, focus_reach reach) {
    if (is_one_of(object, {form, group, mdi_client, cool_bar, cool_band, tool_control, progress_bar})) return false;
    if (reach == focus_reach::siblings && is_one_of(object, {sub_form, tab_control})) return false;
    // Of all SubForms only the pages of a TabBar are stops. A TabControl is one itself, in place of its pages.
    if (gui_is(object, sub_form)) return gui_is(ctl_page_tab_of(object), tab_btn);
    if (gui_is(object, active_x_control) && std::ranges::any_of(gui_children(object), gui_can_take_focus)) return false;
    return gui_can_take_focus(object) && !gui_disabled_ancestor(object, reach);
}

object_number gui_next_focus_simple(object_number from, focus_direction way) {
    for (object_number at = round_from(from, way); at && at != from; at = round_from(at, way))
        if (gui_is_focus_stop(at, focus_reach::siblings)) return at;
    return 0;
}

// Depth first; at the end of its form the walk begins again.
object_number next_in_tab_order(object_number at, bool enter, focus_direction way, object_number start) {
    // Children come first. If there is none to go to, the climb below tries the next sibling of
    // the object, then of its parent, up to the one that has an order of its own.
    if (const object_number child =
            enter && !gui_is(at, mdi_client) ? gui_focus_step(first_in(at, way), way, start) : 0)
        return child;
    for (; !has_own_order(at); at = gui_parent_handle(at)) {
        if (is_one_of(at, {root, session})) return 0;
        // A run of radio buttons is left as a whole. From the first of three that stand before an
        // Edit, forward leads to the Edit. The start is not stepped over, so that the round can
        // end.
        object_number next = beside(at, way);
        while (is_radio(at) && is_radio(next) && next != start) next = beside(next, way);
        if ((next = gui_focus_step(next, way, start))) return next;
    }
    return gui_focus_step(first_in(at, way), way, start);
}

object_number gui_next_focus(object_number from, focus_direction way) {
    // If the object is disabled or lies in something that is, the walk starts at the outermost
    // such object and doesn't go into it.
    const object_number disabled = gui_disabled_ancestor(from, focus_reach::form), start = disabled ? disabled : from;
    // Holds the objects already passed. The walk gives up when it meets one again, the start
    // included, instead of going round for ever.
    std::set<object_number> met{start};
    for (object_number at = start; (at = next_in_tab_order(at, at != disabled, way, start)) && met.insert(at).second;)
        if (gui_is_focus_stop(at, focus_reach::form)) return at;
    return 0;
}

bool wants_focus(const gui_settings& of) {
    if (of.class_code == tab_control) return win_style_keyword(of, prop::tab_focus) != u"Never";
    return of.class_code == html_renderer || of.class_code == net_control ||
           gui_class_events(of.class_code).has(gui_event::got_focus);
}

// A button counts only if the nearest object above it with an order of its own is the holder, so
// one on a form inside this form isn't found. For a PropertySheet the selected page is searched.
template <class Test> object_number find_button(object_number holder, Test test) {
    if (gui_is(holder, property_sheet)) holder = ctl_tab_selection(holder);
    for (const object_number object : gui_tree_of(holder)) {
        const auto ends_search = [=](const gui_record& at) { return at.number == holder || has_own_order(at.number); };
        if (gui_is(object, button) && test(settings_of(object)) && gui_find_ancestor(object, ends_search) == holder)
            return object;
    }
    return 0;
}

} // namespace

bool gui_can_take_focus(object_number object) {
    const gui_record* const record = pock_object_record_or_null(object);
    const bool is_tool =
        gui_is(object, tool_button) && os_send(gui_parent_window(object), msg::part_takes_focus{object}) != 0;
    if (!record || (record->kind != record_kind::window && !is_tool) || !record->settings.active) return false;
    const auto is_hidden_or_top = [](auto& at) {
        return !at.settings.visible || gui_is_desktop_window(at) || !at.parent;
    };
    // The climb stops at the first object that is hidden, has a desktop window or has no parent.
    // For a button in a hidden Group that is the Group, so the button is refused. The Root needs a
    // test of its own, as gui_init_root_record makes it invisible.
    const object_number last = gui_find_ancestor(object, is_hidden_or_top);
    return (is_tool || wants_focus(record->settings)) && (last == root_object || settings_of(last).visible);
}

object_number gui_move_focus(object_number from, focus_direction way, focus_reach reach) {
    if (!gui_is_live(from)) return 0;
    // If a part of the window has the focus, the walk starts from that part; a reply of 0 leaves
    // the object itself as the start.
    if (const reply current = os_send(gui_object_hwnd(from), msg::part_with_focus{})) from = object_number(current);
    return reach == focus_reach::form ? gui_next_focus(from, way) : gui_next_focus_simple(from, way);
}

object_number gui_focus_container(object_number object) {
    return gui_find_ancestor(object, [](const gui_record& at) {
        if (has_own_order(at.number) || is_one_of(at.number, {session, active_x_control})) return true;
        return ctl_page_tab_of(at.number) != 0;
    });
}

object_number gui_disabled_ancestor(object_number object, focus_reach reach) {
    object_number outermost = reach == focus_reach::form ? ctl_covering_tab(object) : 0;
    // The test works by what it notes on the way: each higher object that is inactive or minimised
    // replaces the one below, so the outermost remains. The desktop window is itself looked at
    // before the climb ends.
    gui_find_ancestor(outermost ? outermost : object, [&](const gui_record& at) {
        const bool minimised =
            is_one_of(at.number, {form, sub_form, property_page}) && at.settings.state == gui_state::minimised;
        if (at.kind == record_kind::window && (!at.settings.active || minimised)) outermost = at.number;
        return gui_is_desktop_window(at);
    });
    return outermost;
}

object_number gui_find_default_button(object_number holder) {
    return find_button(holder, [](const gui_settings& of) { return of.is_default != 0; });
}

object_number gui_find_cancel_button(object_number holder) {
    return find_button(holder, [](const gui_settings& of) { return of.cancel; });
}

action gui_focus_cycle() {
    if (!reg.right->is_array() || reg.right->rank() != 1) err_signal(err::rank);
    if (!reg.right->is_nested() || reg.right->item_count() != 3) err_signal(err::domain);
    const auto number_at = [](word i) {
        const held item = reg.right->items()[i];
        if (!item->is_numeric() || item->item_count() != 1) err_signal(err::domain);
        return pock_item_int(item.get(), 0, 0);
    };
    // A direction of 1 is backward and any other number forward; a reach of 0 means the siblings,
    // any other the form.
    const auto way = focus_direction(number_at(1) == 1);
    const auto reach = focus_reach(number_at(2) != 0);
    object_number at = pock_object_handle_of(reg.right->items()[0]);
    if (!at) err_signal(err::domain);
    held_list order;
    // The object itself comes first, whether or not it can take the focus. The list ends at 0, at
    // an object without a namespace or at the first one met twice.
    for (std::set<object_number> met; pock_object_space(at) && met.insert(at).second;
         at = gui_move_focus(at, way, reach))
        order.push_shared(pock_object_space(at));
    return give(order.finish());
}

} // namespace zalvor
