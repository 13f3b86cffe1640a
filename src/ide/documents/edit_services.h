// Documents as other tools and APL code reach them.
#pragma once

#include "codes/action.h"
#include "ide/documents/document.h"

namespace zalvor {

void ed_replace_text(document& shown, const slot& value); // in one step of undo; the user sees it as changed
void ed_insert_lines_at(document& shown, int line, std::vector<std::u32string> lines);
void ed_goto_line(document& shown, int line, int lines_below_it = 0); // both are in view afterwards

action ibeam_edit_window(); // 2024⌶

} // namespace zalvor
