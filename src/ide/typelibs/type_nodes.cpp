#include "ide/typelibs/type_nodes.h"

#include "com/types/component_files.h"
#include "com/types/loaded_libraries.h"
#include "ide/typelibs/type_commands.h"
#include "ide/typelibs/type_places.h"
#include "ide/typelibs/type_view.h"
#include "ide/workspace_view/sorting.h"
#include "runtime/text/utf.h"

#include <unordered_set>

namespace zalvor {

namespace {

constexpr int picture = 9; // of all these nodes, in expl_object_images
constexpr char32_t separator = U'/';

class node_list {
  public:
    void add(std::u32string text, int kind, bool may_open = true) {
        nodes_.push_back({std::move(text), kind, picture, may_open});
    }
    void add_named(const auto& all, int kind, bool may_open = true) {
        for (const auto& one : all) add(utf32_from_utf16(one.name), kind, may_open);
    }
    void add_linked(const std::vector<const tlib_interface*>& all, int kind) {
        for (const tlib_interface* const one : all) add(utf32_from_utf16(one->name), kind);
    }
    // A property has a row for each way to use it, and shows once. The default member is bold.
    void add_members(const std::vector<tlib_member>& rows, int kind) {
        for (const tlib_member& row : rows) {
            if (!members_.insert(row.name).second) continue;
            add(utf32_from_utf16(row.name), kind, false);
            nodes_.back().is_bold = row.id == 0;
        }
    }
    std::vector<tree_node> sorted() {
        std::vector<std::u32string> keys;
        for (const tree_node& node : nodes_) keys.push_back(expl_without_case(node.text));
        expl_arrange(nodes_, expl_order_of(keys, false));
        return std::move(nodes_);
    }
    std::vector<tree_node> as_added() { return std::move(nodes_); }

  private:
    std::vector<tree_node> nodes_;
    std::unordered_set<std::u16string> members_;
};

bool is_shown(const tlib_library_ref& library) { return !tlib_is_unknown_types(*library); }

std::vector<tree_node> groups_of(const tlib_library& library) {
    node_list groups;
    if (!library.classes.empty()) groups.add(U"Object CoClasses", type_node::classes);
    if (!library.interfaces.empty()) groups.add(U"Objects", type_node::interfaces);
    if (!library.enums.empty()) groups.add(U"Enums", type_node::enums);
    if (!library.events.empty()) groups.add(U"Event Sets", type_node::event_sets);
    return groups.as_added();
}

void add_properties(node_list& to, const tlib_interface& of) {
    for (const auto* const table : {&of.properties, &of.gets, &of.puts, &of.object_puts})
        to.add_members(*table, type_node::one_property);
}

void add_below_library(node_list& to, const type_place& place, int kind) {
    const tlib_library& in = *place.library;
    switch (kind) {
    case type_node::enums: return to.add_named(in.enums, type_node::one_enum, false);
    case type_node::classes: return to.add_named(in.classes, type_node::one_class);
    case type_node::interfaces: return to.add_named(in.interfaces, type_node::one_interface);
    case type_node::event_sets: return to.add_named(in.events, type_node::one_event_set);
    default: break;
    }
    if (!place.coclass) return;
    switch (kind) {
    case type_node::one_class:
        if (!place.coclass->interfaces.empty()) to.add(U"Interfaces", type_node::class_interfaces);
        if (!place.coclass->events.empty()) to.add(U"Event Sets", type_node::class_events);
        return;
    case type_node::class_interfaces: return to.add_linked(place.coclass->interfaces, type_node::one_interface);
    case type_node::class_events: return to.add_linked(place.coclass->events, type_node::one_event_set);
    default: return;
    }
}

void add_below_members(node_list& to, const tlib_interface& of, int kind) {
    switch (kind) {
    case type_node::one_interface:
        if (!of.methods.empty()) to.add(U"Methods", type_node::methods);
        if (!of.properties.empty() || !of.gets.empty() || !of.puts.empty())
            to.add(U"Properties", type_node::properties);
        return;
    case type_node::one_event_set:
        if (!of.methods.empty()) to.add(U"Events", type_node::events);
        return;
    case type_node::events: return to.add_members(of.methods, type_node::one_event);
    case type_node::methods: return to.add_members(of.methods, type_node::one_method);
    case type_node::methods_of_object: return to.add_members(of.methods, type_node::method_of_object);
    case type_node::properties:
    case type_node::properties_of_object: return add_properties(to, of);
    default: return;
    }
}

std::vector<tree_node> type_nodes_below(std::u16string_view path, int kind) {
    node_list below;
    switch (kind) {
    case type_node::root:
        below.add(U"Loaded Libraries", type_node::loaded, std::ranges::any_of(tlib_loaded_list(), is_shown));
        below.add(U"Registered Libraries", type_node::registered);
        return below.as_added();
    case type_node::object:
        below.add(U"[Methods]", type_node::methods_of_object);
        below.add(U"[Properties]", type_node::properties_of_object);
        return below.as_added();
    case type_node::registered:
        for (const tlib_library_ref& one : reg_libraries())
            below.add(tlib_registered_text(*one), type_node::registered_library, false);
        return below.sorted();
    case type_node::loaded:
        for (const tlib_library_ref& one : tlib_loaded_list())
            if (is_shown(one)) below.add(utf32_from_utf16(one->name), type_node::library);
        return below.sorted();
    default: break;
    }
    const type_place place = tlib_place_of(path);
    if (kind == type_node::library) return place.library ? groups_of(*place.library) : std::vector<tree_node>();
    if (place.library) add_below_library(below, place, kind);
    if (place.members) add_below_members(below, *place.members, kind);
    return below.sorted();
}

} // namespace

node_provider expl_ole_object_provider() {
    return {.first_kind = type_node::object, .last_kind = type_node::object, .children = type_nodes_below};
}

node_provider expl_typelib_provider() {
    return {.first_kind = type_node::root,
            .last_kind = type_node::last,
            .separator = separator,
            .roots = [] { return std::vector<tree_node>{{U"TypeLibs", type_node::root, picture, true}}; },
            .children = type_nodes_below,
            .show = tlib_show_place,
            .commands = tlib_commands_for};
}

} // namespace zalvor
