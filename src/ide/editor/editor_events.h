// The events of the SessionEditor object: its callbacks see a text before it is fixed or reformatted, and may change or
// refuse it, and hear of it afterwards.
#pragma once

#include "gui/classes/gui_codes.h"
#include "ide/documents/document.h"

namespace zalvor {

bool evt_editor_event(document& shown, gui_event::number event, std::vector<std::u32string>& lines); // false: refused

} // namespace zalvor
