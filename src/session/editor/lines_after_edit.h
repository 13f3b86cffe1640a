// Where the lines of a text stand once somebody has edited it.
#pragma once

#include <string>
#include <vector>

namespace zalvor {

// For each line of `before` its number in `now`, and at the end one item more: the number of lines in `now`. So the
// lines f a b c, changed to f x a c, give 0 2 3 3 4.
//
// As many lines as possible are found again in their old order, and a line that is unique in both texts wherever it
// went. A line that is gone or was changed has the place of a new line that has come there: the one as far down, or one
// above that is more like it; where more have come than gone, the one behind what looks most like the line above. Where
// none has come, as for b, it has that of the next line that is still there. The header stays the first.
std::vector<int> lines_after_edit(const std::vector<std::u32string>& before, const std::vector<std::u32string>& now);

// Where a call goes on that has stopped in each line of `before`, whose places are known: mostly where that line stands
// now. If it and the one above are as they were, what has been put in between them comes first. The last item is for a
// call behind all lines, since those in which it stood are gone.
std::vector<int> calls_after_edit(const std::vector<std::u32string>& before, const std::vector<std::u32string>& now,
                                  const std::vector<int>& places);

} // namespace zalvor
