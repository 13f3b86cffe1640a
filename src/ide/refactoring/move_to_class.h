// The function whose name stands at the cursor becomes a method of a class that the user chooses. It comes into the
// script as it stands in an editor, where he sees it before it is fixed; the function itself stays until he deletes it.
#pragma once

#include "ide/documents/document.h"

namespace zalvor {

bool refac_can_move_to_class(const document& shown); // such a name stands there
void refac_move_to_class(document& shown);
void refac_wrap_as_member(std::vector<std::u32string>& lines); // of a function: as they stand in a class

} // namespace zalvor
