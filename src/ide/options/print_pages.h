// What the printing pages of the option sheet do beside showing their options.
#pragma once

#include "ide/options/option_page_items.h"

namespace zalvor {

// The user chooses what is printed: all, the log of this session, or the selected text, if there is any. Until he does,
// it is this session's log where the log is printed, and all of any other text.

// Before the sheet opens to print the log.
void cfg_print_choose_part(option_values& values, bool has_selection);

// For each page of any option sheet, as soon as it has been made.
void cfg_print_set_up(window_id page, bool has_selection);
void cfg_print_follow_change(window_id page, const option_row& changed); // margins follow their unit

} // namespace zalvor
