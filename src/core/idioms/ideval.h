// The routines of the idioms. Each finds an array in the right-argument register, and in the left one the left
// argument or nothing. It leaves its answer in the result register, or changes nothing and answers false.
#pragma once

#include "arrays/search/grade.h"

namespace zalvor {

inline std::uint8_t idiom_tuning_switches = 0; // for tests; the lowest bit: leading blanks are counted in floats

// Shapes, depths and corners.
bool idiom_rank_of_shape();              // ⍴⍴
bool idiom_rank_tally();                 // ≢⍴
bool idiom_zero_shape();                 // 0=⍴
bool idiom_zero_rank();                  // 0=⍴⍴
bool idiom_zero_depth();                 // 0=≡
bool idiom_depth_one();                  // 1=≡
bool idiom_depth_zero_or_one();          // 1=≡,
bool idiom_null(bool empty);             // 0∊⍴ and ~0∊⍴: the answer for an array that is empty
bool idiom_first_axis_empty(bool empty); // 0=⊃⍴ and 0≠⊃⍴, likewise

enum class first_glyph { disclose, up };         // which of the two must mean first; the other one then means mix
bool idiom_upper_right(first_glyph first);       // ⊃⌽
bool idiom_lower_right(first_glyph first);       // ⊃⌽,
bool idiom_first_lengths(first_glyph first);     // ⊃∘⍴¨
bool idiom_transpose_vectors(first_glyph first); // ↓⍉↑

// Of the arguments as they are.
bool idiom_sink();  // {}
bool idiom_left();  // {⍺}
bool idiom_right(); // {⍵}
bool idiom_pair();  // {⍺⍵}
bool idiom_zero();  // {0}

// Selections and arithmetic.
bool idiom_slash_iota();        // ⍺/⍳⍵
bool idiom_slash_iota_rho();    // ⍺/⍳⍴⍵
bool idiom_pick_each_enclose(); // ⍺⊃¨⊂⍵
bool idiom_matrix_iota();       // {(↓⍺)⍳↓⍵}
bool idiom_round();             // ⌊0.5+
bool idiom_euler();             // *○
constexpr unsigned any_rank = 0;
bool idiom_sort(grade_direction direction, unsigned rank); // {⍵[⍋⍵]} and the like

// Whether a phrase may wait for its left argument: asked while only the right one is there. ⍺/⍳⍵ may if ⍳ accepts ⍵,
// since an error of ⍳ has to come before ⍺ is evaluated.
bool idiom_is_count();    // ⍺/⍳⍵
bool idiom_is_vector();   // ⍺/⍳⍴⍵ and ⍺⊃¨⊂⍵
bool idiom_suits_euler(); // ⍺*○⍵

// Leading ones and blanks.
bool idiom_leading_ones();        // +/∧\⍵
bool idiom_leading_blanks();      // +/∧\' '=⍵
bool idiom_mask_leading_blanks(); // ∧\' '=⍵
bool idiom_trim_leading_blanks(); // {(∨\' '≠⍵)/⍵}
enum class dropped_blanks { all, trailing };
bool idiom_split_rows(dropped_blanks which); // ~∘' '¨↓⍵

} // namespace zalvor
