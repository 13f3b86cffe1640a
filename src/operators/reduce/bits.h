// Scalar functions over runs of booleans. f/ of a run is settled by its first decisive item: the left argument that f
// answers without a look at the right one. = and ≠ have none; they count the ones.
#pragma once

#include "scalar/scal.h"

namespace zalvor {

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
    word apply_to_words(word left, word right) const; // bit by bit
    constexpr bool counts_ones() const { return truth == 0b0110 || truth == 0b1001; }
    constexpr bool all_or_any() const {
        return truth == scal_truth_table(token::and_) || truth == scal_truth_table(token::or_);
    }
    constexpr bool associates() const { return counts_ones() || all_or_any(); }
    constexpr bool identity() const { return apply(true, false) == false; } // of those that associate
    constexpr bool decisive() const { return apply(true, false) == apply(true, true); }
    // Whether each item before the decisive one complements what follows: 1⍲x is ~x.
    constexpr bool alternates() const { return apply(!decisive(), false); }
};

} // namespace zalvor
