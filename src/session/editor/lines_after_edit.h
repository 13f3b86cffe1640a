// Where the lines of a text stand once somebody has edited it.
#pragma once

#include <string>
#include <vector>

namespace zalvor {

// By the number that each had, and last of all where the text ends now. As many lines as possible are found again in
// their order, and one that there is only once wherever it went. One that is gone or was changed stays as far from the
// nearest one that is still there. The header stays the first.
std::vector<int> lines_after_edit(const std::vector<std::u32string>& before, const std::vector<std::u32string>& now);

} // namespace zalvor
