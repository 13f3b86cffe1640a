// Log and editor for a screen reader: the text of a pane, without a copy of it.
#pragma once

#include "platform/windows/desktop/spoken_text.h"
#include "session/text/text_edit.h"

namespace zalvor {

void pane_let_be_read(window_id pane, const edited_text& text, spoken_kind kind);

} // namespace zalvor
