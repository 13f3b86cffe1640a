// What typing, deleting, cutting and pasting do in the field at the cursor while ⎕SR reads a form.
#include "gui/screens/form/field_dates.h"
#include "gui/screens/form/field_numbers.h"
#include "gui/screens/form/form_store.h"
#include "gui/screens/reading/screen_read.h"

#include "runtime/text/casemap.h"
#include "runtime/text/text.h"
#include "runtime/text/unicode.h"
#include "session/display/overstrike.h"
#include "session/text/input_line.h"
#include "spaces/sysvars/quadvar.h"

#include <cmath>

namespace zalvor {

namespace {

constexpr char32_t blank = U' ', high_minus_sign = U'¯';

// A number that was cut stays one, whatever signs the next field writes it with.
struct {
    std::u32string text;
    std::optional<double> number;
} latest_cut;
// The cut buffer is compared by its contents: while it still holds what scr_cut left there, the
// number read in the source field's format counts. Text that has come from elsewhere is read by
// the rules of the receiving field's type.
std::optional<double> cut_number(int type) {
    return latest_cut.text == ed_cut_off ? latest_cut.number : scr_typed_number(ed_cut_off, type);
}

// A row with too many digits keeps as many as a number can have. Decimals that its type asks for and that can't be had
// stay open.
std::u32string with_fewer_digits(std::u32string_view text, int type, int most) {
    constexpr char32_t open = U'_';
    const char32_t point = scr_class_chars(type).point;
    std::u32string kept;
    int digits = 0, decimals = 0;
    bool has_point = false;
    for (const char32_t c : text) {
        // The point is let through even when the digits are used up, so "123.45" with `most` 3
        // gives "123." and not "123".
        if (digits == most && c != point) break;
        kept += c;
        digits += is_digit(c);
        decimals += is_digit(c) && has_point;
        has_point |= c == point;
    }
    const int wanted = fixed_decimals(type).value_or(0);
    if (wanted > 0 && !has_point) kept += point;
    // With `most` 3 and two wanted decimals "12" becomes "12.0_": the first decimal is still the
    // third digit, the second would be a fourth. `digits` has to go on counting here for that.
    for (; decimals < wanted; ++decimals) kept += digits++ < most ? U'0' : open;
    return kept;
}

} // namespace

// An item becomes text when it is edited, as wide as its field, and a number again when the cursor leaves it.
std::u32string& screen_read::text_here() {
    // The caller gets a reference into the form itself, so it edits in place and must call
    // store_here afterwards. It must also keep the row's length, because an item whose text has
    // another width than the field is formed anew at the next call.
    const located_field at = here();
    if (!at.field->has_items()) return at.field->lines[std::size_t(row())];
    field_item& item = at.field->items[std::size_t(row())];
    std::u32string shown = scr_item_as_text(*at.field, std::size_t(row()));
    // This drops the item's number. From here on the text alone holds the value, until
    // scr_validate reads it and puts a number back.
    if (!item.is_text || item.text.size() != shown.size()) item = {.text = std::move(shown), .is_text = true};
    return item.text;
}

// Comes after the edit of the row at the cursor. It clears `untouched_`, so clear_when_first_typed
// has to run before it, and it sets `changed_`, from which exit_bits later reports the change.
void screen_read::store_here() {
    scr_store_contents(fields_[std::size_t(current_)], *here().field, row());
    untouched_ = false;
    changed_ = true;
}

// One element for each column, nonzero where a character always stands. Fields of other kinds give
// an empty mask, which the callers use as the test for a date.
std::u32string screen_read::mask_here() {
    const form_field& field = *here().field;
    return field.kind == field_kind::date ? scr_date_input_mask(scr_date_pattern(field.type)) : std::u32string();
}

// Acts on the first typing after the cursor has entered the field or row. It leaves `untouched_`
// set and the cursor's own row unstored, so the caller must go on to store_here. It can move the
// cursor in a date, so callers work out their column after it.
void screen_read::clear_when_first_typed() {
    const located_field at = here();
    if (!untouched_ || !at.field->is(behaviour::clears_when_typed)) return;
    if (at.field->kind == field_kind::date) cursor_.x = at.origin.x;
    std::u32string& line = text_here();
    std::fill(line.begin() + (cursor_.x - at.origin.x), line.end(), blank);
    if (at.field->kind != field_kind::characters || at.field->is(behaviour::by_rows)) return;
    // The rows below are stored one by one here, since the caller's store_here covers just the row
    // at the cursor.
    for (int below = row() + 1; below < int(at.field->lines.size()); ++below) {
        std::ranges::fill(at.field->lines[std::size_t(below)], blank);
        scr_store_contents(fields_[std::size_t(current_)], *at.field, below);
    }
}

// Puts the character in place of the one at the cursor and steps on. A result of `refused` means
// that there is no further place for the cursor; the character itself has been stored by then.
outcome screen_read::scr_overtype_char(char32_t c) {
    clear_when_first_typed();
    const located_field at = here();
    const auto column = std::size_t(cursor_.x - at.origin.x);
    std::u32string& line = text_here();
    const bool combines = at.field->kind == field_kind::characters && c != blank;
    // A blank is left out of combining, so that it erases what stands there. A result of 0 stands
    // for a pair without a combined character, and then the new one replaces the old.
    const char32_t both = combines ? sess_overstrike_combine(line[column], c) : 0;
    line[column] = both != 0 ? both : c;
    // Both the clearing and the typed character can have overwritten separators of the date, so
    // they are written back before the row is stored.
    if (const std::u32string mask = mask_here(); !mask.empty())
        for (std::size_t i = 0; i < std::min(mask.size(), line.size()); ++i)
            if (mask[i] != 0) line[i] = mask[i];
    store_here();
    const auto next = scr_find_position(here(), cursor_, {1, 0}, false);
    if (!next) return outcome::refused; // the field is full
    scr_set_cursor(*next);
    return outcome::done;
}

// The row keeps its width: its last cell goes and the rest moves right, so "ab  " with x typed in
// column 1 becomes "axb ". With `pushes_out` that last cell may hold a character, which is then
// lost.
outcome screen_read::scr_insert_char(char32_t c) {
    std::u32string& line = text_here();
    if (line.back() != blank && !here().field->is(behaviour::pushes_out)) {
        beep();
        // Not `refused`, which would make scr_sr_type_char go on to the next field where the field
        // skips when full.
        return outcome::done;
    }
    clear_when_first_typed();
    const auto column = std::size_t(cursor_.x - here().origin.x);
    line.pop_back();
    line.insert(column, 1, c);
    store_here();
    const auto next = scr_find_position(here(), cursor_, {1, 0}, false);
    if (!next) return outcome::refused;
    scr_set_cursor(*next);
    return outcome::done;
}

// Settles which characters the field's kind takes and in what form, then hands them to the entry
// from the right, to inserting or to overtyping. `refused` goes back to the caller just for a
// character that the field doesn't take, not for a field that has become full.
outcome screen_read::scr_sr_type_char(char32_t c) {
    const form_field& field = *here().field;
    const number_signs signs = scr_class_chars(field.type);
    outcome typed = outcome::done;
    switch (field.kind) {
    case field_kind::sub_form: return outcome::refused;
    case field_kind::characters:
        if (field.type == upper_case_type) c = case_upper(c);
        if (field.type == lower_case_type) c = case_lower(c);
        break;
    case field_kind::date: {
        const std::u32string mask = mask_here();
        const auto column = std::size_t(cursor_.x - here().origin.x);
        // The cursor has already passed the separator by itself. If '/' stands in column 2, typing
        // two digits leads to column 3, and a '/' typed there is swallowed instead of overwriting
        // the next digit.
        if (column != 0 && column <= mask.size() && mask[column - 1] == c) return outcome::done; // it stands there
        break;
    }
    case field_kind::number:
    case field_kind::right_entry:
        if (c == high_minus_sign) c = '-';
        // A group sign of 0 means that the type has none.
        const bool is_group = signs.group != 0 && c == signs.group;
        const bool fits = is_digit(c) || c == signs.point || c == '-' ||
                          (field.kind == field_kind::number && (is_group || c == blank));
        if (!fits) return outcome::refused;
    }
    if (field.kind == field_kind::right_entry)
        typed = scr_right_entry_key(c);
    else
        typed = insert_ ? scr_insert_char(c) : scr_overtype_char(c);
    // The skip is not done here: the key is left in `pending_`, as if the user had asked for the
    // next field.
    if (typed == outcome::refused && here().field->is(behaviour::skips_when_full)) pending_ = keycmd::next_window;
    return typed == outcome::refused ? outcome::done : typed;
}

void screen_read::scr_delete() {
    const located_field at = here();
    if (at.field->kind == field_kind::right_entry) return scr_delete_right_entry();
    if (at.field->kind == field_kind::sub_form || !mask_here().empty()) return beep();
    std::u32string& line = text_here();
    // One cell goes and a blank comes in at the end, so "abcd" cut at column 1 becomes "acd " and
    // the width that text_here checks stays the same.
    line.erase(std::size_t(cursor_.x - at.origin.x), 1);
    line += blank;
    store_here();
}

// Makes room without moving the cursor. Unlike typing, it doesn't clear an untouched field first.
void screen_read::scr_insert_blank() {
    const located_field at = here();
    if (at.field->kind == field_kind::right_entry || at.field->kind == field_kind::sub_form) return;
    std::u32string& line = text_here();
    if (!mask_here().empty() || (line.back() != blank && !at.field->is(behaviour::pushes_out))) return beep();
    line.pop_back();
    line.insert(std::size_t(cursor_.x - at.origin.x), 1, blank);
    store_here();
}

// Up to the row's end; of a date, and of a number that grows from the right, all of it.
void screen_read::scr_cut() {
    const located_field at = here();
    if (at.field->kind == field_kind::sub_form) return;
    const bool whole = at.field->kind == field_kind::date || at.field->kind == field_kind::right_entry;
    // Has to come before text_here, so that an entry from the right is finished when its row is
    // taken as text.
    scr_right_entry_end();
    std::u32string& line = text_here();
    const auto from = whole ? 0 : std::size_t(cursor_.x - at.origin.x);
    const std::u32string_view cut = std::u32string_view(line).substr(from);
    // The text of an item is padded to the field's width; that padding is not part of what was
    // cut. In a character field trailing blanks are contents and stay.
    ed_cut_off = at.field->has_items() ? rt_trim_blanks(cut) : cut;
    latest_cut = {ed_cut_off, {}};
    if (at.field->is_numeric()) latest_cut.number = scr_typed_number(ed_cut_off, at.field->type);
    // A date is kept as its day number, so it can be pasted into a date field with another
    // pattern.
    if (at.field->kind == field_kind::date)
        if (const auto day = scr_typed_date(ed_cut_off, scr_date_pattern(at.field->type))) latest_cut.number = *day;
    std::fill(line.begin() + std::ptrdiff_t(from), line.end(), blank);
    // `line` refers into this item, so it must not be used after this.
    if (whole) at.field->items[std::size_t(row())] = {};
    store_here();
    if (whole)
        scr_set_cursor(at.field->kind == field_kind::date ? point{at.origin.x, cursor_.y}
                                                          : point{right_entry_column(at), cursor_.y});
}

// Takes one of two ways: a day number or a number for entry from the right replaces the item as a
// whole, wherever the cursor is in it. Everything else goes in as text from the cursor on and is
// read later by scr_validate.
void screen_read::scr_paste() {
    const located_field at = here();
    const bool is_number = at.field->is_numeric();
    const auto number = cut_number(at.field->type);
    if (at.field->kind == field_kind::sub_form || (is_number && !number)) return beep();
    const bool is_day = number && *number >= 0 && *number <= last_day_number && *number == std::floor(*number);
    // A cut number can become a date: 45 from a number field is day 45 here, while 45.5 is no
    // whole day and is pasted as text.
    if (at.field->kind == field_kind::date && is_day && latest_cut.text == ed_cut_off) {
        at.field->items[std::size_t(row())] = {.number = *number};
        return store_here();
    }
    if (at.field->kind == field_kind::right_entry) {
        scr_right_entry_end();
        at.field->items[std::size_t(row())] = {.number = *number};
        // The format is worked out from all items of the field, because one number can change the
        // decimals of the others, and right_entry_column places the cursor by them.
        at.field->numbers = scr_number_format(at.field->items, at.field->type, quad_pp());
        return store_here();
    }
    clear_when_first_typed();
    if (at.field->kind == field_kind::date) cursor_.x = at.origin.x;
    std::u32string& line = text_here();
    const auto start = std::size_t(cursor_.x - at.origin.x);
    // Insert mode alone keeps what stands from the cursor on; otherwise the paste replaces the row
    // up to its end.
    std::u32string rest = insert_ ? line.substr(start) : std::u32string();
    const bool pushes = at.field->is(behaviour::pushes_out);
    while (!rest.empty() && rest.back() == blank) rest.pop_back();
    std::size_t room = line.size() - start;
    // With 8 cells from the cursor on, "abcdef" behind it and 5 characters to paste, 3 cells are
    // left and "abc" stays. Without `pushes_out` all 6 stay and just 2 characters are pasted. The
    // inner minimum keeps the unsigned difference from wrapping when the cut text is longer than
    // the room.
    if (pushes) rest.resize(std::min(rest.size(), room - std::min(room, ed_cut_off.size())));
    room -= rest.size();
    if (room == 0) return beep();
    std::u32string pasted = ed_cut_off.substr(0, room);
    pasted.resize(room, blank);
    line.replace(start, line.npos, pasted + rest);
    store_here();
}

// Of the row at the cursor. True also for what has not been typed, and while digits come in as on a calculator.
bool screen_read::scr_validate(bool store) {
    const located_field at = here();
    // `key_read_` is false until the cursor has first changed fields, so what the form came with
    // is not held against the user.
    if (!key_read_ || !at.field->has_items() || digits_) return true;
    field_item& item = at.field->items[std::size_t(row())];
    if (!item.is_text) return true;
    const std::u32string_view typed = rt_trim_blanks(item.text);
    std::optional<double> value;
    if (at.field->kind == field_kind::date) {
        if (const auto day = scr_typed_date(typed, scr_date_pattern(at.field->type))) value = *day;
    } else if (value = scr_typed_number(typed, at.field->type); value) {
        const auto point_at = std::min(typed.find(scr_class_chars(at.field->type).point), typed.size());
        const auto digits_in = [&](std::u32string_view part) { return int(std::ranges::count_if(part, is_digit)); };
        const std::optional<int> fixed = fixed_decimals(at.field->type);
        // Decimals that the type fixes count even if they were not typed: with two of them
        // "1234.5" has 4 + 2 = 6 digits.
        const int digits = digits_in(typed.substr(0, point_at)) + fixed.value_or(digits_in(typed.substr(point_at)));
        if (digits > quad_pp()) {
            // The row counts as invalid although it is shortened below, so the user sees what is
            // left before it is accepted. This happens without `store`, too.
            value.reset();
            std::u32string fewer = with_fewer_digits(typed, at.field->type, quad_pp());
            fewer.resize(item.text.size(), blank);
            std::u32string& line = text_here();
            // Stores just when the shortening altered the row, so checking the same row again
            // doesn't mark it as changed. `typed` views the text that is replaced here and can't
            // be used afterwards.
            if (std::exchange(line, std::move(fewer)) != line) store_here();
        }
    }
    if (!value || !store) return value.has_value();
    item = {.number = *value};
    if (at.field->is_numeric()) {
        at.field->numbers = scr_number_format(at.field->items, at.field->type, quad_pp());
        scr_fit_numbers(*at.field, quad_pp());
    }
    const bool untouched = untouched_, changed = changed_; // the user changes nothing by this
    store_here();
    untouched_ = untouched;
    changed_ = changed;
    return true;
}

} // namespace zalvor
