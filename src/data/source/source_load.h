// A source file in place of the first workspace.
#pragma once

#include <optional>
#include <string>

namespace zalvor {

bool io_is_source_file(std::u32string_view path); // by its extension

// Fixes it in the current space and says what it has defined. Answers the expression that starts it, which may be
// empty; nothing when the file cannot be used.
std::optional<std::u32string> io_load_source_file(std::u32string_view path, bool run);

} // namespace zalvor
