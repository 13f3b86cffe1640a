// The sheet in which users change their options, and print with them: pages made from the rows of option_rows.h.
#pragma once

#include "platform/windows/message.h"

namespace zalvor {

enum class sheet_mode { // those from print_objects on are for printing
    configuration = 0,
    shortcuts = 2,      // the configuration, open at the keyboard shortcuts
    print_objects = 10, // from the workspace explorer
    print_one = 11,     // a function or variable
    print_session = 12,
    print_setup = 13,
};

// Waits until the user has closed it. True: the changes have been kept, and take effect or are announced.
bool cfg_sheet_show(sheet_mode mode, window_id owner, bool has_selection = false);

} // namespace zalvor
