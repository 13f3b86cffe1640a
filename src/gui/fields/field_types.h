// Fields with a FieldType: how a number is shown as a number, an amount, a date or a time, and how it is read back.
// Dates are day numbers, times the seconds since midnight. Nothing here knows objects or windows.
#pragma once

#include "gui/classes/gui_choices.h"
#include "syntax/numeric.h"

#include <optional>
#include <string>

namespace zalvor {

struct field_format {
    gui_field_type type = gui_field_type::none;
    int decimals = -1; // negative: as many as are needed
    bool valid_if_empty = true;
    std::u32string specification = {}; // for ⎕FMT, in place of the type's own way
    bool is_typed = false; // by the user: whatever says one thing clearly is read, and nothing in it is passed over

    field_contents contents() const { return gui_field_contents(type); }
    bool holds_number() const { return contents() != field_contents::text; }
    bool is_amount() const { return contents() == field_contents::number || contents() == field_contents::money; }
    bool holds_date() const { return contents() == field_contents::date; }
    int working_decimals() const; // the currency's for money; else `decimals`, or if negative as many as there can be
    field_format plain() const;   // in which it is edited
};

// Nothing: it cannot be shown like this. Moves the heap.
std::optional<std::u32string> ctl_field_format_value(const num_record& value, const field_format& format);

// As older files have it, if they were saved where no locale was chosen.
std::optional<std::u32string> ctl_date_without_century(const num_record& value);

enum class field_text { invalid, valid, empty }; // empty: and that is allowed
field_text ctl_validate_field(std::u32string_view text, const field_format& format, num_record& value);

std::u32string ctl_typed_marks(); // that may part the groups of a number

num_record ctl_field_number(const slot& single); // DOMAIN ERROR for what is no number
held pock_from_number_desc(const num_record& value);

} // namespace zalvor
