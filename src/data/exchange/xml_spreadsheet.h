// The format "Xml Spreadsheet": the one table of a workbook becomes a matrix, with ⎕NULL for the cells that are not
// set.
#pragma once

#include "memory/pocket.h"

#include <string_view>

namespace zalvor {

held xml_spreadsheet_clipboard_read(std::string_view utf8); // up to a zero

} // namespace zalvor
