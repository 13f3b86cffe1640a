// Images of the heap in files. A core file is one image with a readable report behind it.
#pragma once

#include <string>

namespace zalvor {

int ws_write_dizoduv(const std::string& name); // the file, open for the report; -1: the image isn't whole

} // namespace zalvor
