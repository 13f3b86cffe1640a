// Structural functions of short vectors: whole runs of items change places, without the preparations that arrays of any
// rank need. Null: the arguments are not so simple, or it is an error; nothing has happened.
// Any other answer has one reference for the caller.
#pragma once

#include "codes/token_codes.h"
#include "memory/regs.h"

namespace zalvor {

constexpr bool vec_has(unsigned function) { // whether it is worth a call of vec_apply
    switch (function) {
    case token::comma:
    case token::up:
    case token::down:
    case token::reverse:
    case token::reverse_first:
    case token::slash:
    case token::slash_first: return true;
    default: return false;
    }
}

pocket* vec_apply(unsigned function, const held& vector);                      // ⌽
pocket* vec_apply(unsigned function, const held& left, const held& right);     // x,y and bits/y
pocket* vec_apply(unsigned function, std::int32_t number, const held& vector); // n,y n↑y n↓y n⌽y
pocket* vec_fill(std::int32_t count, std::int32_t number);                     // n⍴number
pocket* vec_append(const held& vector, std::int32_t number);                   // x,n

} // namespace zalvor
