// The columns left of an edited text. Each kind of text has its own choice of them, which is kept.
#pragma once

#include "ide/documents/document.h"
#include "platform/windows/drawing/canvas.h"

namespace zalvor {

// The numbers are bits of the setting that keeps the choice.
enum class gutter_column {
    marks = 1,
    line_numbers = 2,
    outline = 3,
    long_lines = 5, // a mark behind the text
    function_line_numbers = 6,
    errors = 7,
    tree = 8, // and this stands beside the text, as a window of its own
};

bool ed_gutter_column_shown(source_kind kind, gutter_column column);
void ed_toggle_gutter_column(source_kind kind, gutter_column column);

struct gutter_line {
    document& shown;
    int line;
    rect place; // of all columns together
};

int ed_gutter_width(const document& shown);
void ed_paint_gutter_line(canvas& on, const gutter_line& at);
std::u32string_view ed_gutter_tooltip_text(document& shown, int line); // what is wrong with it, where that shows
void ed_gutter_click(window_id pane, document& shown, const gutter_line& at, const msg::mouse_down& press);

// In the corner of a row that has more text than shows.
void ed_paint_long_line_mark(canvas& on, rect row, colour ink);

} // namespace zalvor
