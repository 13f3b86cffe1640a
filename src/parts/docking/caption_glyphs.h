// The marks on the buttons of a dock caption. They can be turned, to point to the edge at which a window is docked.
#pragma once

#include "platform/windows/drawing/canvas.h"

namespace zalvor {

enum class caption_glyph { minimise = 1, maximise, close, restore };

int gfx_glyph_pen_width();
void gfx_draw_caption_glyph(canvas& on, caption_glyph glyph, int quarter_turns, rect in, colour ink); // clockwise

} // namespace zalvor
