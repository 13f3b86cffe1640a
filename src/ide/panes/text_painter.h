// Draws rows of coloured text in cells of one size, on a window or on paper.
#pragma once

#include "ide/panes/text_pane.h"

namespace zalvor {

struct row_look {
    const colour_set& colours;
    point corner;             // of the first cell
    int cells = 0;            // to be filled, whatever the length of the text
    text_range selected = {}; // among these cells
};

void swin_paint_row(canvas& on, const coloured_line& line, const row_look& look);
void swin_draw_cells(canvas& on, point corner, std::u32string_view text, const text_style& style); // one cell for each
colour swin_dim_colour(colour undimmed, line_dimming how);

// The cells that a selection covers on a line, as far as `length`; a line in the middle of it is selected whole.
text_range swin_selected_columns(const text_selection& selection, int line, int length);

} // namespace zalvor
