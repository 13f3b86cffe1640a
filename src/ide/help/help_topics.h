// Where a word is explained: the pages that the build makes from the reference, and the list of topics beside them.
// Tested in ide_source_test.cpp.
#pragma once

#include "codes/action.h"

#include <string>
#include <string_view>
#include <vector>

namespace zalvor {

struct help_topic {
    std::u32string keyword;
    std::string page; // with its heading: "functions.html#reverse"
};
const std::vector<help_topic>& win_help_topics();           // empty where the pages are missing
const help_topic* win_help_topic(std::u32string_view word); // whatever its case; null: nothing explains it

// The setting ZALVORHELPDIR names another folder, or a web site. Empty: there are no pages.
std::string win_help_location(std::string_view page);

std::u32string win_help_word(std::u32string_view line, std::size_t column); // a name, a keyword or a symbol; or empty

action win_help_url();   // 911⌶: where the word in ⍵ is explained
action win_help_table(); // 912⌶: all words, each with its page

} // namespace zalvor
