// Links the control tokens of a line or function into the cycles that the executor follows: each keyword leads to the
// next one of its structure, and the last one to the opener, as in :If, :Else, :EndIf, :If. Some differ:
//
// - The condition of an :ElseIf or a :Case has a mark at its right end, clause_end. A line runs from right to left, so
//   in the cycle, too, the mark comes before the keyword: :If, clause_end, :ElseIf, :EndIf, :If.
// - A :For leads to its :EndFor, that to the :In, and that to the :For.
// - :Leave and :Continue lead to the :While or :Repeat of their loop, or to its :In.
// - A statement such as :GoTo leads to itself, and a keyword that matches nothing to 0.
#pragma once

#include "codes/token_codes.h"

#include <cstdint>
#include <span>
#include <vector>

namespace zalvor {

// The keywords of a tokenised line, first one first, as offsets of their code bytes from `base`; `last` is the one
// that the scanner wrote last, and every one names the one before it.
std::vector<unsigned> ctrl_keywords(const std::uint8_t* base, unsigned last);

// Links keywords and notes how deep each one is nested. From the outermost structure that doesn't match onwards the
// links are 0, and such keywords fail when they are reached. False: they lie too deep within each other.
bool ctrl_match(std::uint8_t* base, const std::vector<unsigned>& keywords);

// Links keywords that stand in no code. Links are positions + 1, so that 0 says: this one has no partner.
struct ctrl_keyword {
    std::uint8_t code;
    std::uint8_t depth = 0;
    std::uint32_t link = 0;
};
void ctrl_match(std::span<ctrl_keyword> keywords);
void ctrl_match_parts(std::span<ctrl_keyword> keywords);           // also structures that are whole in one that isn't
const ctrl_keyword* ctrl_misfit(std::span<ctrl_keyword> keywords); // the first that is wrong whatever follows; or null

// A line that leaves braces open runs from the end of the later line that closes them. `ends` has the offsets of the
// lines' last tokens.
void ctrl_link_open_lines(std::uint8_t* base, const std::vector<unsigned>& ends);

constexpr unsigned control_token_size = 5;
inline unsigned ctrl_link(const std::uint8_t* keyword) { return unsigned(keyword[-2]) << 8 | keyword[-1]; }

inline bool ctrl_closes_braces(unsigned keyword) {
    return keyword >= control::close_brace && keyword <= control::close_dyadic_operator;
}
// The delimiters of a direct function are linked from that of its first statement to the closing brace.
inline unsigned ctrl_closing_brace(const std::uint8_t* base, unsigned first_statement) {
    unsigned at = first_statement;
    while (!ctrl_closes_braces(base[at])) at = ctrl_link(base + at);
    return at;
}

} // namespace zalvor
