// Finds idioms in source that is shown, not run. All rows of codes/idiom_rows.h count, also the `unmarked`
// ones, to which the tokeniser gives no mark.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <optional>

namespace zalvor {

class idiom_tracker {
  public:
    void feed(char16_t symbol, std::size_t token_start); // one character of a token that starts there
    void reset() { count_ = 0; }

    std::optional<std::size_t> completed() const; // where the idiom starts that ends with the latest symbol

    static constexpr char16_t half = u'Á'; // the number 0.5 as one symbol

  private:
    struct partial_match {
        std::uint16_t node;
        std::size_t start;
    };
    // At most 3 go on at once, which leaves room for one that begins. After {(+/ they stand at {(+/ and +/ and /
    std::array<partial_match, 4> matches_;
    std::uint8_t count_ = 0;
};

} // namespace zalvor
