// The system's own pictures and cursors, by name (own_pictures.h has the table). They are drawn for the size that is
// asked, so none is ever stretched. What cannot be found, or drawn for want of Qt, is null or empty.
#pragma once

#include "platform/windows/input.h"

namespace zalvor {

// Sizes are heights, in true pixels. A bitmap has its square pictures side by side; an icon is the first of them.
image img_load_resource_dib(std::u16string_view name, int size);
image img_load_resource_icon(std::u16string_view name, int size);

std::vector<image> img_load_resource_imagelist(std::u16string_view name, int size); // scaled for the screen

} // namespace zalvor
