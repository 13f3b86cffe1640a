// Text that is copied keeps its colours: in a letter or on a page it looks as it does here.
#pragma once

#include "ide/colours/schemes.h"

#include <string>
#include <vector>

namespace zalvor {

std::string pock_clipboard_html(const std::vector<coloured_line>& lines, const colour_set& colours); // a whole page

} // namespace zalvor
