// Where the lines of a text stand once somebody has edited it.
#pragma once

#include <string>
#include <vector>

namespace zalvor {

// For each line of `before` its number in `now`, and at the end one item more: the number of lines in `now`. So the
// lines f a b c, changed to f x a c, give 0 2 3 3 4.
//
// As many lines as possible are found again in their old order, and a line that is unique in both texts wherever it
// went. A line that is gone or was changed, such as b, keeps its distance from the line above that is still there, but
// stays among the changed ones. The header stays the first.
std::vector<int> lines_after_edit(const std::vector<std::u32string>& before, const std::vector<std::u32string>& now);

} // namespace zalvor
