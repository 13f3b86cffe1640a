// Indents a script: definitions within each other by four blanks a level, functions as they are listed.
#pragma once

#include <string>
#include <vector>

namespace zalvor {

// As many lines as before. What cannot be read as a function or never ends stays as it is. Uses reg.result.
std::vector<std::u32string> oo_script_autoformat(std::vector<std::u32string> lines);

} // namespace zalvor
