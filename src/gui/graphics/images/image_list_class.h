// ImageList: pictures of one size, which other objects show by their numbers. They are copies of the Bitmaps, Icons and
// Cursors that were made in it.
#pragma once

#include "gui/classes/codes/window_codes.h"
#include "gui/objects/class_routines.h"
#include "platform/windows/drawing/bitmap.h"

namespace zalvor {

extern const class_routines image_list_routines;

void img_add_to_list(object_number list, object_number picture); // a wide Bitmap is cut into several
// An object may name several lists, such as one for each state of a button: `which` counts them from 0. Answers 0 when
// there is none.
object_number gui_object_image_list(object_number object, word which = 0, prop::code named_in = prop::image_list_obj);
image img_list_picture(object_number list, int index); // from 0; null: there is none, or no such list

// From one of the lists that an ImageListObj names.
image img_listed_picture(held lists, unsigned which, int index);
image img_indexed_picture(object_number object, unsigned which = 0); // by its one ImageIndex, in its parent's lists

} // namespace zalvor
