/*
 * Turns what stands in a field's window into its Value and back. Reading goes through read_field,
 * which weighs the text against the stored number; keep_value then stores a good result and leaves
 * the stored number alone when the text is bad. Writing goes through gui_set_field_value or
 * gui_show_field_value, which format a number into text. A small typing record in the window
 * remembers how the text came about: gui_field_accepts and gui_field_text_typed fill it while the
 * user types, and gui_field_text_put starts it afresh. The class routines near the end hook this
 * into creating, saving and changing the object.
 */
#include "gui/fields/field_values.h"

#include "arrays/search/match.h"
#include "gui/classes/codes/field_codes.h"
#include "gui/classes/codes/scroll_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/common/window_class.h"
#include "gui/events/methods.h"
#include "gui/events/signalling.h"
#include "gui/fields/control_texts.h"
#include "gui/fields/field_filters.h"
#include "gui/properties/values/gui_desc.h"
#include "gui/properties/values/text_values.h"
#include "gui/properties/values/value_readers.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "parts/dates/field_locale.h"
#include "platform/windows/screen.h"
#include "platform/windows/window.h"
#include "spaces/sysvars/quadvar.h"

namespace zalvor {

namespace {

// An absent specification becomes an empty text, which means that the type's own way of showing
// counts. The last field, is_typed, is left false here; read_field sets it on its own copy.
field_format format_of(const gui_settings& of, held specification) {
    return {of.field_type, of.decimals, of.valid_if_empty, text_item_chars(specification, 0).value_or(U"")};
}

// What the text said when it was saved: where numbers and dates are written in another way it may say something else.
constexpr prop::code saved_number = prop::code(kept::first_private + 3);

// Gives nothing unless the property holds exactly one numeric item, so callers need not tell a
// cleared field from one whose value is a text.
std::optional<num_record> stored_number(object_number object, prop::code code = prop::value) {
    const temp_entry value{pock_share(gui_stored(object, code))};
    if (value.empty() || !value->is_numeric() || value->item_count() != 1) return {};
    return ctl_field_number(value);
}

// Both limits belong to the range: with limits 0 and 10, 10 passes and 11 does not. Classes other
// than the spinner have no limits here.
bool is_within_limits(object_number object, const num_record& number) {
    const gui_settings& of = pock_object_record(object).settings;
    if (of.class_code != gui_class::spinner) return true;
    const double value = pock_item_float(temp_entry{pock_from_number_desc(number)}.get(), 0, of.spin_min);
    return value >= of.spin_min && value <= of.spin_max;
}

// What the user has done with the text. Marks between thousands that stood in it before he began to change it he need
// not mind: 1,234 with a 5 typed behind it is 12345. Those that he types himself count.
struct typing {
    bool is_typed = false, has_former_marks = false;
    bool was_refused = false, has_lost_word = false; // when Rs.500 is typed, only .500 gets in: a bad value
};
// The record lives with the window, so the field needs its window before this is called. The
// reference leads to the record itself, and changes made through it last.
typing& typing_in(object_number field) { return os_data<typing>(gui_object_hwnd(field)); }

// The number means something only when `is` says valid.
struct reading {
    field_text is;
    num_record number = {};
};

// Gets the number in two steps. First the text is read by itself, in the plain format used for
// editing. If that leaves doubt, because it failed, is a date or has a FormatString, the stored
// number is formatted, and if it looks exactly like the text, the stored number is the answer. So
// a date shown with two digits of its year keeps its century as long as nobody changes the text.
reading read_field(object_number object, const field_format& format) {
    const std::u32string text = ctl_get_text(object);
    std::u32string unmarked = text;
    // After typing a 5 behind 1,234 the text is 1,2345; without its marks it reads as 12345. Only
    // the copy is changed, because the comparison with the stored number below needs the text as
    // it is shown.
    if (format.is_amount() && typing_in(object).has_former_marks) std::erase(unmarked, ctl_locale().thousands);
    field_format plain = format.plain();
    plain.is_typed = typing_in(object).is_typed;
    reading found;
    found.is = ctl_validate_field(unmarked, plain, found.number);
    // In .500 the point stands at 0 and the first digit at 1, so this is a remnant; in 12.5 the
    // digit comes first, and a word refused in between does no harm. A text without a point gives
    // npos, which is less than nothing, so it is no remnant.
    const bool is_remnant = typing_in(object).has_lost_word && text.find(U'.') < text.find_first_of(ctl_digits);
    if (found.is == field_text::valid && format.holds_number() &&
        (is_remnant || !is_within_limits(object, found.number)))
        found.is = field_text::invalid;
    const bool says_all = found.is == field_text::valid && !format.holds_date() && format.specification.empty();
    if (says_all || text.empty()) return found;
    const std::optional<num_record> kept = stored_number(object);
    const auto shows_it = [&](const field_format& as) { return ctl_field_format_value(*kept, as) == text; };
    // Both forms are tried, since the text may be in its final form or in the one for editing.
    return kept && (shows_it(format) || shows_it(format.plain())) ? reading{field_text::valid, *kept} : found;
}

// An allowed empty text counts as good and clears the stored number. Fields that hold text are
// only judged, and nothing is stored for them.
bool keep_value(object_number object, const field_format& format) {
    const reading found = read_field(object, format);
    if (found.is == field_text::invalid || !format.holds_number()) return found.is != field_text::invalid;
    gui_store_field_value(object, found.is == field_text::valid ? std::optional(found.number) : std::nullopt);
    return true;
}

// The property Changed stays as it is.
void gui_show_field_value(object_number object, const field_format& format) {
    // Without a stored number, or when the format cannot show it, the text stays as it is.
    const std::optional<num_record> number = format.holds_number() ? stored_number(object) : std::nullopt;
    const std::optional<std::u32string> text = number ? ctl_field_format_value(*number, format) : std::nullopt;
    if (text && *text != ctl_get_text(object)) text_put(object, *text);
}

bool is_foreign_money(std::u32string_view text, const field_format& format) {
    return format.contents() == field_contents::money && text.find(ctl_locale().currency) == text.npos;
}

// The number noted by store_field comes first. Failing that, a date's stored value is believed
// only if its form without the century is the very text in the field.
std::optional<num_record> number_when_saved(object_number object, const field_format& format) {
    if (!format.holds_number()) return {};
    if (const std::optional<num_record> noted = stored_number(object, saved_number)) return noted;
    const std::optional<num_record> kept = format.holds_date() ? stored_number(object) : std::nullopt;
    return kept && ctl_date_without_century(*kept) == ctl_get_text(object) ? kept : std::nullopt;
}

// Its text comes from a file or a copy. Money in another currency stays as it is: that is no number here.
void keep_saved_number(object_number object) {
    const field_format format = gui_field_format(object);
    const std::optional<num_record> saved = number_when_saved(object, format);
    if (!saved) return;
    const reading found = read_field(object, format);
    const temp_entry here{pock_from_number_desc(found.number)}, there{pock_from_number_desc(*saved)};
    // If the text gives the same number here, it is left untouched, even if this locale would
    // write it otherwise.
    if (found.is == field_text::valid && prim_match_values(here.value, there.value)) return;
    gui_store_field_value(object, saved);
    // A text that reads well but as another number must be rewritten. For instance, 1.500 saved as
    // 1.5 might read as 1500 where the point parts thousands. A text that cannot be read is
    // rewritten too, unless it is money without this locale's currency sign; then only the number
    // is stored.
    if (found.is == field_text::valid || !is_foreign_money(ctl_get_text(object), format))
        gui_show_field_value(object, format);
}

// A number if the text is one.
held gui_text_field_value(object_number object) {
    std::u32string text = ctl_get_text(object);
    // The second search has to see the text after the first erase, which C++17 guarantees for such
    // a chain. On nothing but blanks the first erase removes everything, the second search gives
    // npos, and adding 1 wraps to 0, which is a valid place in an empty text.
    text.erase(0, text.find_first_not_of(U' ')).erase(text.find_last_not_of(U' ') + 1);
    const bool has_lines = pock_object_record(object).settings.style_code == gui_style::multi;
    const num_record number = io_scan_number(num_syntax_apl, text, num_mode(quad_fr()));
    // The scan must use up the whole text: 12 becomes a number, 12 apples stays a text. A field of
    // several lines gives text even if it holds only digits.
    const bool is_number = !text.empty() && number.error == 0 && number.consumed == text.size();
    return is_number && !has_lines ? pock_from_number_desc(number) : text_get_text_value(object);
}

// No value at all is accepted, as it clears the field. A number must be a single item; two of them
// give a LENGTH ERROR.
void check_value(held value, const field_format& format) {
    if (value.empty()) return;
    if (!format.holds_number()) return text_check_text_value(value, text_shape::one_row);
    gui_require(value->is_numeric());
    gui_require(value->item_count() == 1, err::length);
}

// The routines.

void prepare_field(gui_desc& desc) { check_value(desc.value(prop::value), format_of(desc, {})); }

// Notes the number beside the text, for number_when_saved to find later. When the text gives no
// valid number, an empty value is stored, so no older note is left to be taken for this text.
void store_field(object_number object) {
    const field_format format = gui_field_format(object);
    const reading found = format.holds_number() ? read_field(object, format) : reading{field_text::empty};
    temp_entry number{found.is == field_text::valid ? pock_from_number_desc(found.number) : held{}};
    gui_store(object, saved_number, number);
}

// An object made with given properties gets its text from Value; one that comes from a file or a
// copy brings its text along, and that must be reconciled with the saved number.
void field_realised(const creation& made) {
    if (!made.given) return keep_saved_number(made.object);
    const temp_entry value{pock_share(gui_stored(made.object, prop::value))};
    if (value) gui_set_field_value(made.object, value);
}

// The number is read by the old format here, so that reformat can show it in the new one. A bad
// text is no error: the last good number stays stored. A new FormatString is tried on that number
// and rejected if it cannot show it.
void check_field(const property_change& change) {
    const field_format format = gui_field_format(change.object);
    if (change.code == prop::value) check_value(change.given.value(prop::value), format_of(change.before, {}));
    if (change.code != prop::decimals && change.code != prop::format_string) return;
    keep_value(change.object, format); // while the text can still be understood
    if (change.code == prop::format_string && format.holds_number())
        gui_require(ctl_field_format_value(stored_number(change.object).value_or(num_record{}),
                                           format_of(change.before, change.given.value(prop::format_string)))
                        .has_value());
}

void reformat(const property_change& change) {
    const bool has_new_text = change.given.given(prop::text) || change.given.given(prop::caption);
    // A text given in the same change was not written under the old Decimals or FormatString, so
    // it is read by the field type alone. If it is bad it stays visible, rather than being
    // replaced by the former number.
    if (has_new_text && !keep_value(change.object, {change.before.field_type})) return;
    const bool is_being_typed = evt_pending_change == change.object; // it gets its form when the user leaves it
    if (!is_being_typed && !ctl_get_text(change.object).empty())
        gui_show_field_value(change.object, gui_field_format(change.object));
}

bool apply_to_field(const property_change& change) {
    if (change.code == prop::decimals || change.code == prop::format_string) {
        reformat(change);
        return true;
    }
    if (change.code != prop::value) return false;
    gui_set_field_value(change.object, temp_entry{pock_share(change.given.value(prop::value))});
    return true;
}

held get_of_field(const property_request& request) {
    return request.code == prop::value ? gui_read_field_value(request.object) : held{};
}

bool field_method(method_call& call) {
    if (call.number == gui_event::bad_value) os_beep();
    return call.number == gui_event::bad_value;
}

} // namespace

const class_routines field_routines{.base = &window_routines,
                                    .prepare = prepare_field,
                                    .realised = field_realised,
                                    .check = check_field,
                                    .store = store_field,
                                    .get = get_of_field,
                                    .apply = apply_to_field,
                                    .method = field_method};

field_format gui_field_format(object_number object) {
    // The default format has type none, so the value is read by gui_text_field_value and
    // swin_validate_field lets the text pass.
    if (gui_stored(object, prop::spinner_items)) return {}; // it shows one of these, whatever they are
    return format_of(pock_object_record(object).settings, gui_stored(object, prop::format_string));
}

// In a field for numbers, bad text gives the last good number, while an allowed empty text gives
// an empty numeric vector. That vector is also the answer when the text is bad and no good number
// was stored.
held gui_read_field_value(object_number object) {
    const field_format format = gui_field_format(object);
    if (format.type == gui_field_type::none) return gui_text_field_value(object);
    if (!format.holds_number()) return text_get_text_value(object);
    const reading found = read_field(object, format);
    if (found.is == field_text::valid) return pock_from_number_desc(found.number);
    const std::optional<num_record> kept = found.is == field_text::invalid ? stored_number(object) : std::nullopt;
    return kept ? pock_from_number_desc(*kept) : pock_empty_numeric();
}

void gui_set_field_value(object_number object, const slot& value) {
    const field_format format = gui_field_format(object);
    const std::optional<num_record> number =
        value && format.holds_number() ? std::optional(ctl_field_number(value)) : std::nullopt;
    const std::optional<std::u32string> text =
        number ? ctl_field_format_value(*number, format) : text_array_to_wide(value.value);
    // A number that the format cannot show is refused here, before the value or the text has
    // changed.
    gui_require(text.has_value());
    gui_store_field_value(object, number);
    text_set_text_value(object, *text);
}

void gui_store_field_value(object_number object, const std::optional<num_record>& number) {
    temp_entry value{number ? pock_from_number_desc(*number) : held{}};
    gui_store(object, prop::value, value);
}

bool gui_validate_field(object_number object) { return keep_value(object, gui_field_format(object)); }

void gui_begin_field_editing(object_number object) {
    typing_in(object).was_refused = false; // .5 now isn't the end of a word from the last visit
    const field_format format = gui_field_format(object);
    // Bad text is left for the user to correct; showing the stored number would wipe it out. Other
    // numbers are edited in the form they already have.
    if ((format.holds_date() || !format.specification.empty()) && keep_value(object, format))
        gui_show_field_value(object, format.plain());
}

// On good text the order matters: the number is stored, then shown from the store, and then the
// typing record is made for the new text. On bad text nothing is rewritten, and the beep comes
// only if signalling the event returns false.
bool swin_validate_field(object_number object, object_number next) {
    const field_format format = gui_field_format(object);
    if (format.type == gui_field_type::none) return true;
    if (keep_value(object, format)) {
        gui_show_field_value(object, format);
        gui_field_text_put(object);
        return true;
    }
    if (!evt_signal_event({gui_event::bad_value, object, {}, next})) os_beep();
    return false;
}

bool gui_field_accepts(object_number object, text_range replaced, std::u32string_view typed) {
    const field_format format = gui_field_format(object);
    if (!format.holds_number()) return true;
    std::u32string text = ctl_get_text(object);
    // Must be found out before the selection is cut from the text, or a text typed over completely
    // would look as if a program had emptied it.
    const bool was_emptied_by_program = text.empty() && !typing_in(object).is_typed;
    text.erase(replaced.from, replaced.to - replaced.from);
    // Nothing can be typed into a complex number, but as the selection is already gone here,
    // typing over the part with the J works. In a date the letter may belong to a month.
    const bool shows_complex = text.find(U'J') != text.npos && !format.holds_date();
    typing& so_far = typing_in(object);
    // Has to come before the next line overwrites was_refused. With Rs.500, R and s are refused,
    // the point finds was_refused set and marks the lost word, and the digits after it leave that
    // mark alone.
    if (typed.starts_with(U'.')) so_far.has_lost_word = so_far.was_refused;
    so_far.was_refused = shows_complex || !ctl_field_filter_insert(text, replaced.from, typed, format);
    if (so_far.was_refused) return false;
    if (was_emptied_by_program && !gui_is(object, gui_class::spinner))
        gui_store_field_value(object, {}); // the former value would stand in for a bad one
    // Once the user types a mark himself, read_field stops dropping them, and the marks in the
    // text are judged as they stand.
    if (typed.find_first_of(ctl_typed_marks()) != typed.npos) so_far.has_former_marks = false;
    return true;
}

// Forgets all typing. Marks are excused later only if the text is a valid number with them now; in
// a bad text they still count.
void gui_field_text_put(object_number object) {
    typing_in(object) = {};
    const field_format format = gui_field_format(object);
    if (!format.is_amount()) return;
    const std::u32string text = ctl_get_text(object);
    num_record number;
    typing_in(object).has_former_marks = text.find(ctl_locale().thousands) != text.npos &&
                                         ctl_validate_field(text, format.plain(), number) == field_text::valid;
}

void gui_field_text_typed(object_number object) {
    typing_in(object).is_typed = true;
    if (ctl_get_text(object).empty()) gui_store_field_value(object, {}); // what he has taken away is gone
}

} // namespace zalvor
