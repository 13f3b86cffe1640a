// Fonts as other programs get them: objects with the properties Name, Size in points, Bold, Italic, Underline,
// Strikethrough, Weight and Charset. Pictures have Type (1 bitmap, 2 metafile, 3 icon), Width and Height in pixels, and
// Data, the bytes of a PNG file, or of a metafile.
#pragma once

#include "memory/regs.h"

struct zalvor_object;

namespace zalvor {

zalvor_object* com_new_font(slot& value);    // of a Font's name or reference, or of a description; with one reference
zalvor_object* com_new_picture(held value);  // of a Bitmap, Icon or Metafile; with one reference; null: it is none
held com_font_to_array(zalvor_object* font); // one reference; the empty vector: it is none

} // namespace zalvor
