// What we draw round the client area of a Form or SubForm: from outside in, a sizing frame or a line, a title bar with
// its buttons, and the border of EdgeStyle. The first two of a Form are mostly the desktop's.
#pragma once

#include "gui/objects/object.h"
#include "platform/windows/drawing/bitmap.h"
#include "platform/windows/message.h"

namespace zalvor {

image gui_frame_icon(object_number frame); // without one, a Form has the Root's and a document its MDIClient's

margins gui_frame_widths(object_number frame);
extent gui_minimised_size(object_number sub_form);
zone gui_frame_zone_at(object_number frame, point in_window); // of a point that is not in the client area
void gui_paint_frame(object_number frame, canvas& on, rect outer, bool is_active, zone pressed);

} // namespace zalvor
