// What commands from menus and dialogs are about: the text that had the focus last, and the name at its cursor.
#pragma once

#include "ide/documents/document.h"

namespace zalvor {

document* swin_current_document(); // null: the session's log
const edited_text& swin_current_text();
void swin_editor_command(std::int32_t key_code); // a keyboard command for it

int swin_line_at_cursor(); // of a function: at least 1

// Of what stands at the cursor. All are empty where there is nothing.
std::u32string swin_name_at_cursor();
std::u32string swin_class_at_cursor(); // what the name is, in a word

bool swin_function_at_cursor();              // one that can be stopped in
void swin_stop_at_cursor();                  // sets a stop before its line at the cursor, or removes that
std::u16string swin_object_in_view();        // in full: what an editor shows, or what the log names at its cursor
std::u32string swin_copy_value_at_cursor();  // to the clipboard; answers why not
std::u32string swin_paste_value_at_cursor(); // from the clipboard; answers why not

} // namespace zalvor
