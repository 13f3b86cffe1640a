// A page of the option sheet, from its rows: a group for each heading, and a control for each option.
#pragma once

#include "ide/dialogs/dialog_table.h"
#include "ide/options/option_values.h"

namespace zalvor {

using row_filter = std::function<bool(const option_row&)>; // which rows get a control
window_id cfg_page_make(window_id sheet, option_page page, option_values& values, const row_filter& offered);
std::string cfg_page_read(window_id page, const option_row& row); // as the store keeps it
void cfg_page_show(window_id page, const option_row& row, const std::string& value);
void cfg_page_enable_dependents(window_id page); // options that need a check box, by whether it is checked now
window_id cfg_page_control(window_id page, const option_row& row);
const option_row* cfg_row_of_control(window_id control); // null: it shows no option
// Makes the page for a moment to measure it, in `probe`, a window that nobody sees.
extent cfg_page_size(option_page page, window_id probe, option_values& values, const row_filter& offered);

} // namespace zalvor
