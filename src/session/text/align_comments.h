// Comments that begin in one column.
#pragma once

#include "session/text/text_edit.h"

namespace zalvor {

// In one step. A comment on a line of its own stays, unless all lines are such. One that begins left of the first tab
// stop goes to the left edge.
void ed_align_comments(edited_text& text, line_range lines, int column);

} // namespace zalvor
