// The one dialog that searches and replaces in all texts: log, editor and tracer. It keeps what is wanted in ed_search,
// and sends the text that had the focus last the commands that search, replace and undo.
#pragma once

namespace zalvor {

enum class find_form { find, replace };

void swin_find_open(find_form wanted); // or goes to it when it is open
void swin_find_start();                // from here on it follows what others search for

} // namespace zalvor
