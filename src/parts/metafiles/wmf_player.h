// Shows a metafile on any canvas, stretched over a rectangle. It cannot fail.
#pragma once

#include "platform/windows/drawing/canvas.h"

namespace zalvor {

void gfx_play_metafile_in_rect(canvas& on, std::string_view records, rect place);

} // namespace zalvor
