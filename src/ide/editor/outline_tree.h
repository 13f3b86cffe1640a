// The structure of a script beside its text: its members in groups, as a tree. Choosing one selects its lines, and the
// menu puts new ones in.
#pragma once

#include "ide/documents/document.h"
#include "platform/windows/window.h"

namespace zalvor {

window_id ed_create_tree(window_id parent);
void ed_fill_tree(window_id tree, document& shown); // with the outline as it is now; what was open stays open

} // namespace zalvor
