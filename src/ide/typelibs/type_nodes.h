// The branch "TypeLibs" of the explorer's tree: libraries that are loaded and registered, down to single members; and
// the members of other programs' objects in the workspace.
#pragma once

#include "ide/tree/workspace_tree.h"

namespace zalvor {

node_provider expl_typelib_provider();
node_provider expl_ole_object_provider(); // what lies below an OLEClient in the workspace's tree: its members

} // namespace zalvor
