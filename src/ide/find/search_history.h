// What was looked for and put in its place lately, the latest first. Each entry knows the way in which it was sought.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace zalvor {

struct searched_text {
    std::u32string text;
    unsigned options; // of search_option
};

class search_history {
    std::vector<searched_text> entries_;

  public:
    static constexpr std::size_t longest = 10;

    const std::vector<searched_text>& entries() const { return entries_; }
    std::vector<std::u32string> texts() const;
    void swin_find_history_add(std::u32string_view text, unsigned options);
};

search_history& swin_searched(); // while the process runs
search_history& swin_replacements();

} // namespace zalvor
