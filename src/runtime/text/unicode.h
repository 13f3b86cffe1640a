// What characters are: general categories, and the 256 characters of the atomic vector, in which 8-bit text of old data
// and of tokenised lines is written.
#pragma once

#include <cstdint>

namespace zalvor {

constexpr bool is_digit(char32_t c) { return c >= U'0' && c <= U'9'; }

enum class uc_category : std::uint8_t {
    unassigned,
    Lu,
    Ll,
    Lt,
    Lm = 5, // unicode_categories.inc has no 4
    Lo,
    Mn,
    Mc,
    Me,
    Nd,
    Nl,
    No,
    Pc,
    Pd,
    Ps,
    Pe,
    Pi,
    Pf,
    Po,
    Sm,
    Sc,
    Sk,
    So,
    Zs,
    Zl,
    Zp,
    Cc,
    Cf,
    Cs,
    Co,
};
uc_category uc_general_category(char32_t c);
bool uc_is_letter(char32_t c);

extern const char16_t uc_atomic_vector[256];

} // namespace zalvor
