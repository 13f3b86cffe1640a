// List and Combo.
#include "gui/classes/codes/field_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/common/window_class.h"
#include "gui/controls/basic_controls.h"
#include "gui/controls/list_items.h"
#include "gui/events/methods.h"
#include "gui/events/signalling.h"
#include "gui/fields/control_texts.h"
#include "gui/input/focus_events.h"
#include "gui/input/key_events.h"
#include "gui/objects/object_tree.h"
#include "gui/properties/values/gui_desc.h"
#include "gui/properties/values/text_values.h"
#include "gui/properties/values/value_makers.h"
#include "gui/properties/values/value_readers.h"
#include "platform/windows/input.h"

namespace zalvor {

namespace {

// The control shows a bar only when it needs one, even if the setting asks for a bar outright.
bar_policy bar_of(const gui_settings& of) {
    return of.vscroll == scrolling::none ? bar_policy::never : bar_policy::when_needed;
}

// List.

void set_list_options(object_number object) {
    const gui_settings& of = settings_of(object);
    // A list of several columns scrolls sideways, so there the vertical scroll setting governs the
    // horizontal bar and the vertical one is switched off. A negative column width is taken as 0.
    const bar_policy bar = bar_of(of);
    os_control<list_box_control>(gui_object_hwnd(object))
        ->set_options({.several = of.style_code == gui_style::multi,
                       .columns = of.multi_column,
                       .column_width = std::max(0, of.column_width),
                       .horizontal_bar = of.multi_column ? bar : bar_policy::never,
                       .vertical_bar = of.multi_column ? bar_policy::never : bar});
}

// The menu that a program opens is for the item under the mouse.
void choose_for_menu(object_number object, point at) {
    const auto has_menu = [](const gui_record& around) { return evt_is_bound(around.number, gui_event::context_menu); };
    auto& list = *os_control<list_box_control>(gui_object_hwnd(object));
    const int item = list.item_at(at);
    // Nothing happens beside the items, or when no context menu is bound around the list. An item
    // that is already selected is left alone too, so that a right click on one of several selected
    // items doesn't lose the others.
    if (item < 0 || std::ranges::count(list.selected(), item) || !gui_find_ancestor(object, has_menu)) return;
    list.select({item});
    // The choice was made by code here, so Select is signalled explicitly, as list_procedure does
    // for a changed selection.
    evt_select(object);
}

reply list_procedure(object_number object, message& m) {
    return m.handle([&](msg::selection_changed&) { evt_select(object); },
                    [&](msg::mouse_up& release) {
                        // The item is chosen before the release is passed on, because on Windows
                        // the default handling of a right button release is what asks for the
                        // context menu.
                        if (release.which == button::right) choose_for_menu(object, release.at);
                        return m.pass();
                    });
}

// The items go in before the selection, since text_set_selitems goes through the rows that the
// control has. The options come after the items, whose height matters for the columns.
void create_list(const creation& made) {
    gui_create_window(made.object, {.kind = window_kind::list}, list_procedure);
    text_set_list_items(made.object);
    set_list_options(made.object);
    text_set_selitems(made.object);
}

// New items or another font can change that height while the column settings stay the same, so the
// options are sent again for these as well.
void finish_list(object_number object, const gui_desc& given) { // MultiColumn: the cells follow the height of the items
    if (given.given(prop::column_width) || given.given(prop::items) || given.given(prop::font_obj))
        set_list_options(object);
}

// Combo.

constexpr int usual_rows = 10;

// The pointer is not tested, so the combo's window has to exist by now.
combo_control& combo_of(object_number object) { return *os_control<combo_control>(gui_object_hwnd(object)); }

// Any style that is neither simple nor drop_edit ends as a drop_list.
window_kind kind_of(gui_style style) {
    if (style == gui_style::simple) return window_kind::edit_with_list;
    return style == gui_style::drop_edit ? window_kind::drop_edit : window_kind::drop_list;
}

void put_text(object_number object) { text_set_text_value(object, gui_stored_text(object, prop::text)); }

void select_text(object_number object) {
    // A combo without an edit field has no text to select, and the request is then dropped
    // silently.
    if (edit_control* const field = combo_of(object).field()) text_set_seltext(object, *field);
}

reply combo_procedure(object_number object, message& m) {
    return m.handle([&](msg::selection_changed&) { evt_select(object); },
                    [&](msg::text_changed&) { swin_note_change(object); },
                    [&](msg::dropping_down&) {
                        // The event carries whether the list was empty when it began to open.
                        // open_filled reads this later, when a callback may have changed the
                        // count.
                        evt_run_bound_event({gui_event::drop_down, object, {combo_of(object).count() == 0}});
                    },
                    [&](msg::key_down& press) {
                        // Enter on a closed combo is answered here and never reaches the control.
                        // With the list open it is passed on, so the control can deal with it.
                        return press.code == key::enter && !combo_of(object).dropped() ? true : m.pass();
                    });
}

// An empty list opens once the callback of its DropDown has filled it, if he is still there.
bool open_filled(method_call& call) {
    // An event that was enqueued by the program doesn't come from combo_procedure, so its first
    // argument can't be relied on to be the flag read below.
    if (call.number != gui_event::drop_down || call.made_by_nq) return false;
    const bool was_empty = call.raised(0);
    combo_control& combo = combo_of(call.object);
    // If the list had items from the start, it needs no second opening; if it is still empty,
    // there is nothing to show. For its own DropDown the result is true in these cases too.
    if (was_empty && combo.count() > 0 && os_focus() == gui_object_hwnd(call.object)) combo.open_filled();
    return true;
}

void create_combo(const creation& made) {
    const object_number object = made.object;
    gui_settings& of = settings_of(object);
    gui_create_window(object, {.kind = kind_of(of.style_code)}, combo_procedure);
    // A negative number means that none was given: a simple combo then gets 0 and the others 10.
    // The number is written back into the settings, so they hold what the control uses.
    if (of.rows < 0) of.rows = of.style_code == gui_style::simple ? 0 : usual_rows;
    combo_of(object).set_rows(of.rows);
    combo_of(object).set_list_bars(of.hscroll == scrolling::with_bar ? bar_policy::when_needed : bar_policy::never,
                                   bar_of(of));
    if (edit_control* const field = combo_of(object).field(); field && of.has_clear_button)
        field->set_options({.clear_button = true});
    // From here the order matters: the items, then the selected item, which needs them, then the
    // text, and last the selection within that text.
    text_set_list_items(object);
    if (gui_stored(object, prop::sel_items)) text_set_selitems(object);
    const bool chosen = !combo_of(object).selected().empty();
    // Back from a file, the field has the text that it had, whatever is selected in the list.
    const bool was_typed_over = !made.given && combo_of(object).field();
    // For a combo the program creates, a selected item wins over the stored text. Take the item
    // Paris selected and the text Par stored: a new combo shows Paris, but one that comes back
    // from a file and has a field shows Par.
    if (gui_stored(object, prop::text) && (!chosen || was_typed_over)) put_text(object);
    if (gui_stored(object, prop::sel_text)) select_text(object);
    // Only a selection that the program gave is kept as its wish; one that was merely stored is
    // just shown.
    if (made.given && made.given->given(prop::sel_text)) swin_keep_selection(object);
}

void check_combo(const property_change& change) {
    // The rows of a simple combo can't be changed afterwards. The style tested is the one from
    // before the change.
    gui_require(change.code != prop::rows || change.before.style_code != gui_style::simple, err::nonce);
    text_check_field(change);
}

void store_combo(object_number object) {
    text_keep(object, prop::text);
    text_keep(object, prop::sel_text);
}

held get_of_combo(const property_request& request) {
    if (request.code == prop::text) return text_get_text_value(request.object);
    if (request.code != prop::sel_text) return {};
    const edit_control* const field = combo_of(request.object).field();
    // Without an edit field the answer is the pair 1 1, so the program still gets two numbers.
    return field ? text_get_seltext(*field) : gui_int_pair(1, 1);
}

// True means that the new value has reached the control. Any other code gets false.
bool apply_to_combo(const property_change& change) {
    switch (change.code) {
    case prop::text: put_text(change.object); return true;
    case prop::sel_text:
        select_text(change.object);
        swin_keep_selection(change.object);
        return true;
    case prop::rows: combo_of(change.object).set_rows(change.given.rows); return true;
    default: return false;
    }
}

} // namespace

const class_routines list_routines{.base = &item_routines, .create = create_list, .finish = finish_list};

// The same routine stands under `method` and `refused`, so a list that was empty can be opened on
// either way.
const class_routines combo_routines{.base = &item_routines,
                                    .create = create_combo,
                                    .check = check_combo,
                                    .store = store_combo,
                                    .get = get_of_combo,
                                    .apply = apply_to_combo,
                                    .method = open_filled,
                                    .refused = open_filled};

} // namespace zalvor
