// The assemblies of .NET that this session has loaded, as a branch of the explorer's tree.
#pragma once

#include "ide/tree/workspace_tree.h"

namespace zalvor {

node_provider expl_metadata_provider();

} // namespace zalvor
