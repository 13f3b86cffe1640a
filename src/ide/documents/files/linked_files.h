// Texts and the source files that they are linked to: read, written back in the same encoding, never over a file that
// has changed meanwhile unless the user wants that.
#pragma once

#include "ide/documents/document.h"

namespace zalvor {

// Makes the file the document's and answers its lines.
std::vector<std::u32string> src_link_file(document& shown, std::u32string_view name);
std::u32string src_file_of(const document& shown); // empty: none
bool src_is_text_of_file(const document& shown);   // and of nothing in the workspace

// The text goes into its file, or into another one that it is linked to from then on. False: it did not, and the user
// knows.
bool src_save_window_file(document& shown, std::u32string_view new_name = {});
bool src_window_save_as(document& shown);
bool src_save_window(document& shown); // as the user asks: not over what others have written, unless that is meant
std::u32string src_choose_file(const document& shown); // to read; empty: none

// Asks what becomes of a changed text, and writes it if that is the answer. One of save_choice; `cancels` also when
// writing failed.
int src_save_check(document& shown);

} // namespace zalvor
