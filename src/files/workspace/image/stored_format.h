// Which builds can read a file. Each has the oldest format that knows all that it holds; a build refuses what is newer
// than its own, where it would otherwise lose a part without a word.
#pragma once

#include "memory/heap/wsimage.h"

#include <vector>

namespace zalvor {

// Something new that is stored gets a row in stored_format.cpp, with the next number here.
constexpr std::uint16_t newest_format = workspace_format + 1;

std::uint16_t wsfile_format_needed(const std::vector<const pocket*>& stored);

} // namespace zalvor
