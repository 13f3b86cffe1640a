// The events of the SessionEditor object: its callbacks see each text before it is fixed or formatted, and may refuse
// that or give another one.
#pragma once

#include "gui/classes/gui_codes.h"
#include "ide/documents/document.h"

namespace zalvor {

struct editor_verdict {
    bool goes_on = true;
    std::optional<std::vector<std::u32string>> lines = {}; // in place of those that were shown
};
editor_verdict evt_editor_event(document& shown, gui_event::number event, const std::vector<std::u32string>& lines);

} // namespace zalvor
