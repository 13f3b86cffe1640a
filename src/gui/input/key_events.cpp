/*
 * Takes a key from its window message to its effect. KeyPress is signalled first; unless it is
 * held back, the accelerators are tried, then the Grid around the object is asked, and
 * swin_perform_keypress does the rest. A key that comes as an event item, from ⎕NQ or the queue,
 * is rebuilt by evt_message_key and joins the same path in key_method. Accelerators and mnemonics
 * end in a selection, or in a message to the window that shows the part.
 */
#include "gui/input/key_events.h"

#include "gui/classes/class_tables.h"
#include "gui/classes/codes/field_codes.h"
#include "gui/classes/codes/grid_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/events/methods.h"
#include "gui/events/signalling.h"
#include "gui/input/dialog_keys.h"
#include "gui/input/focus_events.h"
#include "gui/input/hints.h"
#include "gui/input/input_messages.h"
#include "gui/input/object_focus.h"
#include "gui/objects/grid_links.h"
#include "gui/objects/object_tree.h"
#include "gui/objects/object_windows.h"
#include "parts/pickers/drop_down_pane.h"
#include "platform/windows/input.h"
#include "platform/windows/typed_ahead.h"
#include "platform/windows/window.h"
#include "runtime/clocks.h"
#include "runtime/text/code_points.h"
#include "session/keys/key_names.h"

#include <optional>

namespace zalvor {

namespace {

// Where evt_message_key finds what signal_key has sent: the text of the input code, then the first
// three numbers of numbers_of in their order.
enum key_message_item : word { code_item = 3, character_item, key_item, key_shift_item };

char32_t character_of(const msg::key_down& press) { return press.text.empty() ? 0 : press.text.front(); }

event_numbers numbers_of(const msg::key_down& press) {
    return {character_of(press), press.code, press.shift.number(), press.repeated, rt_elapsed_ms()};
}

// True when the event was held back, and the key must then have no further effect.
bool signal_key(gui_event::number event, object_number object, const msg::key_down& press, object_number related = 0) {
    const temp_entry code{io_keycode_to_text(evt_key_input_code(press))};
    return evt_signal_event({event, object, numbers_of(press), related, &code});
}

// That of its own form comes first, then that of the forms around it.
object_number gui_accelerator_for_key(object_number object, keystroke pressed) {
    const auto has_it = [&](const gui_settings& of) {
        return of.accelerator_key == int(pressed.code) && of.accelerator_shift == pressed.shift.number();
    };
    const auto is_inactive = [](const gui_record& at) { return !at.settings.active; };
    // The tree of a form includes the forms inside it, so a candidate counts only if this form is
    // its own container. An inactive object, or one inside an inactive parent, is passed over and
    // the search goes on.
    for (object_number form = gui_focus_container(object); form; form = gui_focus_container(gui_parent_handle(form)))
        for (const object_number candidate : gui_tree_of(form))
            if (has_it(pock_object_record(candidate).settings) && gui_focus_container(candidate) == form &&
                !gui_find_ancestor(candidate, is_inactive))
                return candidate;
    return 0;
}

void swin_keypress_default(object_number object, const msg::key_down& press) {
    const object_number grid = grid_of_object(object);
    // For an object within a Grid, the Grid gets an event of its own with the object as the
    // related one, and can hold the key back. The Grid itself and objects elsewhere go straight
    // on.
    if (grid == 0 || grid == object || !signal_key(gui_event::grid_key_press, grid, press, object))
        swin_perform_keypress(object, press);
}

reply swin_control_key_down(object_number object, message& m, const msg::key_down& press) {
    // A modifier alone, or a press with neither key nor text, raises no KeyPress and is left to
    // the window.
    if (evt_is_modifier(press.code) || (press.code == key::none && press.text.empty())) return m.pass();
    // The order lets a callback on KeyPress hold back even an accelerator.
    if (!signal_key(gui_event::key_press, object, press) && !swin_key_accelerator(object, press.code, press.shift))
        swin_keypress_default(object, press);
    return true;
}

// Those characters that are better known by their keys.
key key_typing(char32_t character) {
    // The codes of these keys are compared with the character itself, so 13 is found as Enter,
    // while 'a' gives none and remains plain text.
    for (const key code : {key::backspace, key::tab, key::enter, key::escape, key::space})
        if (character == char32_t(code)) return code;
    return key::none;
}

keystroke usual_key_of(key_code command) {
    // Plain Escape and Shift+Tab are settled here, ahead of the table. A command without a row
    // gives an empty keystroke.
    if (command == keycmd::exit) return {key::escape};
    if (command == keycmd::back_tab) return {key::tab, {.shift = true}};
    const keycmd_row* const row = sess_keycmd_row_by_code(command);
    return row ? row->usual : keystroke{};
}

enum class selected_by : bool { itself, accelerator };

// Signals Select and, unless it is held back, runs its method. The way of selecting travels as the
// event's number, where focus_follows_key reads it.
void select(object_number object, selected_by way) {
    const raised_event event{gui_event::select, object, {way}};
    const bool is_held_back = evt_signal_event(event);
    if (gui_object_hwnd(object) != window_id::none) swin_tell_page_of_change(object);
    // The callback may have destroyed the object.
    if (is_held_back || !gui_is_live(object)) return;
    const temp_entry item{pock_new_event_item(event)};
    method_call call(item, true);
    evt_execute_method(call);
}

// Whoever presses a button by its key goes on where he was.
bool focus_follows_key(const method_call& call) {
    return call.number == gui_event::select && selected_by(call.raised(0)) == selected_by::accelerator &&
           !gui_is(call.object, gui_class::button);
}

bool key_method(method_call& call) {
    if (focus_follows_key(call)) return swin_give_focus(call.object);
    if (call.number != gui_event::key_press) return false;
    const msg::key_down press = evt_message_key(call);
    swin_keypress_default(call.object, press);
    return true;
}

} // namespace

const class_routines keyboard_routines{.base = &focus_routines, .method = key_method};

reply swin_keyboard_procedure(object_number object, message& m) {
    swin_control_tip(object, m);
    if (const auto* const press = m.as<msg::key_down>()) return swin_control_key_down(object, m, *press);
    // This is the press that swin_perform_keypress lets go. It passes to the window's own handling
    // without a second KeyPress.
    if (auto* const held_back = m.as<msg::released<msg::key_down>>()) return m.pass(held_back->input);
    return swin_focus_procedure(object, m);
}

bool evt_is_modifier(key code) {
    using enum key;
    return code == shift || code == control || code == alt || code == caps_lock || code == num_lock ||
           code == scroll_lock;
}

key_code evt_key_input_code(const msg::key_down& press) {
    if (press.code == key::escape && press.shift == shift_state{}) return keycmd::exit;
    const key_code command = sess_command_for_key({press.code, press.shift});
    // A command bound to the key goes before its character. An unbound 'a' gives 97, but control
    // characters below the space don't stand for themselves.
    return command == keycmd::unbound && character_of(press) >= U' ' ? key_code(character_of(press)) : command;
}

bool swin_key_accelerator(object_number object, key code, shift_state shift) {
    // A modifier or a missing key is never looked up. Once an owner is found the key counts as
    // used, even if its callback refuses the selection.
    const object_number owner =
        code == key::none || evt_is_modifier(code) ? 0 : gui_accelerator_for_key(object, {code, shift});
    if (gui_object_hwnd(owner) != window_id::none)
        select(owner, selected_by::accelerator);
    else if (owner)
        swin_invoke_part(owner);
    return owner != 0;
}

// The text of a KeyPress counts, such as 'a' or 'ER'. ⎕NQ may give no more than that. When a callback answers another
// text, the character and the key behind it are still the old ones.
msg::key_down evt_message_key(const method_call& call) {
    temp_entry name;
    const key_code code = evt_message_item(call, code_item, name) ? io_keycode_from_text(name.value) : keycmd::no_key;
    const key_code given = evt_message_int(call, character_item, 0);
    // A positive code is a character and overrides the number given beside it; otherwise that
    // number counts.
    const key_code character = code > 0 && code != keycmd::no_key ? code : given;
    keystroke pressed{key(evt_message_int(call, key_item, 0)),
                      shift_state::of(evt_message_int(call, key_shift_item, 0))};
    if (character > 0 && character <= key_code(last_unicode)) {
        // If a callback answers 'b' to a press of 'a', 98 differs from the given 97, so the old
        // key is dropped and the press is just the text 'b'. With 'a' unchanged, the key stays as
        // it was.
        if (character != given || pressed.code == key::none) pressed.code = key_typing(character);
        return {pressed.code, {char32_t(character)}, pressed.shift};
    }
    // Only an event from ⎕NQ gets the usual key of its command. A real press already names the key
    // that was used.
    if (const keystroke usual = usual_key_of(code); call.made_by_nq && usual.code != key::none) pressed = usual;
    return {pressed.code, {}, pressed.shift};
}

bool swin_accelerates(const slot& key) {
    const method_call call(key, true);
    const msg::key_down press = evt_message_key(call);
    const bool is_for_program = press.code >= key::f1 && press.code <= key::f24 && !ctl_is_drop_down_key(press);
    if (press.code == key::enter || press.code == key::escape || is_for_program)
        os_send(gui_object_hwnd(call.object), msg::command_key{});
    // An empty text also sorts before a space, so keys that type nothing end the search, as do
    // Ctrl or Alt alone. Both together are AltGr, which types characters and lets the search go
    // on.
    if (press.text < U" " || press.shift.control != press.shift.alt) os_end_letter_search();
    return swin_key_accelerator(call.object, press.code, press.shift);
}

void swin_type_into_box(const slot& key) {
    // Both objects last to the end of the function, so whatever the key sets off falls within this
    // event and its act.
    const evt_effects_of_event scope;
    const os_answering its_act(evt_act_behind(evt_item(key)));
    const method_call call(key, true);
    const msg::key_down press = evt_message_key(call);
    if (!os_type_into_box(press)) swin_hand_key_on(call.object, press);
}

void swin_perform_keypress(object_number object, const msg::key_down& press) {
    // The key is offered in turn to a drop-down, the Grid, the form's dialog keys and the window
    // itself, and the first that takes it ends the search. Each may destroy the object, hence the
    // repeated tests that it is live.
    if (ctl_drop_down_takes_key(gui_object_hwnd(object), press)) return;
    reply answer = os_send(gui_object_hwnd(grid_of_object(object)), msg::child_key{object, press});
    if (answer == 0 && gui_is_live(object) && !swin_dialog_key(object, press)) {
        answer = os_send(gui_object_hwnd(object), msg::released<msg::key_down>{press});
        // Only when the window has no answer do the dialog keys get a second try, with the Latin
        // choice for the press.
        const std::optional<msg::key_down> latin = os_latin_choice(press);
        if (answer == 0 && latin && gui_is_live(object)) swin_dialog_key(object, *latin);
    }
    if (answer == key_refused) signal_key(gui_event::key_error, object, press);
}

void swin_hand_key_on(object_number object, const msg::key_down& press) {
    const temp_entry code{io_keycode_to_text(evt_key_input_code(press))};
    const temp_entry item{pock_new_event_item({gui_event::key_press, object, numbers_of(press), 0, &code})};
    // Goes ahead of input that arrived later, so that keys keep the order in which they were
    // typed.
    pock_queue_event_item(object, item, queue_end::before_later_input);
}

void swin_invoke_part(object_number object) {
    // A window that doesn't answer leaves the part to be selected like any other object.
    if (!os_send(gui_parent_window(object), msg::part_invoked{object})) evt_select(object);
}

void evt_select(object_number object) { select(object, selected_by::itself); }

} // namespace zalvor
