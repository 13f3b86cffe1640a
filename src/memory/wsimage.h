// Images of the heap in files. A core file is one image with a readable report behind it.
#pragma once

#include <string>

namespace zalvor {

bool ws_write_dizoduv(const std::string& name, const std::string& report);   // false when it is missing or incomplete

} // namespace zalvor
