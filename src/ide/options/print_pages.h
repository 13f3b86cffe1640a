// What the printing pages of the option sheet do beside showing their options.
#pragma once

#include "ide/options/option_page_items.h"

namespace zalvor {

// Before the sheet opens for the log: when the user hasn't chosen what is printed, it is the log of this session.
void cfg_print_choose_part(option_values& values, bool has_selection);

// For each page of any option sheet when it has been made. Of other texts all is printed unless he has chosen a part.
void cfg_print_set_up(window_id page, bool has_selection);
void cfg_print_follow_change(window_id page, const option_row& changed); // margins follow their unit

} // namespace zalvor
