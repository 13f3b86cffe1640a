// Idioms: phrases that are common enough to be worth a routine of their own. An idiom's number is given for good, since
// the markers in saved lines and compiled functions hold it; as a function code it is first_idiom + the number.
#pragma once

#include <array>
#include <cstdint>
#include <string_view>

namespace zalvor {

enum class idiom : std::uint8_t {
    rank_of_shape,
    slash_iota,
    slash_iota_rho,
    pick_each_enclose,
    sink,
    left,
    right,
    pair,
    zero,
    zero_each,
    join,
    upper_right_pick,
    upper_right_take,
    lower_right_pick,
    lower_right_take,
    zero_shape,
    zero_rank,
    zero_depth,
    split_trans_mix = 19,
    split_trans_first,
    leading_ones,
    leading_blanks = 23,
    matrix_iota = 25,
    no_blank_split,
    no_trailing_blank_split,
    mask_leading_blanks,
    trim_by_mask,
    trim_by_count,
    depth_one = 36,
    depth_zero_or_one,
    null,
    non_null,
    rows_pick,
    rows_take,
    append,
    sort_up_vector,
    sort_down_vector,
    sort_up_matrix,
    sort_down_matrix,
    append_first,
    join_first,
    euler = 51,
    left_slash,
    right_slash,
    left_slash_bar,
    right_slash_bar,
    first_axis_empty,
    first_axis_not_empty,
    round,
    rank_tally,
    chop,
    sort_up_cells,
    sort_down_cells,
};
constexpr unsigned idiom_count = 63;

// What the phrase is. The numbers are ten times what ⎕NC says of such a function, 3.2 or 3.3, and of what is none, ¯1:
// in ⍴⍴x, say, two functions are applied one after the other.
enum class idiom_form : std::int32_t { functions = -10, direct_function = 32, derived_function = 33 };

// Where the scanner marks the phrase. The marker follows its tokens; of a direct function, those between the braces.
enum class idiom_use : std::uint8_t {
    unmarked, // as quick where it is written out, or known to its operator
    monadic,
    dyadic,
    ambivalent,
    body,
};

struct idiom_row {
    std::u16string_view text; // none: the number is retired
    const char* monitor_name;
    idiom_form form;
    idiom_use use;
};
extern const std::array<idiom_row, idiom_count> idiom_rows;
const idiom_row& sysfn_idiom_row(unsigned number); // NONCE ERROR beyond the table

// What the token at `code`, to the left of a phrase, is to the phrase, as far as the token alone can tell.
enum class phrase_neighbour { no_argument, name, argument_or_function, takes_operand };
phrase_neighbour tok_phrase_neighbour(const std::uint8_t* code);
bool idiom_suits(idiom_use use, phrase_neighbour left); // true for a name: what it stands for is known only later

} // namespace zalvor
