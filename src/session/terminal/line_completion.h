// Completion on a terminal, which has no list to choose from: what all candidates have in common is typed. When that is
// nothing more, they are shown below the line.
#pragma once

#include "session/completion/auto_complete.h"

namespace zalvor {

std::u32string completion_in_common(const completion_offer& offer);
std::u32string completion_listing(const completion_offer& offer, std::size_t rows, std::size_t columns);

} // namespace zalvor
