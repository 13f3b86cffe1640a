// The files that objects name in their File property.
#pragma once

#include "gui/objects/object.h"

#include <string>

namespace zalvor {

enum class gui_file_type { other, library, png, jpeg, gif, avi, icon, cursor, bitmap, metafile, no_name };
gui_file_type gui_file_type_of_name(std::u32string_view name); // by its extension

// With the usual extension, such as ".bmp", where it has none. Of a pair (library resource) it is the library's name.
// Empty when the object names no file.
std::u32string gui_object_file_name(object_number object, std::u32string_view usual_extension);

} // namespace zalvor
