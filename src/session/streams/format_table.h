// Patterns and words for the dates on form screens: built in, or from the file that the setting APLF names.
#pragma once

#include <string_view>

namespace zalvor {

// What a table has under its codes, which count downwards from these: format_month - 2 is March.
enum format_code : int {
    format_weekday = -128, // Sunday
    format_month = -256,   // January
    format_pattern = -512, // F0
    format_label = -768,   // a name that the file may give to F0, as in F0=European: DD/MM/YYYY
};

std::u32string_view trans_format_entry_text(int code); // empty: there is none. An error when the file is no use

} // namespace zalvor
