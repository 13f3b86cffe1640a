// ⎕CSV: text in records of fields, delimited or of fixed widths. What its reader and its writer share.
#pragma once

#include "codes/action.h"
#include "codes/err.h"
#include "data/text/number_text.h"
#include "data/text/utf8_text.h"

#include <vector>

namespace zalvor {

enum class csv_layout { matrix, mixed_columns, columns };

struct csv_options {
    static constexpr char32_t none = 0x7FFFFFFF; // no text holds it

    csv_layout layout = csv_layout::matrix;
    char32_t separator = U',', quote = U'"', escape = none;
    std::vector<word> widths;
    number_marks marks;
    bool trim = true, ragged = false, double_quote = true, overwrite = false;
    double fill = 0;
    word records = ~word(0); // the header is one of them
    line_ending ending = line_ending::crlf;

    static bool is_wide_blank(char32_t c);
    bool csv_is_blank(char32_t c) const {
        return (c < 0x80 ? c == ' ' || c == '\t' : is_wide_blank(c)) && c != separator && c != escape;
    }
    bool csv_is_line_break(char32_t c) const { return is_line_break(c) && c != separator && c != escape; }
    std::string_view trimmed(std::string_view text) const {
        const auto blank = [this](char32_t c) { return csv_is_blank(c); };
        return without_leading(without_trailing(text, blank), blank);
    }
};

// For messages; both count from 0.
struct csv_place {
    word record = 0, field = 0;

    [[noreturn]] void refuse_record(std::uint32_t message) const;
    [[noreturn]] void refuse_field(std::uint32_t message, std::uint32_t error = err::domain) const;
};

action sysfn_csv();

} // namespace zalvor
