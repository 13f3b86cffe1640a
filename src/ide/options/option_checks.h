// Whether what a user has typed into the option sheet can be a value of its option.
#pragma once

#include "runtime/settings/option_rows.h"

namespace zalvor {

std::string cfg_fault_in_entry(const option_row& row, const std::string& entry); // what to tell the user; empty: none

} // namespace zalvor
