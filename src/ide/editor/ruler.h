// A ruler above a text: a stroke for each column, longer ones at every fifth and tenth, and one where the cursor is. A
// press moves the cursor to that column of its line.
#pragma once

#include "platform/windows/window.h"

namespace zalvor {

int ed_ruler_height();
window_id ed_create_ruler(window_id parent);
void ed_set_ruler_pane(window_id ruler, window_id pane); // whose columns it measures

} // namespace zalvor
