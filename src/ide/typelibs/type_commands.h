// What can be done with a library in the explorer's tree: it is loaded, or unloaded.
#pragma once

#include "ide/tree/workspace_tree.h"

namespace zalvor {

node_menu tlib_commands_for(std::u16string_view path, int kind);

} // namespace zalvor
