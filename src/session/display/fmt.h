// Formatting by a left argument: the phrases of ⎕FMT, and the fields that they and dyadic ⍕ write.
#pragma once

#include "codes/action.h"
#include "memory/values/acc.h"

#include <string>
#include <string_view>
#include <vector>

namespace zalvor {

struct fmt_symbols {
    char32_t digit = U'9', digit_or_blank = U'Z', overflow = U'*', point = U'.', separator = U',', insignificant = U'_',
             zero = U'0', blank = U' ';
};

// One phrase of a specification: a field for data, a text, or a move of the position.
struct fmt_phrase {
    enum kind : char {
        text = 0,
        characters = 'A',
        exponent = 'E',
        fixed = 'F',
        pattern = 'G',
        integer = 'I',
        to = 'T',
        move = 'X'
    };
    struct substitute {
        decimal_value value;
        std::u32string text;
    };

    char code = text;
    int width = 0, decimals = 0;
    bool blank_zero = false, separated = false, left_justified = false, zero_filled = false; // B C L Z
    int scale = 0;                                                                           // K
    std::vector<substitute> substitutes;                                                     // O
    std::u32string chars;                         // of a text, or the pattern of G
    std::u32string negative_left, negative_right; // M N
    std::u32string positive_left, positive_right; // P Q
    std::u32string background;                    // R
    fmt_symbols symbols;                          // S

    int significant = 16;      // digits that the current representation holds
    decimal_value tolerance{}; // for substitutes

    bool is_data() const { return code != text && code != to && code != move; }
    bool wants_decimal() const { return scale != 0 || !substitutes.empty(); }
};

// What a field shows.
struct fmt_value {
    enum kind : char { character, integer, real, decimal } kind;
    union {
        char32_t c;
        std::int32_t i;
        double x;
        decimal_value d;
    };
    static fmt_value of(char32_t c) {
        fmt_value v{character, {}};
        v.c = c;
        return v;
    }
    static fmt_value of(std::int32_t i) {
        fmt_value v{integer, {}};
        v.i = i;
        return v;
    }
    static fmt_value of(double x) {
        fmt_value v{real, {}};
        v.x = x;
        return v;
    }
    static fmt_value of(decimal_value d) {
        fmt_value v{decimal, {}};
        v.d = d;
        return v;
    }
};
fmt_value fmt_value_at(const pocket* array, word index); // DOMAIN ERROR for what no field can show
decimal_value fmt_as_decimal(const fmt_value& v);

void fmt_adopt_representation(fmt_phrase& phrase); // ⎕FR and the tolerance in force
void fmt_write_field(const fmt_phrase& phrase, const fmt_value& value, char32_t* field); // phrase.width characters

action fmt_quad_fmt();                             // ⎕FMT: reg.left is empty for the monadic form
action fmt_dyadic_format();                        // widths and precisions ⍕ numbers
held disp_format_each_vector(const slot& numbers); // ⍕¨ of a simple numeric vector

} // namespace zalvor
