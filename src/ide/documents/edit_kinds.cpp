/*
 * Describes the kinds of edited objects in two tables and finds the row of a kind from its bit.
 * Both tables follow the same order, so a new kind needs its row at the same place in each. The
 * search by sign goes the other way, from a row back to the bit.
 */
#include "ide/documents/edit_kinds.h"

#include <algorithm>
#include <bit>
#include <iterator>

namespace zalvor {

namespace {

// Bits of gutter_column. There is no column 4, so text_only shows none.
constexpr unsigned text_only = 0x10, function_margins = 0xBA, script_margins = 0x1FA;

// In the order of their bits, behind the unknown kind.
constexpr edit_kind_row rows[] = {
    {U"Unknown", U'?', 0, 0},
    {U"Function", U'∇', U'∇', function_margins},
    {U"Character Array", U'-', U'-', text_only},
    {U"Numeric Array", U'~', 0, text_only},
    {U"Mixed Array", U'+', 0, text_only},
    {U"Nested Array", U'∊', U'∊', text_only},
    {U"OR", U'∇', 0, text_only},
    {U"Native File", U'$', 0, text_only},
    {U"Character Vector", U'→', U'→', text_only},
    {U"Namespace", U'⍟', U'⍟', script_margins},
    {U"Class", U'○', U'○', script_margins},
    {U"Interface", U'∘', U'∘', script_margins},
    {U"Session", 0, 0, 0},
    {U"Function Signature", 0, 0, text_only},
    {U"Source File", 0, 0, 0},
    {U"Multiple Objects", 0, 0, script_margins},
    {U"Executable Script", 0, 0, script_margins},
};

// The width of the number is the row: 0 gives row 0, 1 gives 1, 4 gives 3. The kind must be a
// single bit; a set would get the row of its highest one.
std::size_t row_of(source_kind kind) { return std::size_t(std::bit_width(unsigned(kind))); }

// The size is taken from rows, so a row forgotten here would be filled with zeros, which stand for
// the background of the session.
constexpr struct { // numbers of colour_class
    std::uint8_t editable, view_only;
} backgrounds[std::size(rows)] = {
    {0x00, 0x00}, {0xFE, 0xF8}, {0xEC, 0xED}, {0xEE, 0xEF}, {0xF0, 0xF1}, {0xF2, 0xF3},
    {0xF4, 0xF5}, {0xF7, 0xF8}, {0xE8, 0xE9}, {0xFE, 0xF8}, {0xFE, 0xF8}, {0xFE, 0xF8},
    {0x00, 0x00}, {0xF8, 0xF8}, {0xFE, 0xF8}, {0xFE, 0xF8}, {0xFE, 0xF8},
};

} // namespace

const edit_kind_row& ed_kind_row(source_kind kind) { return rows[row_of(kind)]; }

std::optional<source_kind> ed_kind_chosen_by(char32_t sign) {
    // The test for 0 is needed because 0 marks rows that can't be chosen, and would otherwise
    // match the first of them.
    const auto row = std::find_if(std::begin(rows), std::end(rows),
                                  [sign](const edit_kind_row& one) { return sign != 0 && one.chooser == sign; });
    if (row == std::end(rows)) return {};
    // Reverses row_of: row 3 gives 1 << 2, which is 4. Row 0 would shift by -1, but it has no
    // chooser and so can't be found.
    return source_kind(1 << (row - std::begin(rows) - 1));
}

int ed_background_element(source_kind kind, bool view_only) {
    const auto& row = backgrounds[row_of(kind)];
    return view_only ? row.view_only : row.editable;
}

} // namespace zalvor
