// What the entries of the session's menus look like when a menu opens: which can be chosen, which are ticked, and what
// some of them say. Each command has its rule in the table of commands.
#pragma once

#include "platform/windows/menu.h"

namespace zalvor {

using menu_rule = void (*)(menu_item& item);

namespace rule {
void when_idle(menu_item& item); // as most commands are: not while APL computes
inline void always(menu_item&) {}
// The text that had the focus last:
void changes_text(menu_item& item); // it must not be read-only
void needs_editor(menu_item& item); // nor be the session's log
void needs_selection(menu_item& item);
void takes_selection_away(menu_item& item);
void undo_typing(menu_item& item);
void redo_typing(menu_item& item);
void undo(menu_item& item); // in the log these two lead through the lines that were typed earlier
void redo(menu_item& item);
// The name at its cursor, for which a caption may say %s:
void needs_suspension(menu_item& item); // there is a call to go on with
void needs_name(menu_item& item);
void needs_help(menu_item& item);
void help_on_name(menu_item& item);
void stop_in_function(menu_item& item); // and %i for the line
// What is open, and what is on:
void needs_link(menu_item& item); // under the mouse
void needs_windows(menu_item& item);
void editor_is_open(menu_item& item);
void line_numbers_show(menu_item& item);
void function_lines_show(menu_item& item);
void status_shows(menu_item& item);
void language_bar_shows(menu_item& item);
void no_traps(menu_item& item);
void no_traps_while_suspended(menu_item& item);
void session_on_top(menu_item& item);
} // namespace rule

void swin_update_menu(menu_items& opening);
void swin_watch_tools(); // buttons for the same commands are grey while APL computes

} // namespace zalvor
