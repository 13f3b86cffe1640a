/*
 * Supplies the routines for menu items, separators, menus and menu bars. The first three share a
 * base that treats the object as an entry of its parent: there Posn is a place in the list,
 * counted from 1, and changes are passed on to the bar if the parent is one. A menu that is no
 * entry is a pop-up, whose Posn is a pair of coordinates in its container. Hence is_entry is asked
 * before Posn is read or set. Menu bars have no base and refresh themselves.
 */
#include "gui/menus/menu_classes.h"

#include "gui/classes/codes/bar_codes.h"
#include "gui/classes/codes/object_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/events/box_waiting.h"
#include "gui/events/methods.h"
#include "gui/menus/menu_display.h"
#include "gui/menus/menu_entries.h"
#include "gui/objects/object_inherit.h"
#include "gui/places/coords.h"
#include "gui/places/places.h"
#include "gui/properties/values/gui_desc.h"
#include "gui/properties/values/value_makers.h"
#include "platform/windows/window.h"

namespace zalvor {

namespace {

// Entries.

bool is_entry(object_number object) {
    return gui_parent_is(object, gui_class::menu) || gui_parent_is(object, gui_class::menu_bar);
}

// Other menus are read when they open.
void refresh_bar(object_number entry) {
    if (gui_parent_is(entry, gui_class::menu_bar)) menu_refresh_bar(gui_parent_handle(entry));
}

// Links the entry as the last child and moves it forward if the position asks for that. With A B C
// D, setting D to 2 leaves A B C as the others; 2 is less than 4, so D goes to where others[1], B,
// is: A D B C. A negative position, or here one from 4 on, leaves it last.
void menu_set_item_position(object_number entry, float position) {
    if (!gui_is_given(position) || !is_entry(entry)) return;
    const object_number parent = gui_parent_handle(entry);
    std::vector<object_number> others = menu_entries(parent);
    std::erase(others, entry);
    gui_link_last_child(parent, entry);
    const float place = std::max(1.0F, position); // 0 is the first one, too
    // The range is tested in float, before the cast, since casting a float that doesn't fit is
    // undefined. A fraction is cut off: 2.7 means 2.
    if (position >= 0 && place < float(others.size() + 1))
        gui_insert_child_at(entry, gui_position_of(others[std::size_t(place) - 1]));
}

void entry_realised(const creation& made) {
    // An object remade from its saved record comes without `given`, and keeps the place that it
    // was linked in.
    if (made.given) menu_set_item_position(made.object, made.given->posn_y);
    refresh_bar(made.object);
}

void check_entry(const property_change& change) {
    if (change.code == prop::font_obj) err_signal(err::nonce);
}

void finish_entry(object_number entry, const gui_desc& given) {
    // Without this test a change of some other property would move the entry, too.
    if (given.given(prop::posn)) menu_set_item_position(entry, given.posn_y);
    refresh_bar(entry);
}

// Counted from the present list and not read from the settings, so the answer stays right when
// siblings come, go or move.
held get_entry(const property_request& request) {
    if (request.code != prop::posn || !is_entry(request.object)) return {};
    const std::vector<object_number> entries = menu_entries(gui_parent_handle(request.object));
    return pock_from_int(std::int32_t(std::ranges::find(entries, request.object) - entries.begin()) + 1);
}

const class_routines entry_routines{.realised = entry_realised,
                                    .check = check_entry,
                                    .finish = finish_entry,
                                    .adopted = refresh_bar,
                                    .font_changed = refresh_bar,
                                    .destroy = refresh_bar,
                                    .get = get_entry};

// MenuItem.

bool is_radio_item(object_number entry) {
    return gui_is(entry, gui_class::menu_item) && pock_object_record(entry).settings.style_code == gui_style::radio;
}

// Of a run of radio items only one is checked.
void swin_check_radio_item(object_number item) {
    // Unchecking changes no other item, so a run may have none checked.
    if (!is_radio_item(item) || !pock_object_record(item).settings.checked) return;
    const std::vector<object_number> entries = menu_entries(gui_parent_handle(item));
    const auto clear = [](auto from, auto end) {
        for (; from != end && is_radio_item(*from); ++from) pock_object_record(*from).settings.checked = false;
    };
    // Goes from the item in both directions until an entry is no radio item. The reverse iterator
    // starts at the entry before `own`, so the item itself stays checked. With radio items A B, a
    // separator and C D, checking B clears A and leaves C and D alone.
    const auto own = std::ranges::find(entries, item);
    clear(own + 1, entries.end());
    clear(std::reverse_iterator(own), entries.rend());
}

bool apply_item(const property_change& change) {
    // Relies on the record holding the new value already.
    if (change.code == prop::checked) swin_check_radio_item(change.object);
    return false;
}

// Menu.

bool has_posn(const gui_settings& of) { return gui_is_given(of.posn_x) && gui_is_given(of.posn_y); }

gui_units units_of_pop_up(object_number object, gui_coord_mode coord) {
    return gui_units_in(gui_container_ancestor(object), coord);
}

rect pop_up_pixels(object_number object, gui_coord_mode coord) {
    const gui_settings& settings = pock_object_record(object).settings;
    return gui_user_to_pixels(units_of_pop_up(object, coord), {settings.posn_x, settings.posn_y});
}

// Empty for an entry and for a pop-up without a full Posn; swin_popup_menu is then called without
// a place.
std::optional<point> gui_menu_screen_posn(object_number object) {
    const window_id container = gui_object_hwnd(gui_container_ancestor(object));
    if (gui_menubar_of(object)) return os_to_screen(container, {});
    if (is_entry(object) || !has_posn(pock_object_record(object).settings)) return {};
    return os_to_screen(container, pop_up_pixels(object, gui_get_coord(object)).corner());
}

// Keeps the pop-up where it is on the screen: Posn is read as pixels in the former mode and
// written back in the one that the object has now.
void gui_menu_set_coord(object_number object, gui_coord_mode from) {
    gui_settings& settings = pock_object_record(object).settings;
    if (is_entry(object) || !has_posn(settings) || !os_can_make_windows()) return;
    const gui_place place = gui_pixels_to_user(units_of_pop_up(object, gui_get_coord(object)),
                                               pop_up_pixels(object, from), gui_stored_place(settings));
    std::tie(settings.posn_x, settings.posn_y) = std::pair(place.x, place.y);
}

bool apply_menu(const property_change& change) {
    // A Posn given along with Coord is meant in the new mode already, and converting it would
    // shift it.
    if (change.code == prop::coord && !change.given.given(prop::posn))
        gui_change_coord(change.object, change.before.coord);
    return false;
}

held get_menu(const property_request& request) {
    if (request.code == prop::handle) return pock_from_int(request.object);
    // For an entry the answer stays empty here, and get_entry has the one that counts.
    if (request.code != prop::posn || is_entry(request.object)) return {};
    const gui_settings& settings = pock_object_record(request.object).settings;
    return has_posn(settings) ? gui_double_pair(settings.posn_y, settings.posn_x) : gui_two_empty_vectors();
}

bool pop_up(object_number object) {
    return gui_user_is_there() && swin_popup_menu(object, gui_menu_screen_posn(object));
}

bool method_of_menu(method_call& call) {
    if (call.number == gui_event::select) pop_up(call.object);
    // The method counts as handled even if no menu came up.
    return call.number == gui_event::select;
}

bool run_menu(const object_number& object) {
    gui_run_awaited(object, [=] {
        // Waits only if the menu came up, as there would be nothing to wait for otherwise.
        if (pop_up(object)) menu_wait_for_pop_up();
    });
    return true;
}

// MenuBar.

void menu_create_bar(const creation& made) {
    menu_prefer_bar(made.object);
    menu_refresh_bar(made.object);
}

bool apply_bar(const property_change& change) {
    // Showing a bar makes it the preferred one, as creating it does; hiding it changes no
    // preference here.
    if (change.code == prop::visible && change.given.visible) menu_prefer_bar(change.object);
    return false;
}

} // namespace

// An item that is created checked clears its run, as a later change does through apply_item.
const class_routines menu_item_routines{.base = &entry_routines,
                                        .realised = [](const creation& made) { swin_check_radio_item(made.object); },
                                        .apply = apply_item};

const class_routines separator_routines{.base = &entry_routines};

const class_routines menu_routines{.base = &entry_routines,
                                   .coord_changed = gui_menu_set_coord,
                                   .get = get_menu,
                                   .apply = apply_menu,
                                   .method = method_of_menu,
                                   .run_modal = run_menu};

const class_routines menu_bar_routines{
    .realised = menu_create_bar,
    .finish = [](object_number bar, const gui_desc&) { menu_refresh_bar(bar); },
    .destroy = menu_refresh_bar,
    .get = [](const property_request& r) { return r.code == prop::handle ? pock_from_int(r.object) : held{}; },
    .apply = apply_bar};

} // namespace zalvor
