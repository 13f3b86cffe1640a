// Opens what a name in a text stands for.
#pragma once

#include "ide/documents/document.h"

namespace zalvor {

// The name is looked up from the current space. A number in brackets behind it is the line to go to. Null: no name
// stands there, or it cannot be edited.
document* ed_open_name_at(std::u32string_view line, int column);

} // namespace zalvor
