// The files that Bitmaps, Icons and Cursors name in their File property.
#pragma once

#include "gui/objects/object.h"
#include "parts/pictures/dib.h"

namespace zalvor {

masked_dib img_read_file(object_number object); // FILE ERROR 2 when it is missing, DOMAIN ERROR when it is no picture
void img_write_file(object_number object, const masked_dib& picture);
[[noreturn]] void img_no_such_file();

} // namespace zalvor
