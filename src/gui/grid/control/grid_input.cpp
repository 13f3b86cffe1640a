// The input object of a Grid's current cell. A child of the Grid is laid over the cell; any other stays where it is,
// and a field of the Grid's own repeats its text in the cell. While an object serves, a procedure of ours lies on it.
#include "codes/err.h"
#include "core/doors/callin.h"
#include "gui/classes/class_rows.h"
#include "gui/classes/class_tables.h"
#include "gui/classes/codes/grid_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/events/signalling.h"
#include "gui/fields/control_texts.h"
#include "gui/fields/field_values.h"
#include "gui/fonts/object_fonts.h"
#include "gui/grid/control/grid_control.h"
#include "gui/input/dialog_keys.h"
#include "gui/input/focus_events.h"
#include "gui/making/object_get.h"
#include "gui/making/object_set.h"
#include "gui/objects/grid_links.h"
#include "gui/objects/object_tree.h"
#include "gui/pickers/picker_classes.h"
#include "gui/properties/values/text_values.h"
#include "gui/properties/values/value_readers.h"
#include "gui/windows/object_look.h"
#include "memory/values/items.h"
#include "memory/values/nested_vector.h"
#include "memory/values/pockutil.h"
#include "memory/values/unshare.h"
#include "parts/dialogs/guided_keys.h"
#include "parts/pickers/colour_button.h"
#include "platform/windows/input.h"
#include "platform/windows/pump.h"
#include "platform/windows/window.h"
#include "runtime/text/utf.h"
#include "spaces/sysvars/quadvar.h"

namespace zalvor {

namespace {

using c = gui_class;

// Kept in the window's own data: engage stores the layer of the procedure it lays on the window,
// and grid_release_input takes it out again to drop exactly that one.
struct input_layer { // of an input's window
    layer_id layer = layer_id::none;
};

struct text_edited {}; // posted to an input's window: now it can be read

// A Button of another style than push stands for a yes or no, so its state is the cell's value. A
// push Button has a caption instead and yields no value when it is read.
bool has_state(const grid_state& g) {
    return gui_is(g.input, c::button) && grid_input_settings(g).style_code != gui_style::push;
}

// The property that holds the cell's value, for the inputs that are not given a text.
std::optional<prop::code> value_property(const grid_state& g) {
    const gui_class of = pock_object_record(g.input).class_code;
    // This comes before the classes below, since a Button's class alone doesn't tell whether it
    // holds a state. For a push Button the function falls through to nothing.
    if (has_state(g)) return prop::state;
    if (of == c::track_bar) return gui_find_exact_property(u"Thumb", of);
    if (of == c::color_button) return gui_find_exact_property(u"CurrentColor", of);
    if (of == c::date_time_picker) return gui_find_exact_property(u"DateTime", of);
    return {};
}

// Nothing to do for an input of the Grid's own: that one lies in the cell and shows its text
// itself. Any other has its state, its cell text or its window's text repeated here.
void grid_copy_to_shared_edit(const grid_state& g) {
    if (g.input == 0 || grid_owns_input(g)) return;
    if (has_state(g)) return os_set_text(g.shared_edit, grid_input_settings(g).state ? U"1" : U"0");
    if (gui_is(g.input, c::net_control)) // its window has no text of ours
        return os_set_text(g.shared_edit,
                           grid_cell_text(g, g.current, grid_cell_style(g, g.current), text_form::shown).text);
    os_set_text(g.shared_edit, os_text(grid_input_window(g)));
}

std::optional<num_record> number_in(std::u32string text) { // nothing: it is none
    // Spaces at both ends go, those inside stay. For a text of spaces alone the first erase
    // empties it, and the second then starts at npos + 1, which is 0, and does no harm.
    text.erase(0, text.find_first_not_of(U' ')).erase(text.find_last_not_of(U' ') + 1);
    // Only a leading minus is turned into the high one: " -5 " is scanned as "¯5", while the minus
    // in "1E-5" stays as it was typed.
    if (text.starts_with(U'-')) text[0] = U'¯'; // as cells show it
    // The scan must use up the whole text. "12 kg" may start with a number, but what is left over
    // makes it none.
    const num_record number = io_scan_number(num_syntax_apl, text, num_mode(quad_fr()));
    return !text.empty() && number.error == 0 && number.consumed == text.size() ? std::optional(number) : std::nullopt;
}

// That which is the text, or else is the same number, as 001 is in a cell, or else begins with it.
void choose_item(combo_control& combo, std::u32string_view text) {
    const std::optional<num_record> number = number_in(std::u32string(text));
    // Compares the values and not the way they are written, which is why 001 and 1 are the same.
    const auto is_same = [](const num_record& a, const num_record& b) {
        return a.re == b.re && a.im == b.im && a.decimal == b.decimal;
    };
    std::vector<int> same, beginning;
    // It runs from the last item to the first, and each hit overwrites the one before it. So of
    // several equal numbers or several beginnings the topmost item remains. An empty text skips
    // the loop and selects nothing, though every item begins with it.
    for (int i = combo.count() - 1; i >= 0 && !text.empty(); --i) {
        const std::u32string item = combo.item(i);
        if (item == text) return combo.select({i});
        if (const auto its = number ? number_in(item) : std::nullopt; its && is_same(*its, *number)) same = {i};
        if (item.starts_with(text)) beginning = {i};
    }
    combo.select(same.empty() ? beginning : same);
}

// InputProperties may name the property that holds the cell's value, or one for each of its items.
struct named_properties {
    std::vector<std::u32string> names;
    // Set when the names came as a nested value. Then the cell's value is shared out, one item to
    // each name; otherwise the whole value goes to the name.
    bool are_several = false;
};

// The stored list is indexed by the type of the current cell. Without an entry for it, a control
// of .NET falls back on the property noted in its own record, and other inputs get no names, so
// that the callers go on to other ways of loading and reading.
named_properties input_properties(const grid_state& g) {
    const held lists = g.stored(prop::input_properties);
    const word type = grid_cell_type(g, g.current);
    // The type must lie within the list: type 2 needs at least three items. A shorter list counts
    // as not given, rather than being read beyond its end.
    const bool is_given = lists && !gui_is_empty(lists) && type < lists->item_count();
    const held named = is_given ? lists->items()[type] : held{};
    if (named && !gui_is_empty(named)) return {text_rows(named), named->is_nested()};
    if (gui_is(g.input, c::net_control)) return {text_rows(gui_stored(g.input, value_property_name))};
    return {};
}

// The properties of a control of .NET are names in its namespace.
held net_use_property(const grid_state& g, std::string_view how, const std::u32string& name, const slot& value) {
    // The three items are what the functions passed as "how" take apart as o, n and v: the
    // control's space, the property's name and a value.
    const temp_entry request{pock_strand([&] { return pock_share(gui_object_space(g.input)); },
                                         [&] { return pock_from_u32str(name); },
                                         [&] { return pock_share(value.value); })};
    temp_entry result;
    const call_options options{.kind = caller_kind::gui_callback, .result_expected = false, .quiet = true};
    // An error in the function comes back as a code and is signalled again here, so that callers
    // can catch it with err_guard like that of any other property.
    if (const std::uint32_t error = exec_call_text_function(how, options, nullptr, &request, &result))
        err_signal(error);
    return result.give();
}

// Looks the name up among the properties of the input's class. A name that the class doesn't have
// is signalled as a value error, not passed over.
prop::code input_property(const grid_state& g, std::u32string_view name) {
    const auto code = gui_find_exact_property(utf16_from_utf32(name), pock_object_record(g.input).class_code);
    if (!code) err_signal(err::value);
    return *code;
}

void set_property(const grid_state& g, const std::u32string& name, slot& value) {
    // The function runs the text of an assignment inside the control's space: for the name Value
    // it executes Value←⍺, where ⍺ is the value. The result is freed at once by the temp_entry.
    if (gui_is(g.input, c::net_control))
        temp_entry{net_use_property(g, "{o n v←⍵ ⋄ v o.{⍎⍵,'←⍺'}n}", name, value)};
    else
        gui_set_one_property(g.input, input_property(g, name), value);
}

held get_property(const grid_state& g, const std::u32string& name) {
    // Here the name itself is executed in the control's space. The zero merely fills the third
    // place of the request, since the function doesn't use v.
    if (gui_is(g.input, c::net_control))
        return net_use_property(g, "{o n v←⍵ ⋄ o⍎n}", name, temp_entry{pock_bool_zero()});
    return gui_get_property(g.input, input_property(g, name));
}

// Puts the current cell's value into the named properties. It changes nothing if the cell has no
// value or if the count of its items differs from that of the names: three items for two names are
// not shared out.
void grid_set_input_property(const grid_state& g, const named_properties& named) {
    const temp_entry value{grid_cell_value(g, g.current)};
    if (value.empty() || (named.are_several && gui_count_of(value.value) != named.names.size())) return;
    for (word i = 0; i < named.names.size(); ++i) {
        temp_entry item{named.are_several ? pock_item_at(value, i) : pock_share(value.value)};
        // Each property is guarded by itself, so that one which refuses its item doesn't keep the
        // following ones from being set.
        err_guard([&] { set_property(g, named.names[i], item); });
    }
}

// The counterpart of grid_set_input_property. There must be at least one name, which the callers
// check first. Errors are not caught here: they reach whoever reads the input.
held grid_get_input_property(const grid_state& g, const named_properties& named) {
    const auto item = [&](word i) { return get_property(g, named.names[i]); };
    if (!named.are_several) return item(0);
    temp_entry items{pock_vector_of(named.names.size(), item)};
    pock_simplify(items);
    return items.give();
}

// A control of .NET doesn't tell when the user changes its value, and may show the cell's value in another form. So its
// value is read as soon as it is loaded: one that differs from that later is the user's.
void keep_loaded_value(const grid_state& g, const named_properties& named) {
    temp_entry loaded;
    err_guard([&] { loaded.set(grid_get_input_property(g, named)); });
    gui_store(g.input, value_as_loaded, loaded);
}
// Asks APL's match whether the value is still as loaded. If nothing was kept or the comparison
// fails, the answer is no, and grid_read_input then takes the value for one of the user's.
bool has_loaded_value(const grid_state& g, const slot& value) {
    const temp_entry loaded{pock_share(gui_stored(g.input, value_as_loaded))};
    temp_entry same;
    return loaded && exec_call_text_function("≡", {.quiet = true}, &loaded, &value, &same) == 0 && pock_int(same) == 1;
}

// The ways of showing a value are tried from the most particular to the most general: named
// properties, the class's value property, the Spinner's number, and at last a text.
// grid_read_input goes through them in the same order, so a change to one needs a look at the
// other.
void grid_value_to_input(grid_state& g, text_form form) {
    if (const named_properties named = input_properties(g); !named.names.empty()) {
        grid_set_input_property(g, named);
        if (gui_is(g.input, c::net_control)) keep_loaded_value(g, named);
        return;
    }
    if (const std::optional<prop::code> code = value_property(g)) {
        // For an input with a state the Grid decides whether the cell's value counts as checked;
        // the other classes get the value as it is.
        temp_entry value{has_state(g) ? pock_bool(grid_cell_is_checked(g, g.current)) : grid_cell_value(g, g.current)};
        temp_entry none{pock_empty_numeric()};
        const auto shows = [&](slot& one) { // a cell may hold anything
            // Guarded, because the property may refuse what the cell holds. An absent value counts
            // as refused too, and both lead to the empty numeric below.
            return one && err_guard([&] { gui_set_one_property(g.input, *code, one); }) == 0;
        };
        if (!shows(value)) shows(none); // else it would show what lies in the cell before
        return;
    }
    if (gui_is(g.input, c::spinner)) return spin_set_from_value(g.input, temp_entry{grid_cell_value(g, g.current)});
    const std::u32string text = grid_cell_text(g, g.current, grid_cell_style(g, g.current), form).text;
    // A combo without a field can't take a text of its own, so one of its items is chosen. A combo
    // with a field goes on to the last branch, as an edit does.
    if (combo_control* const combo = os_control<combo_control>(grid_input_window(g)); combo && !combo->field())
        choose_item(*combo, text);
    else if (gui_is(g.input, c::button))
        os_set_text(grid_input_window(g), text);
    else
        text_set_text_value(g.input, text);
}

// Shows the current cell's value in the input and makes that the unchanged state. The form says
// whether the text is the one the cell shows or the one to be edited.
void grid_load_input(grid_state& g, text_form form) {
    // While the flag is set, grid_set_changed and note_choice ignore the notices that our own
    // setting causes. The destructor clears it on each way out, also when an error is thrown or
    // the input is lost halfway.
    const struct meanwhile {
        bool& flag;
        ~meanwhile() { flag = false; }
    } guard{g.loading_input = true};
    grid_value_to_input(g, form);
    // Setting a value can run other code, and if the input's window is destroyed by it,
    // input_procedure releases the input. Then there is nothing left to finish.
    if (g.input == 0) return;
    swin_forget_change(g.input);
    os_invalidate(grid_input_window(g));
    grid_copy_to_shared_edit(g);
    // A control of .NET counts as changed from the start, so that grid_current_value does read it;
    // the comparison with the loaded value then decides whether there was a change.
    g.input_changed = gui_is(g.input, c::net_control); // nobody tells
    // Remembered for grid_begin_edit, which has to load the text again only as long as the
    // formatted one is shown.
    g.input_is_formatted = form == text_form::shown;
}

void select_all_text(const grid_state& g) {
    if (edit_control* const field = grid_input_field(g))
        field->select({0, int(os_text(grid_input_window(g)).size())});
    else
        keys_select_text(grid_input_window(g));
}

// Notes a change by the user; those that arise while a text is being loaded or put don't count. It
// also marks the text as no longer formatted, or grid_begin_edit would load the cell's old value
// over what was typed.
void grid_set_changed(grid_state& g) {
    if (g.loading_input || text_is_being_put()) return;
    g.input_changed = true;
    g.input_is_formatted = false;
    // Posted, not done at once: the copy in the cell is made when the input's window gets to this
    // message, after the one that is being handled now.
    if (!grid_owns_input(g)) os_post(grid_input_window(g), text_edited{});
}

// Mouse messages carry positions within the window they went to. Going by way of the screen turns
// the position into one of the Grid's window, and the other fields stay as they are.
template <class Input> Input seen_from_grid(const grid_state& g, const message& m, Input input) {
    input.at = os_from_screen(g.window(), os_to_screen(m.to, input.at));
    return input;
}

// The closure keeps the Grid's number and looks up its state for each message, instead of holding
// a reference. If no Grid has that number any more, the message just passes on to the procedure
// beneath.
procedure for_grid(const grid_state& g, reply (*run)(grid_state&, message&)) {
    return [=, grid = g.object](message& m) { return gui_is(grid, c::grid) ? run(*grid_state_of(grid), m) : m.pass(); };
}

// A press that has left a Button goes on to select, and clicks nothing.
bool grid_capture_handover(const grid_state& g) {
    // Both are needed: a drag under way, and the mouse captured by the Grid's window, which shows
    // that the press has gone over from the Button.
    if (g.drag.of == grid_drag::none || os_capture() != g.window()) return false;
    // A release at -1, -1 lies outside the Button, so it lets go of its press without taking it
    // for a click.
    constexpr point outside{-1, -1};
    os_send(grid_input_window(g), msg::released<msg::mouse_up>{{.at = outside, .which = button::left}});
    return true;
}

combo_control* combo_of(const grid_state& g) { return os_control<combo_control>(grid_input_window(g)); }

// Of a combo with a field only the arrow at its end, which is square.
bool opens_list(const grid_state& g, point at) {
    combo_control* const combo = combo_of(g);
    const extent size = os_client_rect(grid_input_window(g)).size();
    // With a field, the arrow takes as much width as the input is high: in a combo of 120 by 20 it
    // begins at x = 100.
    return combo && (!combo->field() || at.x >= size.width - size.height);
}

// A drag that begins on a Button or on the fields of a date selects cells. The others have drags of their own.
template <class Input> bool may_select(const grid_state& g, const Input& input) {
    if (!gui_is(g.input, c::date_time_picker)) return gui_is(g.input, c::button);
    return !std::is_same_v<Input, msg::mouse_down> || os_client_rect(grid_input_window(g)).contains(input.at);
}

// A text that isn't being edited has no menu of its own: the cell has the Grid's.
template <class Input> reply offer_menu(const grid_state& g, window_id text, const Input& input) {
    if constexpr (std::is_same_v<Input, msg::mouse_up>)
        if (input.which == button::right)
            os_send(g.window(), msg::context_menu{g.window(), os_to_screen(text, input.at), false});
    return true;
}

// The mouse works on the cells, not on a text, until the cell is being edited. A list opens as the button rises, since
// the press may yet become a selection.
template <class Input>
reply grid_relay_button(grid_state& g, message& m, Input input, void (*to_grid)(grid_state&, const Input&)) {
    const bool is_label = gui_is(g.input, c::label), is_combo = combo_of(g);
    const bool is_text = is_label || is_combo || gui_is(g.input, c::edit) || gui_is(g.input, c::spinner);
    // The arrow of a combo doesn't count as editing even when the mode does, so a press on it
    // still goes to the Grid and can become a selection.
    const bool is_editing = grid_input_mode(g) != gui_input_mode::scroll && !is_label && !opens_list(g, input.at);
    const bool is_pressed = std::is_same_v<Input, msg::mouse_down>;
    // A move to another cell is already waiting or being handled, so this input is about to lose
    // its cell and the press must not work on it.
    const bool is_leaving = is_pressed && grid_next_current(g) != g.current;
    // An input that lies elsewhere keeps its own mouse. So does a text being edited, unless its
    // cell is being left or a drag is running, which must get its moves and its release.
    if (!grid_owns_input(g) || (is_text && is_editing && !is_leaving && g.drag.of == grid_drag::none)) return m.pass();
    // Read before the Grid handles the message, which may alter the drag and the capture. If the
    // Grid has captured the mouse, the press has become a selection and the list stays shut.
    const bool is_on_list = g.drag.opens_list && os_capture() != g.window();
    to_grid(g, seen_from_grid(g, m, input));
    if (is_leaving) return true; // the input is clicked once the cursor has come back
    if (is_pressed) g.drag.opens_list = g.drag.of == grid_drag::cells && opens_list(g, input.at);
    if constexpr (std::is_same_v<Input, msg::mouse_up>)
        if (combo_control* const combo = combo_of(g); combo && is_on_list) combo->drop(!combo->dropped());
    if (is_text) return offer_menu(g, m.to, input);
    // Other inputs, such as a track bar, drag by themselves. The Grid has just taken note of the
    // press, so its drag and press are cleared again before the message passes on, or both would
    // follow the mouse.
    if (!may_select(g, input)) grid_end_drag(g), g.press = {};
    return grid_capture_handover(g) ? true : m.pass();
}

// The focus goes, or another object has an event. False: the value is bad, which is the Grid's to report.
bool leave_input(grid_state& g, object_number next) {
    if (next != g.object) return grid_commit_input(g, {-1, -1}, next);
    return !g.input_changed || !gui_is(g.input, c::edit) || gui_validate_field(g.input);
}

// Chosen, not typed: what is typed the field notes itself.
void note_choice(grid_state& g) {
    if (!g.loading_input) swin_note_change(g.input);
    grid_set_changed(g);
}

// Lies above the input's own procedure. First it takes note of what a message means for the Grid,
// without ending it; then the handlers below may take it over. The answer to validate is turned
// round: true, the message is dealt with, stands for a value that was refused.
reply input_procedure(grid_state& g, message& m) {
    const bool is_pressed = gui_is(g.input, c::button) && (m.is<msg::clicked>() || m.is<msg::invoked>());
    if (is_pressed || m.is<msg::selection_changed>() || m.is<msg::scrolled>()) note_choice(g);
    if (m.is<msg::text_changed>()) grid_set_changed(g);
    if (m.is<msg::focus_gained>() || m.is<msg::focus_lost>()) os_invalidate(g.window());
    // The input must be let go while its window still exists, since releasing it also takes our
    // procedure and the link off that window.
    if (m.is<msg::destroying>()) grid_release_input(g);
    return m.handle([&](msg::mouse_down& down) { return grid_relay_button(g, m, down, grid_mouse_down); },
                    [&](msg::mouse_up& up) { return grid_relay_button(g, m, up, grid_mouse_up); },
                    [&](msg::mouse_move& move) { return grid_relay_button(g, m, move, grid_mouse_move); },
                    [&](msg::mouse_wheel& wheel) -> reply {
                        if (!grid_owns_input(g)) return m.pass();
                        grid_mouse_wheel(g, wheel);
                        return true;
                    },
                    [&](msg::entered_in_list&) { return !swin_default_button(g.object); }, // it goes to the next cell
                    [&](msg::value_chosen&) { note_choice(g); }, [&](text_edited&) { grid_copy_to_shared_edit(g); },
                    [&](msg::validate& asked) { return !leave_input(g, asked.next); });
}

// One that lies elsewhere may serve several Grids: it stays with the one that has the focus.
bool serves_another(object_number input) {
    const object_number grid = grid_served_by(gui_object_hwnd(input));
    return grid && grid_has_focus(*grid_state_of(grid));
}

// Ties the input to this Grid, which must have released its former one. The link leads from the
// window to the Grid, g.input the other way, and both must be set and cleared together.
void engage(grid_state& g, object_number input) {
    const window_id window = gui_object_hwnd(input);
    // The Grid that had the input until now releases it first. Its layer has to be dropped before
    // ours is stored in the same place, or its number would be lost and that procedure would stay
    // on.
    if (const object_number other = grid_served_by(window)) grid_release_input(*grid_state_of(other));
    grid_link_input(window, g.object);
    os_data<input_layer>(window).layer = os_push_procedure(window, for_grid(g, input_procedure));
    g.input = input;
}

reply shared_edit_procedure(grid_state& g, message& m) { // it only shows a text: the mouse is the Grid's
    return m.handle([&](msg::focus_gained&) { grid_focus_current_input(g); },
                    [&](msg::mouse_down& down) { grid_mouse_down(g, seen_from_grid(g, m, down)); },
                    [&](msg::mouse_up& up) { grid_mouse_up(g, seen_from_grid(g, m, up)); },
                    [&](msg::mouse_move& move) { grid_mouse_move(g, seen_from_grid(g, m, move)); });
}

// Creates the field when it is first needed, or again if its window is gone. Font and
// justification are set on each call, since cells of other types may have others.
void grid_shared_edit(grid_state& g) {
    if (!os_is_window(g.shared_edit))
        g.shared_edit =
            os_create_window({.kind = window_kind::line_edit, .parent = g.window(), .style = {.edge = border::none}},
                             for_grid(g, shared_edit_procedure));
    os_set_font(g.shared_edit, grid_cell_font(g, grid_cell_type(g, g.current)));
    os_control<edit_control>(g.shared_edit)->set_options({.across = gui_alignment_of(grid_input_settings(g).justify)});
}

held number_or_text(const std::u32string& text) {
    const std::optional<num_record> number = number_in(text);
    return number ? pock_from_number_desc(*number) : pock_from_u32str(text);
}

// Tells both what the text is worth and how good it is. The value is set in each case, also for a
// bad text, since grid_commit_input passes it along with the cell error.
input_value read_text(const grid_state& g, slot& value) {
    const gui_settings& of = grid_input_settings(g);
    const std::u32string text = os_text(grid_input_window(g));
    if (text.empty()) {
        // The kind of empty follows the field's type: a numeric field gives an empty numeric,
        // others an empty text. Whether empty is allowed at all is for the input's settings to
        // say.
        value.set(field_format{of.field_type}.holds_number() ? pock_empty_numeric() : pock_empty_text());
        return of.valid_if_empty ? input_value::empty : input_value::wrongly_empty;
    }
    // Without a field type a single line becomes a number if all of it reads as one, so "12" is a
    // number and "12a" a text. A text with line breaks is left to the text reader. With a field
    // type, the field must first pass its validation.
    if (of.field_type == gui_field_type::none)
        value.set(text.find(U'\n') == text.npos ? number_or_text(text) : text_get_text_value(g.input));
    else if (gui_validate_field(g.input))
        value.set(gui_read_field_value(g.input));
    else {
        // The raw text, since a field that fails its validation has no proper value to give.
        value.set(pock_from_u32str(text));
        return input_value::invalid;
    }
    return input_value::good;
}

// A missing object, an inactive one, a Label and a read-only one all keep the cursor out of their
// cells, unless the Grid's own setting lets it enter.
bool grid_object_enterable(object_number input) {
    const gui_record* const record = pock_object_record_or_null(input);
    return record && record->settings.active && record->class_code != c::label && !record->settings.read_only;
}

} // namespace

// The place where a text can be typed: the edit itself, or the field of a combo. Null for a combo
// without a field and for other inputs, which callers take as having no caret or selection.
edit_control* grid_input_field(const grid_state& g) {
    combo_control* const combo = os_control<combo_control>(grid_input_window(g));
    return combo ? combo->field() : os_control<edit_control>(grid_input_window(g));
}

bool grid_cell_enterable(const grid_state& g, grid_cell cell) {
    // A row or column of size 0 can't be seen, so the cursor must not stop there, even if
    // read-only cells may be entered.
    const auto has_size = [&](grid_axis axis) { return grid_line_size(g, axis, cell[axis]) > 0; };
    return g.has(cell) && std::ranges::all_of(grid_axes, has_size) &&
           (g.settings().enter_read_only_cells || grid_object_enterable(grid_cell_input_object(g, cell)));
}

// Undoes engage and leaves the cell without an input. A change that wasn't committed is dropped,
// so whoever wants to keep it has to commit first.
void grid_release_input(grid_state& g) {
    if (g.input == 0) return;
    // The window and its ownership are asked for before g.input is cleared, as they are still
    // needed afterwards.
    const window_id window = grid_input_window(g);
    const bool is_own = grid_owns_input(g);
    grid_comment_control_indicator(g, window_id::none);
    if (g.input_changed) swin_forget_change(g.input);
    if (is_own) grid_input_settings(g).visible = false;
    g.input = 0;
    g.input_changed = false;
    grid_link_input(window, 0);
    // g.input_changed is already false here, so if losing the focus brings a validate, leave_input
    // finds nothing to commit and raises no event.
    if (os_contains(window, os_focus())) os_set_focus(g.window()); // while we still keep it from judging its text
    // The stored layer is reset in the same step, so the window keeps no number of a procedure
    // that is gone.
    os_drop_procedure(window, std::exchange(os_data<input_layer>(window).layer, layer_id::none));
    // An object that lies elsewhere stays in sight; it is the copy in the cell that disappears.
    os_hide_window(is_own ? window : g.shared_edit);
}

// Brings the input into line with the current cell. If the same object serves the new cell it
// stays engaged and is only placed and loaded anew, which also discards what was typed and not
// committed.
void grid_show_input(grid_state& g) {
    const object_number wanted = grid_cell_input_object(g, g.current);
    const bool had_focus = grid_expects_keys(g); // maybe a question of a callback still has it
    if (wanted != g.input) {
        grid_release_input(g);
        // Without a window, or while it serves a Grid that has the focus, the object isn't taken
        // and the cell is left without an input.
        if (gui_object_hwnd(wanted) == window_id::none || serves_another(wanted)) return;
        engage(g, wanted);
    }
    if (g.input == 0) return;
    if (!grid_owns_input(g)) grid_shared_edit(g);
    grid_place_input(g);
    if (had_focus) grid_focus_current_input(g);
    // Asked again, because moving the focus runs other procedures, and these may have released the
    // input.
    if (g.input) grid_load_input(g, text_form::shown);
    if (!grid_expects_keys(g)) return; // or it would look as if keys went there
    select_all_text(g);
    if (g.settings().input_mode == gui_input_mode::always_in_cell) grid_begin_edit(g);
}

// What the user has typed survives a renewal if the same object still serves the cell, the Grid
// has the focus and there is a changed value. The value read here is thrown away; only whether
// there is one matters.
void grid_renew_input(grid_state& g) {
    temp_entry typed;
    const bool stays = g.input == grid_cell_input_object(g, g.current) && grid_has_focus(g) &&
                       grid_current_value(g, typed) != input_value::none;
    if (!stays) grid_show_input(g);
}

void grid_focus_current_input(grid_state& g) {
    // A Label or an inactive object can't take keys, so the Grid's window gets the focus and goes
    // on receiving them.
    const bool takes_it = g.input && !gui_is(g.input, c::label) && grid_input_settings(g).active;
    const window_id wanted = takes_it ? grid_input_window(g) : g.window();
    if (os_focus() == wanted) return;
    if (takes_it) os_show_window(wanted, false);
    os_set_last_focus(wanted);
    // A formatted text hasn't been touched yet, so it is selected as a whole and the first key
    // replaces it.
    if (g.input_is_formatted) select_all_text(g);
}

// Swaps the text as shown for the one to edit, once: after that input_is_formatted is false and
// further calls return at once, leaving the typed text alone.
void grid_begin_edit(grid_state& g) {
    const edit_control* const field = grid_input_field(g);
    if (!g.input_is_formatted || !field) return;
    const text_range selected = field->selection();
    // The two texts may differ in length. If all 8 characters of "1,234.50" were selected, the
    // range 0 to 8 doesn't fit "1234.5" with its 6, so the whole is selected afresh instead of the
    // old range.
    const bool was_all = selected == text_range{0, int(os_text(grid_input_window(g)).size())};
    grid_load_input(g, text_form::to_edit);
    if (was_all)
        select_all_text(g);
    else if (edit_control* const still = grid_input_field(g))
        still->select(selected);
}

// Lets the click that brought the cursor here work on the input too: it drops a list, clicks a
// Button or opens the choice of a colour. During a drag this is only noted, to be done when the
// drag ends.
void grid_forward_click(grid_state& g) {
    if (g.input == 0 || !grid_cell_style(g, g.current).shows_input) return;
    const window_id window = grid_input_window(g);
    g.drag.ends_in_click = g.drag.of != grid_drag::none; // it may yet become a selection
    if (g.drag.ends_in_click) return;
    if (combo_control* const combo = os_control<combo_control>(window)) return combo->drop(true);
    if (gui_is(g.input, c::button)) os_send(window, msg::clicked{window});
    if (gui_is(g.input, c::color_button)) ctl_colour_button_pick(window);
}

input_value grid_read_input(const grid_state& g, slot& value) {
    if (g.input == 0 || gui_is(g.input, c::label)) return input_value::none;
    if (const named_properties named = input_properties(g); !named.names.empty()) {
        value.set(grid_get_input_property(g, named));
        if (!gui_is(g.input, c::net_control)) return input_value::good;
        if (has_loaded_value(g, value)) return input_value::none;
        const temp_entry before{grid_cell_value(g, g.current)};
        // If the cell held a number and the control gives back a text, "42" becomes the number 42
        // again. A text that doesn't read as a number stays a text.
        if (before && before->is_numeric() && value->is_character())
            value.set(number_or_text(pock_to_u32(value.get())));
        return input_value::good;
    }
    if (const std::optional<prop::code> code = value_property(g)) {
        value.set(gui_get_property(g.input, *code));
        return input_value::good;
    }
    // If the Spinner can't give a value, its text goes on to read_text, which can tell an empty
    // text from an invalid one.
    if (gui_is(g.input, c::spinner) && spin_read_value(g.input, value)) return input_value::good;
    return gui_is(g.input, c::button) ? input_value::none : read_text(g, value);
}

input_value grid_current_value(const grid_state& g, slot& value) {
    return g.input_changed ? grid_read_input(g, value) : input_value::none;
}

// The change is marked as done before the event is raised. A callback that moves the focus or the
// cell would otherwise find it still pending and commit it a second time.
void grid_commit_value(grid_state& g, grid_cell target, const slot& value, object_number origin) {
    g.input_changed = false;
    if (g.input) swin_report_change(g.input, g.object);
    grid_raise(g, gui_event::cell_change, {g.current.row, g.current.column, target.row, target.column}, &value, origin);
}

// True means the cursor or the focus may go on, either because nothing had changed or because the
// value was handed over. False means that the value is bad; input_changed then stays set, so the
// next attempt to leave judges it again.
bool grid_commit_input(grid_state& g, grid_cell target, std::optional<object_number> other) {
    const object_number origin = other.value_or(g.object);
    temp_entry value;
    const input_value found = grid_current_value(g, value);
    if (found == input_value::none) return true;
    if (found == input_value::good || found == input_value::empty) {
        grid_commit_value(g, target, value, origin);
        return true;
    }
    if (found == input_value::wrongly_empty) grid_set_cellset_item(g, g.current, false);
    grid_raise(g, gui_event::cell_error, {g.current.row, g.current.column, target.row, target.column}, &value, origin);
    return false;
}

} // namespace zalvor
