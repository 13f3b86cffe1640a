// Help on a word, as F1 asks for it, and the pages of the Help menu. The desktop's browser shows them.
#pragma once

#include <string>
#include <string_view>

namespace zalvor {

inline constexpr char help_start_page[] = "index.html"; // it has the field Search

// The reference's page on the word. If it has none: for a user command, ]name, the page that its settings give; for all
// else the web address that the user has set, or the start page.
void win_show_help_for(const std::u32string& word);
void win_show_help_page(std::string_view page);

// Of the text that had the focus last.
std::u32string swin_word_at_cursor(); // a name, a keyword or a symbol; or empty
void win_help_at_cursor();

void swin_open_web_site(std::string_view setting); // that names its address
bool swin_has_address(std::string_view setting);
void swin_write_to_support();

} // namespace zalvor
