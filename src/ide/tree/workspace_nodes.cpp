/*
 * Lists what a namespace holds as tree nodes. The provider asks for the scope, expl_populate_node
 * switches to the path there, and the kind decides the rest: a group lists its own names, while a
 * namespace lists its groups and the namespaces in it. Variables and functions share the path of
 * their namespace with the group, so the kind is what tells the requests apart. Scripts and
 * foreign objects get kinds of other providers if the tree has those.
 */
#include "ide/tree/workspace_nodes.h"

#include "gui/objects/object.h"
#include "ide/source/member_tree.h"
#include "ide/tree/class_nodes.h"
#include "ide/workspace_view/sorting.h"
#include "runtime/text/utf.h"
#include "spaces/symtab.h"

#include <algorithm>

namespace zalvor {

namespace {

constexpr class_mask functions_and_operators = functions | operators;

class_mask classes_in(const space_record* space) {
    class_mask all = 0;
    // Made before the switch, so that the space that was current comes back on return.
    const space_guard back;
    ns_switch_to_space(space);
    for (symtab_entry* entry = sym_next_entry(nullptr); entry; entry = sym_next_entry(entry)) {
        all |= mask_of(entry->classified()) & all_objects;
        // Once all classes are met, the remaining names can add nothing.
        if (all == all_objects) break;
    }
    return all;
}

// Whether scripts have nodes of their own kind.
enum class scripts : bool { as_namespaces, with_members };

tree_node node_of(symtab_entry* entry, scripts shown) {
    tree_node node{.text = utf32_from_utf16(entry->text()),
                   .kind = node_kind::first_of_name + int(entry->classified()),
                   .picture = expl_object_image(entry)};
    if (entry->classified() != name_class::space) return node;
    const space_record* const space = ns_deref_space(entry->value);
    node.may_open = classes_in(space) != 0;
    // A name that only refers to a space elsewhere: if #.b stands for #.a, the space's own name is
    // a and not b. The branch walk doesn't go below such nodes, so spaces that refer to each other
    // can't keep it going in circles.
    node.is_elsewhere = ns_own_name(space) != entry->text() || ns_deref_space(space->parent) != ns_owner_space(entry);
    // The other kind sends requests for the children to the class provider. The members stand in
    // the script, so the names in the space don't decide whether the node may open.
    if (shown == scripts::with_members && expl_has_script(entry))
        node.kind = member_kind::definition, node.may_open = true;
    // Tested last, so this kind holds if both conditions are met.
    if (shown == scripts::with_members && gui_is(pock_object_handle_of(entry->value), gui_class::ole_client))
        node.kind = node_kind::foreign_object, node.may_open = true;
    return node;
}

// As the list beside the tree sorts names.
void sort_by_name(std::vector<tree_node>& nodes) {
    expl_arrange(nodes, expl_order_by(nodes.size(), false,
                                      [&](int a, int b) { return expl_precedes(nodes[a].text, nodes[b].text); }));
}

std::vector<tree_node> objects_here(class_mask wanted, class_mask& there, scripts shown) {
    std::vector<tree_node> nodes;
    for (symtab_entry* entry = sym_next_entry(nullptr); entry; entry = sym_next_entry(entry)) {
        // Collects every class that is met, wanted or not, so that one walk yields both the list
        // and the groups to show.
        there |= mask_of(entry->classified());
        if (wanted & mask_of(entry->classified())) nodes.push_back(node_of(entry, shown));
    }
    sort_by_name(nodes);
    return nodes;
}

std::vector<tree_node> contents_here(scripts shown) {
    class_mask there = 0;
    // This has to run first, since it fills `there`. A group without names gets no node, and the
    // groups stand before the namespaces.
    std::vector<tree_node> inside = objects_here(spaces, there, shown), nodes;
    if (there & functions_and_operators)
        nodes.push_back({U"[Fns/Ops]", node_kind::fns, object_picture::function, true});
    if (there & variables) nodes.push_back({U"[Vars]", node_kind::vars, object_picture::variable, true});
    std::ranges::move(inside, std::back_inserter(nodes));
    return nodes;
}

std::vector<tree_node> expl_populate_node(name_scope scope, std::u16string_view path, int kind, scripts shown) {
    std::vector<tree_node> nodes;
    expl_in_workspace(scope, [&] {
        // A path that no longer leads anywhere gives an empty list.
        if (!expl_switch_to_path(path)) return;
        class_mask there = 0;
        if (kind == node_kind::vars || kind == node_kind::fns)
            nodes = objects_here(expl_classes_of(kind), there, shown);
        else if (expl_classes_of(kind) != 0)
            nodes = contents_here(shown);
    });
    return nodes;
}

} // namespace

class_mask expl_classes_of(int kind) {
    switch (kind) {
    case node_kind::root:
    case node_kind::session:
    case node_kind::foreign_object:
    case node_kind::space: return all_objects;
    case node_kind::vars: return variables;
    case node_kind::fns: return functions_and_operators;
    // Single variables, functions and operators come here: they have no contents to list.
    default: return 0;
    }
}

node_provider expl_workspace_provider(std::function<name_scope()> scope, bool beside_classes) {
    // True becomes with_members, the second of the two values.
    const scripts shown{beside_classes};
    return {.first_kind = node_kind::root,
            .last_kind = node_kind::last,
            .roots =
                [] {
                    return std::vector<tree_node>{{U"#", node_kind::root, object_picture::gui_object, true},
                                                  {U"⎕SE", node_kind::session, object_picture::gui_object, true}};
                },
            .children = [scope, shown](std::u16string_view path,
                                       int kind) { return expl_populate_node(scope(), path, kind, shown); }};
}

} // namespace zalvor
