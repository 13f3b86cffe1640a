/*
 * Keeps track of which document in an MDIClient is active, how the documents are stacked and
 * arranged, and where the icons of minimised ones lie. The stacking order is not kept in a list
 * but read from the windows by gui_mdi_documents whenever it is needed. Activation, whether it
 * comes from the focus, a key, a property or a document that goes away, ends in change_active,
 * which raises events. Handlers may destroy objects or come back into this code, so the new active
 * document is noted before they run and objects are tested again afterwards. Depth and the
 * fills_form mark are stored with their objects for when they come back.
 */
#include "gui/forms/mdi_client_class.h"

#include "gui/classes/codes/frame_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/events/event_message.h"
#include "gui/events/methods.h"
#include "gui/events/signalling.h"
#include "gui/forms/frame_class.h"
#include "gui/forms/frame_parts.h"
#include "gui/forms/mdi_scrolling.h"
#include "gui/input/dialog_keys.h"
#include "gui/objects/document_links.h"
#include "gui/objects/object_names.h"
#include "gui/objects/object_tree.h"
#include "gui/objects/object_windows.h"
#include "gui/places/places.h"
#include "gui/properties/values/gui_desc.h"
#include "gui/windows/placement.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "platform/windows/drawing/canvas.h"
#include "platform/windows/input.h"

#include <cmath>

namespace zalvor {

namespace {

constexpr prop::code saved_depth = prop::code(kept::first_private); // of a document: how many lay before it
constexpr prop::code filled_form = prop::code(kept::first_private); // of a client

struct client_state {
    bool fills_form = false;
};

struct document_state {
    window_id focus = window_id::none; // who had it last
};

window_state state_of(object_number document) { return os_state(gui_object_hwnd(document)); }

// The search goes outwards and stops at the first document or form. A form that is met before any
// document therefore gives 0, even if a document lies further out.
object_number document_around(object_number object) { // 0: none within its form
    const object_number found = gui_find_ancestor(
        object, [](const gui_record& at) { return gui_is_mdi_child(at.number) || at.class_code == gui_class::form; });
    return gui_is_mdi_child(found) ? found : 0;
}

// The window is remembered before the activation, so that take_focus can return to it later. A
// document that is dying is left out, or it would become active again while it goes.
void follow_focus(window_id, window_id to) {
    const object_number document = document_around(gui_object_of_window(to));
    if (!document || pock_object_record(document).dying) return;
    os_data<document_state>(gui_object_hwnd(document)).focus = to;
    gui_mdi_activate(document);
}

// Does nothing while another top-level window is active, so that activating a document from code
// does not pull the user away, nor when the focus is already somewhere inside the document. If the
// remembered window no longer takes input, the document itself gets the focus.
void take_focus(window_id document) {
    if (os_active_window() != os_top_level(document) || os_contains(document, os_focus())) return;
    const window_id last = os_data<document_state>(document).focus;
    os_set_focus(os_takes_input(last) ? last : document);
}

// Either side may be 0: there is no former document at first, and no next one when the last has
// gone. Each then gets no event.
void change_active(object_number client, object_number next) {
    const object_number former = gui_mdi_active_child(client);
    // This comes before the events, so that a handler which activates the same document again
    // finds it active already and causes no second round.
    gui_mdi_note_active_child(client, next);
    const window_id window = gui_object_hwnd(next);
    os_invalidate_frame(gui_object_hwnd(former));
    os_invalidate_frame(window);
    os_raise_window(window);
    if (former) evt_signal_event({gui_event::mdi_deactivate, former, {}, next});
    if (next) evt_signal_event({gui_event::mdi_activate, next, {}, former});
    gui_run_routine(gui_parent_handle(client), &class_routines::child_changed, gui_class::mdi_client,
                    child_change::activated);
    // A maximised state moves on to the next document. The next one is maximised before the former
    // goes back to normal, and the former is tested first because the handlers above may have
    // destroyed it.
    if (next && state_of(former) == window_state::maximised) {
        gui_set_state(next, window_state::maximised);
        if (gui_is_live(former) && !pock_object_record(former).dying) gui_set_state(former, window_state::normal);
    }
    // The window was fetched before the events, and a handler may have destroyed it since.
    if (os_is_window(window)) take_focus(window);
}

// With A, B, C from back to front, forward lowers C and activates B, which leaves C, A, B.
// Backward activates the rearmost, so from there it brings C forward again and restores A, B, C.
// With fewer than two documents there is nowhere to go.
bool turn_to_next(object_number client, focus_direction way) {
    const std::vector<object_number> documents = gui_mdi_documents(client);
    if (documents.size() < 2) return false;
    if (way == focus_direction::forward) os_lower_window(gui_object_hwnd(documents.back()));
    gui_mdi_activate(way == focus_direction::forward ? documents[documents.size() - 2] : documents.front());
    return true;
}

// Arranging.

template <class Place> void arrange(object_number client, Place place_of) {
    // Index 0 is the rearmost document and the last index the foremost. Minimised ones are taken
    // out, but if there are any, a strip as high as one icon stays free at the bottom for them.
    std::vector<object_number> documents = gui_mdi_documents(client);
    const auto icons = std::erase_if(documents, [](object_number n) { return state_of(n) == window_state::minimised; });
    rect room = gui_get_rect(client);
    if (icons > 0) room.bottom -= gui_minimised_size(gui_mdi_documents(client).front()).height;
    for (int i = 0, count = int(documents.size()); i < count; ++i) {
        if (gui_is_live(documents[i])) gui_set_state(documents[i], window_state::normal);
        swin_configure_child(documents[i], gui_window_to_client_rect(documents[i], place_of(room, i, count)));
    }
}

void gui_mdi_cascade(object_number client) {
    constexpr int step = 26, free_part = 3; // of the room, for the steps
    arrange(client, [](rect room, int i, int) {
        // In a room of 800 by 600 there are 600 / 3 / 26 = 7 steps. Every document is then 618 by
        // 418, the one with index 7 starts at 182 and just reaches the far edges, and index 8
        // starts at 0 again. Below 78 pixels there are no steps, and each document fills the room.
        const int steps = std::min(room.width(), room.height()) / free_part / step, at = i % (steps + 1) * step;
        return rect::at({at, at}, {room.width() - steps * step, room.height() - steps * step});
    });
}

// The foremost comes first. Up to three lie side by side; of more, the last columns get one more.
rect tile_of(rect room, int i, int count) {
    constexpr int most_in_one_row = 3;
    const int columns = count <= most_in_one_row ? count : int(std::sqrt(count));
    // The row is first counted through all columns, with the foremost document at 0, and the loop
    // then takes off whole columns until it fits. With five documents there are two columns, of
    // two and three rows. The rearmost starts at row 4, which becomes row 2 of column 1.
    int column = 0, row = count - 1 - i;
    const auto rows = [&] { return count / columns + (column >= columns - count % columns); };
    for (; row >= rows(); ++column) row -= rows();
    // Multiplying before dividing makes the right edge of one column equal the left edge of the
    // next, so rounding leaves no gaps.
    return {room.width() * column / columns, room.height() * row / rows(), room.width() * (column + 1) / columns,
            room.height() * (row + 1) / rows()};
}

// To lay them one above another, the room is turned on its side, tiled as usual, and each tile is
// turned back. Columns become rows in this way.
void gui_mdi_tile(object_number client, bool one_above_another) {
    arrange(client, [=](rect room, int i, int count) {
        return one_above_another ? tile_of(room.transposed(), i, count).transposed() : tile_of(room, i, count);
    });
}

// Positions run from the left and then upwards from the bottom row. With icons of 160 by 30 in a
// room of 500 by 300, three fit in a row, and position 4 lies at 160, 240. At least one is counted
// in a row, or a room narrower than an icon would lead to a division by zero.
rect icon_place(object_number sub_form, int position) {
    const extent size = gui_minimised_size(sub_form), room = os_client_rect(gui_parent_window(sub_form)).size();
    const int in_a_row = std::max(1, room.width / size.width);
    return rect::at({position % in_a_row * size.width, room.height - (1 + position / in_a_row) * size.height}, size);
}

bool has_icon_posn(const gui_settings& of) { return gui_is_given(of.icon_posn_x) && gui_is_given(of.icon_posn_y); }

enum class icons { without_a_place, all };

// Asking for all also clears each IconPosn, so those icons follow later changes of the client's
// size too. Otherwise an icon with its own place stays there and uses up no position.
void arrange_icons(object_number client, icons which) {
    int position = 0;
    for (const object_number child : gui_children(client)) {
        if (state_of(child) != window_state::minimised) continue;
        gui_settings& settings = pock_object_record(child).settings;
        if (which == icons::all) settings.icon_posn_y = settings.icon_posn_x = coordinate_not_given;
        if (!has_icon_posn(settings)) os_place_window(gui_object_hwnd(child), icon_place(child, position++));
    }
}

reply mdi_client_procedure(object_number client, message& m) {
    return m.handle([&](msg::turn_page& turn) { return turn_to_next(client, turn.way); },
                    [&](msg::scrolled& asked) { gui_mdi_scroll(client, asked); },
                    [&](msg::sized&) {
                        // Default icon places are measured from the bottom edge, so they have to
                        // be worked out again for the new size.
                        arrange_icons(client, icons::without_a_place);
                        gui_mdi_update_bars(client);
                    });
}

// The routines.

void create_mdi_client(const creation& made) {
    // The static registers the observer with the first client only. One is enough for all clients,
    // since follow_focus finds the document from the window that gets the focus.
    [[maybe_unused]] static const bool observing = (os_observe_focus(follow_focus), true);
    // A new client fills its form only if neither Posn nor Size was given. One that comes back
    // from storage has no given properties and reads its stored mark instead.
    gui_native<client_state>(made.object).fills_form =
        made.given ? !made.given->given(prop::posn) && !made.given->given(prop::size)
                   : bool(gui_stored(made.object, filled_form));
    gui_create_window(made.object, {}, mdi_client_procedure);
}

// The mark is either an item or nothing, and create_mdi_client looks only at whether there is one.
void store_mdi_client(object_number client) {
    temp_entry mark{gui_native<client_state>(client).fills_form ? pock_from_int(1) : held{}};
    gui_store(client, filled_form, mark);
}

void mdi_client_child_changed(object_number client, gui_class, child_change) { gui_mdi_update_bars(client); }

bool names_active_child(prop::code code) { return code == prop::mdi_active || code == prop::mdi_active_object; }

// This asks only that the named object lies somewhere within the client. Whether it is a document
// is decided by gui_mdi_activate, which ignores anything else.
void check_mdi_client(const property_change& change) {
    const object_number named = change.given.active_child;
    if (names_active_child(change.code) && !gui_is_descendant(change.object, named)) err_signal(err::domain);
}

held get_of_mdi_client(const property_request& request) {
    if (!names_active_child(request.code)) return {};
    const object_number active = gui_mdi_active_child(request.object);
    if (request.code == prop::mdi_active_object) return evt_object_item(active, object_as::reference);
    return active ? pock_from_wstr(pock_object_space_name(active)) : pock_empty_text();
}

// Setting Posn or Size later ends the filling for good, and gui_fit_mdi_client then leaves the
// client where it is. The result is true for the active-child properties alone.
bool apply_to_mdi_client(const property_change& change) {
    if (change.code == prop::posn || change.code == prop::size)
        gui_native<client_state>(change.object).fills_form = false;
    if (names_active_child(change.code)) gui_mdi_activate(change.given.active_child);
    return names_active_child(change.code);
}

bool mdi_client_method(method_call& call) {
    constexpr word direction_item = 3;
    switch (call.number) {
    case gui_event::mdi_cascade: gui_mdi_cascade(call.object); return true;
    case gui_event::mdi_tile: gui_mdi_tile(call.object, evt_message_int(call, direction_item, 0) & 1); return true;
    case gui_event::mdi_arrange: arrange_icons(call.object, icons::all); return true;
    default: return false;
    }
}

} // namespace

const class_routines mdi_client_routines{.base = &window_routines,
                                         .create = create_mdi_client,
                                         .check = check_mdi_client,
                                         .store = store_mdi_client,
                                         .child_changed = mdi_client_child_changed,
                                         .get = get_of_mdi_client,
                                         .apply = apply_to_mdi_client,
                                         .method = mdi_client_method};

// The windows are walked rather than the object tree, because they give the stacking order.
// Minimised documents are included, hidden and dying ones are not.
std::vector<object_number> gui_mdi_documents(object_number client) {
    std::vector<object_number> found;
    for (const window_id window : os_children(gui_object_hwnd(client))) {
        const gui_record* const record = pock_object_record_or_null(win_window_object(window));
        if (record && record->class_code == gui_class::sub_form && record->settings.visible && !record->dying)
            found.push_back(record->number);
    }
    return found;
}

// A document that is active already gets only the focus, with no events and no change in the
// stacking.
void gui_mdi_activate(object_number document) {
    if (!gui_is_mdi_child(document)) return;
    const object_number client = gui_parent_handle(document);
    if (gui_mdi_active_child(client) == document)
        take_focus(gui_object_hwnd(document));
    else
        change_active(client, document);
}

void gui_mdi_pass_on(object_number document) {
    const object_number client = gui_parent_handle(document);
    if (gui_mdi_active_child(client) != document) return;
    // The document may still be in the list at this point, so it is taken out before the foremost
    // of the others is chosen. With none left, the client has no active document.
    std::vector<object_number> others = gui_mdi_documents(client);
    std::erase(others, document);
    change_active(client, others.empty() ? 0 : others.back());
}

// The search runs from the front, so the foremost window gets 0. Other children of the client are
// counted as well, which does no harm because only the comparison between depths matters.
void gui_mdi_save_depth(object_number document) {
    if (!gui_is_mdi_child(document)) return;
    const std::vector<window_id> windows = os_children(gui_parent_window(document));
    const auto before =
        std::ranges::find(windows.rbegin(), windows.rend(), gui_object_hwnd(document)) - windows.rbegin();
    temp_entry depth{pock_from_int(std::int32_t(before))};
    gui_store(document, saved_depth, depth);
}

bool gui_mdi_take_saved_depth(object_number document) {
    if (!gui_is_mdi_child(document)) return true;
    const auto depth_of = [](object_number n) {
        const held depth = gui_stored(n, saved_depth);
        return depth ? pock_item_int(depth.get(), 0, 0) : 0;
    };
    // Documents return one at a time. Say C with depth 0 lies before A with depth 2, and B with
    // depth 1 comes to lie on top: C alone is less deep than B, so it is raised again, giving A,
    // B, C. Raising from back to front keeps the order among those raised. A document without a
    // stored depth counts as 0.
    std::vector<object_number> in_front = gui_mdi_documents(gui_parent_handle(document));
    std::erase_if(in_front, [&](object_number other) { return depth_of(other) >= depth_of(document); });
    for (const object_number other : in_front) os_raise_window(gui_object_hwnd(other));
    return in_front.empty();
}

bool gui_mdi_key(object_number object, const msg::key_down& press) {
    const object_number document = document_around(object);
    if (!document) return false;
    switch (press.code) {
    case key::f4: gui_ask_close(document); return true;
    case key::f6:
    case key::tab:
        return turn_to_next(gui_parent_handle(document),
                            press.shift.shift ? focus_direction::backward : focus_direction::forward);
    default: return false;
    }
}

void gui_fit_mdi_client(object_number form) {
    const object_number client = gui_mdi_client_child(form);
    if (client && gui_native<client_state>(client).fills_form) gui_move_object(client, gui_free_bar_area(form));
}

void gui_place_icon(object_number sub_form) {
    const gui_record& record = pock_object_record(sub_form);
    const gui_place given{float(record.settings.icon_posn_x), float(record.settings.icon_posn_y)};
    // The icon itself is left out of the test, since it is minimised too and would block its own
    // place.
    const auto is_taken = [&](rect place) {
        return gui_find_child(record.parent, [&](const gui_record& other) {
            return other.number != sub_form && state_of(other.number) == window_state::minimised &&
                   !(os_window_rect(other.window) & place).empty();
        });
    };
    rect place = icon_place(sub_form, 0);
    // An IconPosn is used even if another icon lies there. Otherwise positions are tried in turn
    // from 0, and the search ends because each position is a different place and the icons are
    // finite in number.
    if (has_icon_posn(record.settings))
        place = rect::at(gui_user_to_pixels(gui_units_of(sub_form), given).corner(), place.size());
    else
        for (int position = 1; is_taken(place); ++position) place = icon_place(sub_form, position);
    os_place_window(record.window, place);
}

} // namespace zalvor
