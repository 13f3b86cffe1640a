// The files that objects name in their File property.
#pragma once

#include "gui/objects/object.h"

#include <optional>
#include <string>

namespace zalvor {

enum class gui_file_type { other, library, png, jpeg, gif, avi, icon, cursor, bitmap, metafile, no_name };
gui_file_type gui_file_type_of_name(std::u32string_view name); // by its extension

// With the usual extension, such as ".bmp", where it has none. Of a pair (library resource) it is the library's name.
// Empty when the object names no file.
std::u32string gui_object_file_name(object_number object, std::u32string_view usual_extension);
// As gui_object_file_name, but an extension in capitals is taken in lower case when only that file exists.
std::u32string gui_find_object_file(object_number object, std::u32string_view usual_extension);

// Nothing: it cannot be opened. DOMAIN ERROR for what is no plain file, or too long.
std::optional<std::string> gui_file_contents(std::u32string_view name);
bool gui_replace_file(std::u32string_view name, std::string_view bytes);

} // namespace zalvor
