// ⎕AVU: the 256 characters of ⎕AV, and the way back from a character to its place among them.
#pragma once

#include "memory/regs.h"

#include <array>

namespace zalvor {

// A copy of the tables in force: translations go on undisturbed when the variable changes or moves.
class avu_tables {
    std::array<char32_t, 256> characters_;
    std::array<std::uint8_t, 256> in_order_; // places by ascending character

  public:
    avu_tables();                   // of the current namespace
    explicit avu_tables(held kept); // of another workspace, for reading only; ours where that has none
    char32_t operator[](std::uint8_t place) const { return characters_[place]; }
    std::uint8_t place_of(char32_t c) const; // TRANSLATION ERROR for a character that has none
};

// What the variable holds for the value in reg.right, or its default when that is empty.
held avu_new_value();

// The setting FORCE_AVU3 is the code point of a character. Each ⎕AVU that lacks this character gets it at place 3,
// instead of the carriage return.
void avu_force3_all();

} // namespace zalvor
