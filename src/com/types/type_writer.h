// A library as the text that type_reader.h describes.
#pragma once

#include "com/types/tlib_model.h"

namespace zalvor {

std::string tlib_write_text(const tlib_library& library);

} // namespace zalvor
