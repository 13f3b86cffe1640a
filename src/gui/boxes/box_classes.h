// The classes MsgBox, FileBox and BrowseBox. They have no window: a ⎕DQ that names one shows a stock dialog, queues
// the event that tells the answer, and waits for it no longer.
#pragma once

#include "gui/classes/gui_choices.h"
#include "gui/objects/class_routines.h"
#include "parts/dialogs/message_boxes.h"

namespace zalvor {

box_buttons gui_box_buttons(gui_button_set set);
box_icon gui_box_icon(gui_style style);

// The session's dialogs are above these classes: see program/tables/list_question.cpp. False: nothing was chosen.
bool hook_choose_from_list(window_id owner, std::u32string_view title, const std::vector<std::u32string>& texts,
                           int& chosen);

extern const class_routines msg_box_routines, file_box_routines, browse_box_routines;

} // namespace zalvor
