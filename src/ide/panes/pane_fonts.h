// The fonts of all text panes, and the cell that holds any of their characters.
#pragma once

#include "platform/windows/drawing/font.h"
#include "session/coloured_line.h"

namespace zalvor {

struct pane_fonts {
    font regular, italic, bold, bold_italic;
    extent cell;
    font styled(std::uint32_t text_attributes) const;
};

const pane_fonts& swin_fonts();                 // made when they are first asked for
void swin_set_session_font(const font& chosen); // all panes follow; null: the usual one
enum class text_size { smaller, larger, usual };
void swin_zoom_font(text_size wanted); // by a pixel; the next session has that size too
void swin_observe_fonts(void (*changed)());

} // namespace zalvor
