// Commands that rewrite code: in its usual form, as comments, with other local names.
#pragma once

#include "ide/documents/document.h"

namespace zalvor {

// Indents the text as it would be listed. Marks, folds and the character at the cursor stay. One undo restores it all.
void ed_reformat(document& shown);

// Scripts are indented before each fix if the user wants that.
void ed_format_script(document& shown);
bool ed_formats_scripts();
void ed_toggle_script_format();

void ed_comment_lines(document& shown, bool comments); // or takes the ⍝ away, from the selected lines

// The name at the cursor becomes local to the function around it, or is no longer. False: it cannot be.
bool ed_toggle_localisation(document& shown);

} // namespace zalvor
