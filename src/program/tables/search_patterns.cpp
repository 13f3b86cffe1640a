// Gives the session's search its regular expressions.
#include "data/regex/ss.h"
#include "runtime/text/utf.h"
#include "session/text/text_search.h"

namespace zalvor {

search_pattern ed_compile_pattern(std::u32string_view wanted, unsigned options) {
    // These have the same bits as their namesakes in search_option, in which the options are given.
    constexpr unsigned known = search_flag::match_case | search_flag::whole_words | search_flag::regular_expression;
    const bool at_line_start = options & search_option::regular_expression && wanted.starts_with(U'∧');
    std::u32string expression(wanted);
    if (at_line_start) expression[0] = U'^'; // APL keyboards have no other
    rx_search search = rx_compile(expression, options & known);
    if (!search.pattern) return {.complaint = utf32_from_utf16(search.error_text)};
    const auto fill = [search](std::u32string_view line, text_match match, std::u32string_view with) {
        return rx_fill_groups(search, line, {std::size_t(match.column), std::size_t(match.length)}, with);
    };
    const auto replace_all = [search](std::u32string_view line, std::u32string_view with, int& replaced) {
        return rx_replace_all(search, line, with, replaced);
    };
    const auto find = [search = std::move(search)](std::u32string_view line, int from, int to, bool last) {
        std::optional<text_match> match;
        for (const rx_found found : rx_search_text(search, line, std::size_t(from), last ? SIZE_MAX : 1))
            if (int(found.at + found.length) <= to || !last) match = text_match{int(found.at), int(found.length)};
        return match;
    };
    return {find, fill, replace_all, at_line_start};
}

} // namespace zalvor
