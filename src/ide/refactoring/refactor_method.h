// What stands in a script becomes a member of it: the name at the cursor a field, a property or a method, selected
// lines a method whose names the user reviews first.
#pragma once

#include "ide/documents/code/new_members.h"

namespace zalvor {

bool refac_is_script(const document& shown); // nothing happens in any other text
std::u32string refac_name_at_cursor(const document& shown);
void refac_item_command(document& shown, new_member kind);

} // namespace zalvor
