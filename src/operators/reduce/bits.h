// Scalar functions over runs of booleans. f/ of a run is settled by its first decisive item: the left argument that f
// answers without a look at the right one. = and ≠ have none; they count the ones.
#pragma once

#include "codes/token_codes.h"
#include "memory/pocket.h"

namespace zalvor {

// Bit 3 f(0,0), 2 f(0,1), 1 f(1,0), 0 f(1,1). 0 for functions whose results need not be booleans.
constexpr unsigned op_truth_table(unsigned function) {
    switch (function) {
    case token::times:
    case token::floor:
    case token::and_: return 0b0001;
    case token::ceiling:
    case token::or_: return 0b0111;
    case token::power:
    case token::greater_equal: return 0b1011;
    case token::stile:
    case token::less: return 0b0100;
    case token::factorial:
    case token::less_equal: return 0b1101;
    case token::nor: return 0b1000;
    case token::nand: return 0b1110;
    case token::equal: return 0b1001;
    case token::greater: return 0b0010;
    case token::not_equal: return 0b0110;
    default: return 0;
    }
}

class bit_fold {
  public:
    explicit constexpr bit_fold(unsigned truth_table) : truth(truth_table) {}

    bool reduce(const std::uint8_t* bits, word first, word count) const;                 // of at least one item
    void scan(std::uint8_t* out, const std::uint8_t* bits, word rows, word count) const; // of each row
    void reduce_rows(std::uint8_t* out, const std::uint8_t* bits, word rows, word count) const;

    // Down the columns of several matrices, by combining whole rows; where that suits them.
    bool suits_columns(word rows, word columns) const;
    void reduce_columns(std::uint8_t* out, const std::uint8_t* bits, word blocks, word rows, word columns) const;
    bool suits_column_scan(word columns) const { return associates() && columns >= wide_row; }
    void scan_columns(std::uint8_t* out, const std::uint8_t* bits, word blocks, word rows, word columns) const;

  private:
    static constexpr word wide_row = 64;
    unsigned truth;

    constexpr bool apply(bool left, bool right) const { return truth >> (3 - 2 * left - right) & 1; }
    constexpr bool counts_ones() const { return truth == 0b0110 || truth == 0b1001; }
    constexpr bool all_or_any() const {
        return truth == op_truth_table(token::and_) || truth == op_truth_table(token::or_);
    }
    constexpr bool associates() const { return counts_ones() || all_or_any(); }
    constexpr bool identity() const { return apply(true, false) == false; } // of those that associate
    constexpr bool decisive() const { return apply(true, false) == apply(true, true); }
    constexpr bool alternates() const { return apply(!decisive(), false); } // items before the decisive one complement
};

} // namespace zalvor
