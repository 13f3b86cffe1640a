// Numbers that are typed as on a calculator: the digits stand at the right edge and move to the left.
#include "gui/screens/form/field_numbers.h"
#include "gui/screens/reading/screen_read.h"

#include "spaces/sysvars/quadvar.h"
#include "syntax/numeric.h"

namespace zalvor {

// The text takes '.' whatever point sign the field shows, and a 0 fills each part not typed yet:
// minus and fractions 5 give "-0.50", no digits at all "0.0".
double typed_digits::value() const {
    std::string text = minus ? "-" : "";
    text.append(integers.begin(), integers.end()).append(integers.empty() ? "0." : ".");
    text.append(fractions.begin(), fractions.end()) += '0';
    int error = 0;
    return text_to_float(text, error);
}

std::u32string typed_digits::text(int type) const {
    constexpr std::size_t in_a_group = 3;
    const number_signs signs = scr_class_chars(type);
    std::u32string shown = minus ? U"-" : U"";
    for (std::size_t i = 0; i < integers.size(); ++i) {
        // A group sign goes before a digit when a multiple of three digits is left: in 1234567
        // before the 2 (six left) and the 5 (three left).
        if (signs.group != 0 && i != 0 && (integers.size() - i) % in_a_group == 0) shown += signs.group;
        shown += integers[i];
    }
    if (point) shown += signs.point;
    return shown + fractions;
}

// Works on the copy `next` and stores it only after the checks, so a key that is turned down
// leaves number and field as they were.
outcome screen_read::scr_right_entry_key(char32_t c) {
    const located_field at = here();
    const std::optional<int> fixed = fixed_decimals(at.field->type);
    const bool begins = !digits_, is_point = c == scr_class_chars(at.field->type).point;
    typed_digits next = digits_.value_or(typed_digits());
    // Beeps here and returns done, since refused means at the end of this method that the field is
    // full.
    if (c == '-' && !begins) {
        beep();
        return outcome::done;
    }
    if (c == '-')
        next.minus = true;
    else if (is_point && !next.point)
        next.point = true;
    else if (!is_point)
        (next.point ? next.fractions : next.integers) += c;
    else {
        beep();
        return outcome::done;
    }

    // With quad_pp() 10 and 2 fixed decimals, 8 digits may stand before the point. The width
    // counts minus, point and group signs too.
    const int most = quad_pp() - fixed.value_or(0), width = at.area.width();
    const int decimals = int(next.fractions.size());
    const bool too_long = next.count() > quad_pp() || int(next.text(at.field->type).size()) > width;
    const bool breaks_type =
        fixed && ((next.point && *fixed == 0) || decimals > *fixed || int(next.integers.size()) > most);
    if (too_long || breaks_type) {
        beep();
        return outcome::done;
    }
    digits_ = std::move(next);
    scr_right_entry_apply();
    const bool is_full =
        int(digits_->text(at.field->type).size()) == width || (fixed && *fixed > 0 && decimals == *fixed);
    return is_full ? outcome::refused : outcome::done; // refused: the cursor may go on to the next field
}

void screen_read::scr_right_entry_apply() {
    const located_field at = here();
    form_field& field = *at.field;
    field.items[std::size_t(row())] = {.number = digits_->value()};
    field.numbers = scr_number_format(field.items, field.type, quad_pp());
    if (!fixed_decimals(field.type)) // zeros at the end show too
        field.numbers.decimals = std::max(field.numbers.decimals, int(digits_->fractions.size()));
    // Stored before the cursor is set: the column is worked out from the field as it is now.
    store_here();
    scr_set_cursor({right_entry_column(here()), cursor_.y});
}

void screen_read::scr_delete_right_entry() {
    const located_field at = here();
    if (!digits_) { // what stands there counts as typed
        digits_.emplace();
        const char32_t point = scr_class_chars(at.field->type).point;
        // Group signs are passed over: "-1,234.5" becomes minus, 1234 and 5.
        for (const char32_t c : scr_item_as_text(*at.field, std::size_t(row()))) {
            if (c == '-') digits_->minus = true;
            if (c == point) digits_->point = true;
            if (c >= '0' && c <= '9') (digits_->point ? digits_->fractions : digits_->integers) += c;
        }
    }
    std::u32string& last = digits_->point ? digits_->fractions : digits_->integers;
    if (!last.empty()) last.pop_back();
    // The point goes with the last decimal: 1.5 becomes 1, not "1.".
    if (last.empty()) digits_->point = false;
    // -5 loses its minus with the 5, but -0.05 becomes -0.0 and keeps it, as decimals are still
    // there.
    if (digits_->value() == 0 && digits_->fractions.empty()) digits_->minus = false;
    scr_right_entry_apply();
}

void screen_read::scr_right_entry_end() {
    // With no entry open nothing happens, so `leave` can call this for any kind of field.
    if (!digits_) return;
    digits_.reset();
    form_field& field = *here().field;
    field.numbers = scr_number_format(field.items, field.type, quad_pp());
    scr_fit_numbers(field, quad_pp());
}

} // namespace zalvor
