// Which line ends stay when an edited text goes back into its file. Some files have several kinds: in a table a cell of
// two lines has another end within it than its row.
#pragma once

#include "data/text/utf8_text.h"

#include <string>
#include <vector>

namespace zalvor {

bool tf_end_in_several_ways(const std::vector<ended_line>& lines);

// Each new line that is an old one, or stands in place of one, gets the end of that; the others keep theirs.
void tf_keep_endings(const std::vector<ended_line>& old, const std::vector<std::string>& lines,
                     std::vector<line_ending>& endings);

} // namespace zalvor
