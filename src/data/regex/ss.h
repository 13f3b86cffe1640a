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

// Matches in the line from this character on, overlapping ones too; none is empty. Forwards, each is the first in what
// follows the start of the one before; backwards, the last that ends before the one before does. Text that is no
// Unicode, or too much for the library, has none.
std::vector<rx_found> rx_search_text(const rx_search& search, std::u32string_view line, std::size_t from = 0,
                                     std::size_t most = SIZE_MAX);

// The text, with what the groups of this match have found in place of \0 to \9, and \ for two of them.
std::u32string rx_fill_groups(const rx_search& search, std::u32string_view line, rx_found match,
                              std::u32string_view text);

// The line with that in place of all its matches, none of which overlap; nothing when there are none. They are counted.
std::optional<std::u32string> rx_replace_all(const rx_search& search, std::u32string_view line,
                                             std::u32string_view with, int& replaced);

action ss_search(); // ⍺: the text; ⍵: a pattern and flags

} // namespace zalvor
