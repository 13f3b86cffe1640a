// The workspace as a tree: namespaces, with their variables and their functions in a group each.
#pragma once

#include "ide/tree/workspace_tree.h"
#include "ide/workspace_view/name_facts.h"
#include "ide/workspace_view/workspace_view.h"

namespace zalvor {

namespace node_kind {
enum : int {
    root = 0,
    session = 1,
    first_of_name = 10, // and then one for each class of names
    variable = first_of_name + int(name_class::variable),
    function = first_of_name + int(name_class::function),
    op = first_of_name + int(name_class::op),
    space = first_of_name + int(name_class::space),
    vars = 28,
    fns = 29,
    last = 255,          // of the kinds that expl_workspace_provider serves
    foreign_object = 256 // another provider knows what lies below it
};
}

class_mask expl_classes_of(int kind); // that a list of such a node's contents shows; none: it is no namespace or group

// The scope is asked for each time. `beside_classes`: the tree also has expl_class_provider, which serves scripts.
node_provider expl_workspace_provider(std::function<name_scope()> scope, bool beside_classes);

} // namespace zalvor
