// The blocks of a document's text: they fold, belong to each other, and say where its functions are.
#pragma once

#include "ide/documents/document.h"
#include "ide/source/outline_queries.h"

#include <functional>

namespace zalvor {

const source_outline& ed_outline(document& shown); // of the text as it is now

void ed_toggle_fold(document& shown, int line); // of the block that begins there
void ed_fold_all(document& shown, bool closes); // or opens them

// With the script in the workspace, for the next time that it is opened.
void ed_keep_folds(document& shown);
void ed_restore_folds(document& shown);

// From a keyword to the next one of its structure, and from the last one back to the first.
void ed_goto_matching(document& shown);
void ed_goto_definition(document& shown, std::u32string_view dotted_name, int line_in_it = 0);
void ed_goto_defining_line(document& shown, int line, int line_in_it = 0); // and unfolds what is defined there

// The functions of the object, or of the script, that exist: each with its lines.
void ed_for_each_script_function(document& shown, const std::function<void(symtab_entry*, line_range)>& visit);

line_range ed_comment_range(document& shown); // whose comments are aligned: the selected ones, or the function's

} // namespace zalvor
