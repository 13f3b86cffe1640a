// Bitmap, Icon and Cursor. Each keeps its picture outside the workspace, and makes Bits, CMap, CBits and Mask from it
// when they are asked for.
#pragma once

#include "codes/action.h"
#include "gui/objects/class_routines.h"
#include "parts/pictures/dib.h"
#include "platform/windows/drawing/canvas.h"

#include <functional>

namespace zalvor {

extern const class_routines picture_routines;

// Null, and 0 by 0, for an object of another class or without a picture.
image img_shown_picture(object_number object); // transparent where Mask or MaskCol say so
image img_grown_picture(object_number object); // as it is shown, and as large as 'ScaledPixel' makes all else
extent img_picture_size(object_number object);
dib img_picture_of(object_number object); // as it is kept

void img_draw_on_bitmap(object_number bitmap, const std::function<void(canvas&)>& draw);

enum class picture_encoding : bool { png, gif };
std::string img_encode_bitmap(object_number bitmap, picture_encoding as); // LIMIT ERROR when that fails
action img_bitmap_from_bytes(); // the I-beam: a name on the left, the bytes of a file on the right

} // namespace zalvor
