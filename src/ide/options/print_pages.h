// What the printing pages of the option sheet do beside showing their options.
#pragma once

#include "ide/options/option_page_items.h"

namespace zalvor {

// The part of the log that is printed when nobody has chosen another one: this session's.
void cfg_print_choose_part(option_values& values, bool has_selection);

void cfg_print_set_up(window_id page, bool has_selection);
void cfg_print_follow_change(window_id page, const option_row& changed); // margins follow their unit

} // namespace zalvor
