// Others give a name a new value while its text is open: running code, the session, another window. A text without
// changes then follows; one with changes takes the place of that value only if the user wants it.
// Tested in source_files_test.cpp.
#pragma once

#include "ide/documents/document.h"

namespace zalvor {

void ed_note_value(document& shown);        // the text is that of the value that its name has now
void ed_note_fixed_values(document& shown); // likewise, and all other names that it defines have their values from it
void ed_leave_value(document& shown);       // the text stays until its name gets another value than it has now
void ed_follow_value(document& shown);      // takes its name's new text and marks; Undo brings back the user's text
void ed_follow_values();                    // all texts that are open do so, before a prompt
void ed_follow_values_meanwhile();          // likewise, while a program or the prompt waits
void ed_follow_while_waiting();             // from now on they do so whenever windows get their turn
void ed_follow_file_of(document& written);  // other texts of the same file get its lines, unless they have changes

// Whether the text may be fixed, though a name that it defines has got another value; or be put into a variable. Where
// nobody can be asked it may.
bool ed_may_replace_values(document& shown);
bool ed_may_replace_variable(const document& shown, std::u32string_view name);

} // namespace zalvor
