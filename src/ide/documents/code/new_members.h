// Members that are put into a script: a header whose name is not taken yet, for the user to change, and the lines
// below.
#pragma once

#include "ide/documents/document.h"
#include "platform/windows/controls/controls.h"

namespace zalvor {

// The numbers of their keywords in syntax/keywords.h. The last two have no keyword.
enum class new_member { a_class = 50, property = 56, field = 60, method = 61, operation = 254, constructor = 255 };

// "Field3", "r←Method2 args". The word that the user would change first is selected.
struct member_header {
    std::u32string text;
    text_range name;
};
member_header oo_member_template(document& shown, new_member kind);

// Before the first member of its kind around the line; without one, where the definition begins. In no definition it is
// behind the function that stands there. One step of undo.
void ed_insert_new_item(document& shown, int line, std::u32string_view header, new_member kind);
void ed_insert_method(document& shown, std::vector<std::u32string> lines); // likewise, around the cursor

} // namespace zalvor
