// A type library as JSON, in the form that type_reader.h describes. So other programs learn of the classes and objects
// that APL serves them.
#pragma once

#include "com/types/tlib_model.h"

namespace zalvor {

std::string tlib_write_text(const tlib_library& library);

} // namespace zalvor
