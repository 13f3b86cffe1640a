// A form as ⎕SM describes it, outside the workspace: where its fields stand and what they show. It is made again from
// the variable whenever that changes. Places are cells: x counts columns, y rows, from 0.
#pragma once

#include "platform/windows/geometry.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace zalvor {

// Errors that only form screens raise.
namespace err {
enum form_error : std::uint32_t {
    field_contents_rank = 52,
    field_columns = 53,
    field_position = 54,
    field_size = 55,
    field_mismatch = 56,
    field_type = 57,
    field_attributes_rank = 58,
    field_attributes_length = 59,
    full_screen = 60,
};
} // namespace err

// How a field behaves while it is read: the bits of ⎕SM's seventh column.
namespace behaviour {
enum : unsigned {
    reports_exit = 0x1,
    reports_change = 0x2,
    reports_invalid = 0x4, // without it the cursor can't leave while the text makes no sense
    reports_edge = 0x8,
    ends_when_entered = 0x10,
    unreachable = 0x40,
    holds_cursor = 0x80, // a cursor key doesn't lead out of it
    entered_at_start = 0x100,
    read_only = 0x200,
    keeps_highlight = 0x400,
    hides_cursor = 0x800,
    by_rows = 0x1000,     // a table: leaving one of its rows is like leaving the field
    right_entry = 0x2000, // numbers grow from the right, as on a calculator
    skips_when_full = 0x4000,
    pushes_out = 0x8000,
    clears_when_typed = 0x10000,
    all = 0x3FFFF, // may be given; 0x20 and 0x20000 do nothing
};
}

constexpr int upper_case_type = 3, lower_case_type = 4; // of fields whose letters all become capital or small

enum class field_kind { characters, sub_form, number, right_entry, date };

// A cell's colours: bits 0 to 7 are its attribute, the next eight number its background, then come those of its text.
using video = std::uint32_t;

struct field_item { // a row of a field of numbers or dates
    std::u32string text = {};
    double number = 0;
    bool is_text = false;
};

struct number_layout { // one for all rows
    int integer_width = 1, decimals = 0, text_width = 0;
    int fraction_width() const { return decimals == 0 ? 0 : decimals + 1; } // with the point
    int width() const { return std::max(integer_width + fraction_width(), text_width); }
};

struct screen_form;

struct form_field {
    rect area;    // on its form
    point origin; // where the first cell of the contents would lie, shown or not
    int type = 0;
    unsigned behaves = 0;
    field_kind kind = field_kind::characters;
    std::vector<std::u32string> lines;            // of characters, all of one length
    std::vector<field_item> items;                // numbers and dates
    std::vector<video> attributes;                // one for all, or one for each character or item; empty: none
    std::optional<std::int32_t> highlight;        // while it is the current one
    int vertical_group = 0, horizontal_group = 0; // fields of one group scroll together; 0: alone
    number_layout numbers;
    std::unique_ptr<screen_form> inner;

    bool is(unsigned wanted) const { return behaves & wanted; }
    bool is_numeric() const { return kind == field_kind::number || kind == field_kind::right_entry; }
    bool has_items() const { return is_numeric() || kind == field_kind::date; }
    extent contents() const;
};

struct screen_form {
    std::vector<form_field> fields;
    int columns = 0; // of the matrix: what it lacks isn't written back either
    extent reach() const;
};

inline extent form_field::contents() const {
    if (has_items()) return {area.width(), int(items.size())};
    return {lines.empty() ? 0 : int(lines.front().size()), int(lines.size())};
}

inline extent screen_form::reach() const {
    extent all;
    for (const form_field& field : fields)
        all = {std::max(all.width, field.area.right), std::max(all.height, field.area.bottom)};
    return all;
}

using field_path = std::vector<int>; // from ⎕SM through forms within forms, counted from 0

form_field& field_at(screen_form& form, const field_path& path);

} // namespace zalvor
