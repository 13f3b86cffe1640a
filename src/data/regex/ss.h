// Finding text as the editor and the search tools do: by characters, if wished as whole words of APL.
#pragma once

#include "codes/action.h"
#include "data/regex/rx_pattern.h"

#include <optional>
#include <vector>

namespace zalvor {

namespace search_flag {
enum : unsigned { match_case = 1, whole_words = 2, regular_expression = 4, backwards = 8 };
}

struct rx_search {
    std::shared_ptr<rx_pattern> pattern; // null: it could not be compiled
    unsigned flags;
    bool at_line_start; // the expression begins with ∧
    std::u16string error_text;
};
rx_search rx_compile(std::u32string_view pattern, unsigned flags);

struct rx_found {
    std::size_t at, length; // in characters
};

// Matches in the line that begin at the character `from` or later; none is empty. They may overlap: forwards each
// begins later than the one before, backwards each ends earlier. So aa is found in aaaa at 0, 1 and 2, or at 2, 1 and
// 0. Text that is no Unicode, or too much for the library, has none.
std::vector<rx_found> rx_search_text(const rx_search& search, std::u32string_view line, std::size_t from = 0,
                                     std::size_t most = SIZE_MAX);

// A text to put in place of the match: \0 to \9 in it become what the groups of the match have found, and \\ becomes \.
std::u32string rx_fill_groups(const rx_search& search, std::u32string_view line, rx_found match,
                              std::u32string_view text);

// The line with all its matches replaced by `with`, in which \0 to \9 mean groups as well. Here matches don't overlap.
// Their number is added to `replaced`. Nothing: there are none.
std::optional<std::u32string> rx_replace_all(const rx_search& search, std::u32string_view line,
                                             std::u32string_view with, int& replaced);

action ss_search(); // 4455⌶: 'aaaa'(4455⌶)'aa' 0 is a matrix of places and lengths; the 0 is for search_flag

} // namespace zalvor
