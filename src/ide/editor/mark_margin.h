// Stops, traces and monitors beside the lines of a function: discs in up to three narrow columns, set by a click.
#pragma once

#include "ide/documents/document.h"
#include "platform/windows/drawing/canvas.h"

namespace zalvor {

int swin_tsm_width(); // in pixels; all functions have the same columns

void swin_tsm_paint(canvas& on, rect margin, const document& shown, int line);

// A press changes the mark when the button is let go where it went down. `margin` is that of the line.
void swin_tsm_click(window_id pane, rect margin, document& shown, int line, point at);

void swin_tsm_toggle_column(std::uint8_t mark); // of line_mark: for all windows, and kept
bool swin_tsm_column_shown(std::uint8_t mark);

} // namespace zalvor
