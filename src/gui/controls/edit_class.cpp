/*
 * Runs text fields of one line or of many: it creates the control, turns the stored settings into
 * its options and decides which input may go in. gui_edit_procedure receives the messages and
 * tests ordinary typing and pastes with is_acceptable before the control acts on them; a change
 * that did happen comes back as text_changed and counts as the user's work unless the program is
 * putting the text. Property values go into the control through apply_to_edit and come back
 * through get_of_edit and store_edit. A class that adds to a field reuses all this by giving
 * gui_create_edit its own procedure. The window has to exist before the other routines reach for
 * the control.
 */
#include "gui/controls/edit_class.h"

#include "data/exchange/clipboard_values.h"
#include "gui/classes/codes/field_codes.h"
#include "gui/common/window_class.h"
#include "gui/fields/control_texts.h"
#include "gui/fields/field_values.h"
#include "gui/input/focus_events.h"
#include "gui/input/key_events.h"
#include "gui/properties/values/text_values.h"
#include "gui/windows/object_look.h"
#include "memory/heap/long_work.h"
#include "parts/dates/field_locale.h"
#include "platform/windows/controls/lines_control.h"
#include "platform/windows/desktop/clipboard.h"
#include "platform/windows/input.h"
#include "session/keys/key_commands.h"

namespace zalvor {

namespace {

// The pointer is not tested, so this may be called only once gui_create_window has made the
// window, as gui_create_edit does before its first use.
edit_control& edit_of(object_number object) { return *os_control<edit_control>(gui_object_hwnd(object)); }

// In characters; 0: any number. What a field shows as a date has room, so it can be corrected.
int longest_text(object_number object) {
    constexpr int whole_date = 10; // 31/12/2026
    // A negative length counts as 0, so it sets no limit. With a date format a limit of 6 becomes
    // 10, a limit of 20 stays, and 0 still means any number.
    const int allowed = std::max(0, settings_of(object).max_length);
    return allowed > 0 && gui_field_format(object).holds_date() ? std::max(allowed, whole_date) : allowed;
}

// The cue depends on who has the focus, so this runs again on each gain and loss of it, besides
// creation and changes of the properties concerned.
void set_options(object_number object) {
    constexpr std::size_t longest_cue = 255;
    const gui_settings& of = settings_of(object);
    const bool shows_cue = of.show_cue_when_focused || os_focus() != gui_object_hwnd(object);
    // An asterisk stands in when a password field names no character. A character that is given
    // hides the text whatever the field type is.
    const bool is_secret = of.field_type == gui_field_type::password && !of.password_char;
    const edit_options options{
        .read_only = of.read_only,
        .longest = longest_text(object),
        .cue = shows_cue ? gui_stored_text(object, prop::cue).substr(0, longest_cue) : U"",
        .across = gui_alignment_of(of.justify),
        .password = is_secret ? U'*' : of.password_char,
        .clear_button = of.has_clear_button && !of.read_only,
        .wrap = of.hscroll == scrolling::none,
        .horizontal_bar = text_bar_for(of.hscroll),
        .vertical_bar = text_bar_for(of.vscroll),
    };
    // Focus changes often leave the options as they were, and the comparison spares the control
    // from being set up again for nothing.
    if (options != edit_of(object).options()) edit_of(object).set_options(options);
}

bool has_lines(object_number object) { return settings_of(object).style_code == gui_style::multi; }

std::u32string clipboard_for(object_number object) {
    const std::u32string text = os_clipboard_text().value_or(U"");
    // A field of one line gets the text as it would stand there, and paste_own_number later
    // compares against this same form.
    return has_lines(object) ? text : os_in_one_line(text);
}

// What the key would put into the field.
std::u32string text_typed_by(object_number object, const msg::key_down& press) {
    if (sess_command_for_key({press.code, press.shift}) == keycmd::paste) return clipboard_for(object);
    // Control or Alt alone makes a command, which types nothing. Both together are how Windows
    // reports AltGr, and that does type characters, so such a press keeps its text.
    const bool is_command = press.shift.control != press.shift.alt;
    // Text that sorts before a space, such as a tab or a backspace, counts as no text, and
    // is_acceptable then lets the key through.
    return is_command || press.text < U" " ? U"" : press.text;
}

bool is_acceptable(object_number object, std::u32string_view typed) {
    const gui_settings& of = settings_of(object);
    // A read-only field, or one with neither a limit nor a field type, has nothing to check here,
    // so the input goes to the control as it is.
    const bool is_checked = !of.read_only && (of.max_length > 0 || of.field_type != gui_field_type::none);
    if (!is_checked || typed.empty()) return true;
    const text_range replaced = edit_of(object).selection();
    // What is selected will be replaced, so it doesn't count towards the length. With a limit of
    // 5, three characters present and nothing selected, a paste of four is refused in a number
    // field, as 3 + 4 > 5. In a text field it goes on, as 3 + 1 is within the limit, and the rest
    // is up to the control's own limit.
    const word length = std::ssize(ctl_get_text(object)) - (replaced.to - replaced.from),
               needed = gui_field_format(object).holds_number() ? typed.size() : 1; // half a number is another one
    const word longest = longest_text(object);
    const bool is_full = longest > 0 && length + needed > longest;
    return !is_full && gui_field_accepts(object, replaced, typed);
}

// A number that the log or an editor has copied is put here as the user writes it.
bool paste_own_number(object_number object, std::u32string text) {
    const num_syntax& written = sv_clipboard_numbers();
    // This is for clipboard numbers written with a high minus, and for a writable field that holds
    // an amount. Any other paste takes the usual way.
    if (!written.is_minus(U'¯') || settings_of(object).read_only || !gui_field_format(object).is_amount()) return false;
    const num_record number = io_scan_number(written, text, num_mode::float64);
    // The whole text has to be one number, and it has to be what the clipboard holds now.
    // Otherwise it is left unchanged for the usual paste.
    if (number.error != 0 || number.consumed != text.size() || text != clipboard_for(object)) return false;
    // The text is rewritten before it is checked, because the field judges the user's notation:
    // with a decimal comma, ¯1.5 is checked and put in as -1,5.
    std::ranges::replace(text, U'¯', U'-');
    std::ranges::replace(text, U'.', ctl_locale().point);
    if (!is_acceptable(object, text)) return false;
    edit_of(object).replace_selection(text);
    return true;
}

// Break keys go their own way, before any check of the text. A paste that paste_own_number has
// carried out ends with 0, since passing the key on would paste a second time. Other keys reach
// the control only if what they type is acceptable.
reply press_key(object_number object, message& m, const msg::key_down& press) {
    swin_note_work(object);
    if (text_is_break_key(press)) return text_type_break(object, m, press);
    const std::u32string typed = text_typed_by(object, press);
    if (sess_command_for_key({press.code, press.shift}) == keycmd::paste && paste_own_number(object, typed)) return 0;
    return is_acceptable(object, typed) ? m.pass() : key_refused;
}

void take_focus(object_number object) {
    set_options(object);
    if (!settings_of(object).read_only) gui_begin_field_editing(object);
}

void edit_realised(const creation& made) {
    // The stored text was put in while the window was created, so the selection now has characters
    // to cover.
    if (!gui_stored(made.object, prop::sel_text)) return;
    text_set_seltext(made.object, edit_of(made.object));
    if (made.given) swin_keep_selection(made.object); // else a save has noted it
}

void store_edit(object_number object) {
    text_keep(object, prop::text);
    text_keep(object, prop::sel_text);
}

held get_of_edit(const property_request& request) {
    if (request.code == prop::text) return text_get_text_value(request.object);
    return request.code == prop::sel_text ? text_get_seltext(edit_of(request.object)) : held{};
}

void put_edit_text(object_number object) {
    text_set_text_value(object, gui_stored_text(object, prop::text));
    gui_field_text_put(object); // though it be the same one
}

bool apply_to_edit(const property_change& change) {
    const object_number object = change.object;
    switch (change.code) {
    case prop::text: put_edit_text(object); return true;
    case prop::sel_text:
        text_set_seltext(object, edit_of(object));
        swin_keep_selection(object);
        return true;
    // Being read-only alters the look of the window and also its options, the clear button among
    // them, hence both steps.
    case prop::read_only: gui_dress_window(object); [[fallthrough]];
    case prop::max_length:
    case prop::password:
    case prop::cue:
    case prop::show_cue_when_focused: set_options(object); return true;
    default: return false;
    }
}

} // namespace

const class_routines any_edit_routines{.base = &field_routines,
                                       .realised = edit_realised,
                                       .check = text_check_field,
                                       .store = store_edit,
                                       .get = get_of_edit,
                                       .apply = apply_to_edit};

const class_routines edit_routines{.base = &any_edit_routines, .create = [](const creation& made) {
                                       gui_create_edit(made.object, gui_edit_procedure);
                                   }};

reply gui_edit_procedure(object_number object, message& m) {
    return m.handle(
        [&](msg::key_down& press) { return press_key(object, m, press); },
        [&](msg::mouse_down& press) {
            // The control deals with the press first. Its own selection on a double click would
            // otherwise replace the one that is made below.
            const reply answer = m.pass();
            swin_note_work(object);
            const bool is_double_click = press.twice && press.which == button::left;
            if (is_double_click && gui_field_format(object).is_amount()) // Qt selects the part up to the point
                edit_of(object).select({0, int(ctl_get_text(object).size())});
            return answer;
        },
        [&](msg::pasting& paste) { return paste_own_number(object, paste.text) || !is_acceptable(object, paste.text); },
        [&](msg::text_changed&) {
            // Text that the program is putting must not count as the user's typing, so it is
            // neither noted as a change nor treated as typed.
            if (text_is_being_put()) return gui_field_text_put(object);
            gui_field_text_typed(object);
            swin_note_change(object);
        },
        [&](msg::validate& asked) { return !swin_validate_field(object, asked.next); },
        [&](msg::focus_gained&) { take_focus(object); }, [&](msg::focus_lost&) { set_options(object); });
}

// The options come before the text, so that the limit, the password character and the wrapping are
// in force when it arrives. The text is put last, and only if one is stored.
void gui_create_edit(object_number object, object_procedure own, window_style style) {
    gui_create_window(
        object, {.kind = has_lines(object) ? window_kind::text_edit : window_kind::line_edit, .style = style}, own);
    set_options(object);
    // Only a control that has lines offers this, so the pointer is null for the others and they
    // are left alone.
    if (auto* const lines = os_control<lines_control>(gui_object_hwnd(object))) lines->call_while_filling(ws_work_on);
    if (gui_stored(object, prop::text)) text_put(object, gui_stored_text(object, prop::text));
}

} // namespace zalvor
