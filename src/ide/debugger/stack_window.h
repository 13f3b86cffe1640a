// The window SIstack, and the box with the same levels above each traced function. Choosing a level shows its call.
#pragma once

#include "ide/documents/document.h"
#include "platform/windows/window.h"

namespace zalvor {

void dbg_register_stack(); // when the session starts
void dbg_show_sistack();
void dbg_sistack_fill(const apl_thread& thread); // nothing while it is closed

window_id dbg_create_stack_box(window_id parent);
void dbg_stack_box_fill(window_id box, const document& traced);
void dbg_stack_box_chosen(window_id box); // by the user

} // namespace zalvor
