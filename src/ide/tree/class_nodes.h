// Classes and scripted namespaces in the workspace tree, with the members that their scripts define.
#pragma once

#include "ide/tree/workspace_tree.h"
#include "ide/workspace_view/workspace_view.h"

namespace zalvor {

bool expl_has_script(const symtab_entry* entry); // whether its node is one of these. For use within expl_in_workspace

// The scope is asked for each time.
node_provider expl_class_provider(std::function<name_scope()> scope);

} // namespace zalvor
