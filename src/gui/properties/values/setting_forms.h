// The forms of those properties that lie in gui_settings. A form reads a value into one or more fields, and shows
// them again.
#pragma once

#include "gui/objects/gui_settings.h"
#include "gui/properties/values/colour_values.h"
#include "gui/properties/values/keyword_lists.h"
#include "gui/properties/values/value_makers.h"
#include "gui/properties/values/value_readers.h"
#include "memory/values/unshare.h"
#include "spaces/sysvars/quadvar.h"

#include <cmath>
#include <numbers>

namespace zalvor::form {

struct boolean {
    static void read(const slot& value, bool& field) { field = gui_read_bool(value); }
    static held show(bool field) { return pock_bool(field); }
};

// The bounds are part of the type, so a range error arises while reading. They must fit the type
// of the field, which may be narrower than the number read.
template <std::int32_t Low, std::int32_t High> struct whole {
    static void read(const slot& value, auto& field) { field = gui_read_int32(value, Low, High); }
    static held show(std::int32_t field) { return pock_from_int(field); }
};
using int16 = whole<INT16_MIN, INT16_MAX>;
using int32 = whole<INT32_MIN, INT32_MAX>;
using count16 = whole<0, INT16_MAX>;
using count32 = whole<0, INT32_MAX>;
using positive16 = whole<1, INT16_MAX>;
using day = whole<earliest_day, INT32_MAX>;

struct real {
    static void read(const slot& value, double& field) { field = gui_read_double(value); }
    static held show(double field) { return pock_from_float(field); }
};

// Reads as a real does, but refuses magnitudes above 32767 with a limit error.
struct small_real : real {
    static void read(const slot& value, double& field) {
        real::read(value, field);
        gui_require(std::abs(field) <= INT16_MAX, err::limit);
    }
};

struct milliseconds : real {
    static void read(const slot& value, double& field) {
        real::read(value, field);
        gui_require(field >= 0);
        // Too large a number gets a different error from a negative one: the most that fits is
        // 4294967295, an unsigned 32-bit count.
        gui_require(field <= UINT32_MAX, err::nonce);
    }
};

struct radians { // kept in tenths of a degree
    static constexpr double tenths = 1800 / std::numbers::pi;
    static void read(const slot& value, std::int32_t& field) {
        constexpr double slack = 1 + 1e-12; // so that what was shown reads as the same again
        // Truncates towards zero: 1 radian is 572.96 tenths and is kept as 572. A shown angle may
        // come back a hair below its whole number, such as 899.9999999999999 for 900, and would
        // lose a tenth without the slack. Being a factor, the slack also works for negative
        // angles.
        field = acc_float_to_int32(std::trunc(gui_read_double(value) * tenths * slack));
    }
    static held show(std::int32_t field) { return pock_from_float(field / tenths); }
};

struct coordinate { // an empty one is not given
    static void read(const slot& value, float& field) {
        // An empty value passes whatever its rank; anything else must be a scalar, so a vector of
        // one number is a rank error.
        gui_require(gui_is_empty(value.value) || gui_rank_of(value.value) == 0, err::rank);
        const double number = gui_is_empty(value.value) ? coordinate_not_given : gui_read_double(value);
        // coordinate_not_given is the top of the range as well as the mark for an empty value. A
        // number equal to it therefore counts as not given.
        gui_require(number <= coordinate_not_given);
        gui_require(number >= -INT16_MAX, err::limit);
        field = float(number);
    }
    static held show(float field) {
        return field >= coordinate_not_given ? pock_empty_numeric() : pock_from_float(field);
    }
};

// The sign is tested after the coordinate has been read, so -5 passes there and is refused here.
struct length : coordinate {
    static void read(const slot& value, float& field) {
        coordinate::read(value, field);
        gui_require(field >= 0);
    }
};

// Shows -1 for a coordinate that isn't given, where coordinate shows an empty vector.
struct icon_coordinate : small_real {
    static held show(double field) { return pock_from_float(field >= coordinate_not_given ? -1 : field); }
};

template <class Whole> struct index { // kept as if ⎕IO were 0
    static void read(const slot& value, std::int32_t& field) {
        Whole::read(value, field);
        // Keeps the subtraction in range: with ⎕IO 1, INT32_MIN - 1 would overflow.
        gui_require(field != INT32_MIN);
        field -= quad_io();
    }
    // ⎕IO is read again here, so a field of 2 shows as 3 under ⎕IO 1 and as 2 under ⎕IO 0. The sum
    // is made in 64 bits because INT32_MAX + 1 doesn't fit in 32.
    static held show(std::int32_t field) { return pock_from_i64_as_float(std::int64_t(field) + quad_io()); }
};

template <class Whole> struct or_empty {
    static void read(const slot& value, std::int32_t& field) {
        // Set first, so an empty value overwrites an earlier number. This is the difference from
        // unless_empty, which keeps it.
        field = number_not_given;
        if (!gui_is_empty(value.value)) Whole::read(value, field);
    }
    static held show(std::int32_t field) {
        return field == number_not_given ? pock_empty_numeric() : Whole::show(field);
    }
};

template <class Form> struct unless_empty : Form { // which changes nothing
    static void read(const slot& value, auto& field) {
        if (!gui_is_empty(value.value)) Form::read(value, field);
    }
};

template <class Form> struct noted { // the first field tells that the others were given
    static void read(const slot& value, bool& given, auto&... fields) {
        Form::read(value, fields...);
        // Comes after the read, so that a value refused with an error isn't noted as given.
        given = true;
    }
    static held show(bool, const auto&... fields) { return Form::show(fields...); }
};

struct character {
    static void read(const slot& value, char16_t& field) { field = gui_read_char_code(value); }
    // A zero code stands for no character and shows as empty text.
    static held show(char16_t field) { return field ? pock_char(field) : pock_empty_text(); }
};

struct narrow_character : character { // the field keeps a byte
    // Keeps the low eight bits of the code: 0x20AC is stored as 0xAC.
    static void read(const slot& value, char16_t& field) { field = gui_read_char_code(value) & UINT8_MAX; }
};

struct colour {
    static void read(const slot& value, colour_spec& field) { field = gui_parse_colour(value); }
    static held show(colour_spec field) { return gui_colour_value(field); }
};

// The list is a template argument, so each list makes a form of its own. The field holds the code
// and not the text, so the case in which a word was written is lost.
template <const keyword_list& Words> struct keyword {
    template <class Code> static void read(const slot& value, Code& field) { field = Code(Words.parse(value.value)); }
    static held show(auto field) { return pock_from_wstr(Words.name_of(int(field))); }
};

// The class comes along as an extra argument because it decides which styles are allowed, so it
// must be known before the style is read.
struct class_style {
    static void read(const slot& value, gui_class of, gui_style& field) { field = gui_parse_style(of, value.value); }
    static held show(gui_class, gui_style field) { return keyword<gui_style_names>::show(field); }
};

struct cell_selection {
    static void read(const slot& value, std::uint16_t& field) { field = gui_parse_cell_select(value); }
    static held show(std::uint16_t field) { return gui_cell_select_names(field); }
};

// A vector with a form and a field for each item. Those beyond the fewest may be left out.
template <word Fewest, class... Item> struct items {
    static void read(const slot& value, auto&... fields) {
        gui_require_items(value.value, Fewest, sizeof...(Item));
        const word count = gui_count_of(value.value);
        // The comma fold runs from left to right, so next pairs item and field in order. Fields
        // beyond the count keep what they had, and if an item is refused, those before it have
        // already been written.
        word next = 0;
        ((next < count ? Item::read(temp_entry{pock_item_at(value, next++)}, fields) : void()), ...);
    }
    // Shows every field, also those that the value left out when it was read.
    static held show(const auto&... fields) {
        temp_entry vector{pock_strand([&] { return Item::show(fields); }...)};
        pock_simplify(vector);
        return vector.give();
    }
};
// Needs exactly two items, whereas up_to_two below also takes one or none and then leaves the
// other fields alone.
template <class First, class Second = First> using pair = items<2, First, Second>;
template <class Item> using up_to_two = items<0, Item, Item>;

using key_and_shift = pair<whole<0, UINT8_MAX>, whole<0, 7>>; // its number, and the sum of Shift 1, Ctrl 2 and Alt 4

struct attachments {
    using vertical = keyword<vertical_attach_words>;
    using horizontal = keyword<horizontal_attach_words>;
    using edges = items<4, vertical, horizontal, vertical, horizontal>;
    // All four edges must be given, as the fewest is 4. The order of the forms in edges is the
    // order of the field's elements.
    static void read(const slot& value, auto& field) { edges::read(value, field[0], field[1], field[2], field[3]); }
    static held show(const auto& field) { return edges::show(field[0], field[1], field[2], field[3]); }
};

} // namespace zalvor::form
