// Recognising idioms such as ⍴⍴ while a line is scanned: a marker goes behind their tokens. The latest tokens are
// remembered as they were spelt, and compared with the idioms' texts from the end.
#pragma once

#include "codes/idiom_rows.h"

#include <optional>
#include <string_view>

namespace zalvor {

class idiom_cursor {
  public:
    struct found {
        unsigned number;
        std::size_t start; // of the first token that the marker stands for
    };

    // Each token in turn, with the offset of its first byte in the tokenised line. The spelling is not copied.
    void feed(std::u32string_view spelling, std::size_t start) { latest_[fed_++ % remembered] = {spelling, start}; }
    void reset() { fed_ = 0; }

    std::optional<found> longest_idiom() const; // of those that get a marker (idiom_use) and end with the latest token

  private:
    static constexpr unsigned remembered = 32; // more than the longest idiom has
    struct token_text {
        std::u32string_view spelling;
        std::size_t start;
    };
    token_text latest_[remembered];
    std::size_t fed_ = 0;

    const token_text& back(std::size_t n) const { return latest_[(fed_ - n) % remembered]; }
    std::size_t tokens_that_spell(std::u16string_view text) const;
};

} // namespace zalvor
