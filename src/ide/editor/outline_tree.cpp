#include "ide/editor/outline_tree.h"

#include "gui/graphics/resources/img_resources.h"
#include "ide/dialogs/small_dialogs.h"
#include "ide/documents/document_captions.h"
#include "ide/documents/document_outline.h"
#include "ide/documents/new_members.h"
#include "parts/views/view_input.h"
#include "platform/windows/input.h"
#include "platform/windows/menu.h"
#include "spaces/class_records.h"
#include "syntax/keywords.h"

#include <algorithm>
#include <set>

namespace zalvor {

namespace {

enum picture { blank, variable, function, operation, folder, class_picture = 8, interface_picture, method, property };

constexpr std::u32string_view groups[] = {U"[Constructors]", U"[Fields]",     U"[Properties]", U"[Methods]",
                                          U"[Classes]",      U"[Namespaces]", U"[Sections]"};
enum group { constructors, fields, properties, methods, classes, namespaces, sections, no_group };

group group_of(const outline_block& block) {
    if (block.is_region || block.name.empty()) return no_group;
    switch (block.kind()) {
    case control::definition:
        if (block.member & outline_flag::constructor) return constructors;
        return block.member & outline_flag::accessor ? no_group : methods;
    case control::open_brace: return methods;
    case control::field: return fields;
    case control::property: return properties;
    case control::class_:
    case control::interface: return classes;
    case control::namespace_: return namespaces;
    case control::section: return sections;
    default: return no_group;
    }
}

int picture_of(const outline_block& block) {
    switch (group_of(block)) {
    case fields: return variable;
    case properties: return property;
    case classes: return block.kind() == control::interface ? interface_picture : class_picture;
    case namespaces:
    case sections: return folder;
    default: return block.member & member_flag::is_public ? method : function;
    }
}

bool holds_members(group of) { return of == classes || of == namespaces || of == sections; }

// An item of the tree, and the lines that it stands for; none: a group.
struct tree_row {
    tree_item item;
    line_range lines = {};
    bool operator==(const tree_row& other) const {
        return item.text == other.item.text && item.depth == other.item.depth && item.picture == other.item.picture;
    }
};

struct member {
    const outline_block* block; // null: the whole text
    std::vector<int> within = {};
};

// The definitions of a text, each with those directly in it. What stands in a function belongs to nobody here.
std::vector<member> members_of(const source_outline& outline, const std::u32string& name) {
    std::vector<member> all{{nullptr}};
    std::vector<int> around{0};
    int function_end = -1;
    for (const outline_block& block : outline) {
        const group of = group_of(block);
        if (of == no_group || block.first_line() <= function_end) continue;
        if (all.size() == 1 && !all[0].block && block.name == name && holds_members(of)) {
            all[0].block = &block; // the script is this definition
            continue;
        }
        while (around.size() > 1 && all[std::size_t(around.back())].block->last_line() < block.first_line())
            around.pop_back();
        all[std::size_t(around.back())].within.push_back(int(all.size()));
        if (holds_members(of))
            around.push_back(int(all.size()));
        else
            function_end = block.last_line();
        all.push_back({&block});
    }
    return all;
}

std::vector<tree_row> rows_of(document& shown) {
    const std::u32string name = ed_declared_name(shown);
    const std::vector<member> all = members_of(ed_outline(shown), name);
    std::vector<tree_row> rows;
    struct todo {
        int member, depth;
        std::u32string_view heads; // the text of a group
    };
    std::vector<todo> waiting{{0, 0, {}}}; // the last comes first
    while (!waiting.empty()) {
        const todo next = waiting.back();
        waiting.pop_back();
        if (!next.heads.empty()) {
            rows.push_back({{std::u32string(next.heads), next.depth, folder, folder}});
            continue;
        }
        const member& one = all[std::size_t(next.member)];
        const outline_block* const block = one.block;
        const int picture = block ? picture_of(*block) : function;
        const line_range lines = block ? line_range{block->first_line(), block->last_line() - block->first_line() + 1}
                                       : line_range{0, shown.text.lines.count()};
        rows.push_back({{next.member == 0 ? name : block->name, next.depth, picture, picture}, lines});
        for (int of = no_group; of-- > 0;) {
            const std::size_t before = waiting.size();
            for (auto at = one.within.rbegin(); at != one.within.rend(); ++at)
                if (group_of(*all[std::size_t(*at)].block) == of) waiting.push_back({*at, next.depth + 2, {}});
            if (waiting.size() > before) waiting.push_back({0, next.depth + 1, groups[of]});
        }
    }
    return rows;
}

struct tree_state {
    int document = 0;
    std::vector<tree_row> rows;
};

tree_control& control_of(window_id tree) { return *os_control<tree_control>(tree); }

// Items are known by the texts that lead to them.
std::vector<std::u32string> paths_of(const std::vector<tree_row>& rows) {
    std::vector<std::u32string> paths, around;
    for (const tree_row& row : rows) {
        around.resize(std::size_t(row.item.depth));
        paths.push_back((around.empty() ? std::u32string() : around.back()) + U'\n' + row.item.text);
        around.push_back(paths.back());
    }
    return paths;
}

bool has_items_below(const std::vector<tree_row>& rows, std::size_t at) {
    return at + 1 < rows.size() && rows[at + 1].item.depth > rows[at].item.depth;
}

void fill(window_id tree, std::vector<tree_row> rows, bool is_other_document) {
    tree_state& state = os_data<tree_state>(tree);
    tree_control& control = control_of(tree);
    std::set<std::u32string> known, open;
    const std::vector<std::u32string> old = paths_of(state.rows), now = paths_of(rows);
    for (std::size_t i = 0; !is_other_document && i < old.size(); ++i) {
        if (!has_items_below(state.rows, i)) continue;
        known.insert(old[i]);
        if (control.state(int(i)).expanded) open.insert(old[i]);
    }
    std::vector<tree_item> items;
    for (const tree_row& row : rows) items.push_back(row.item);
    control.remove(0, control.count());
    control.insert(no_item, 0, items);
    constexpr int opened_at_first = 2; // the script and its groups
    for (std::size_t i = 0; i < rows.size(); ++i) {
        if (!has_items_below(rows, i)) continue;
        item_state item = control.state(int(i));
        item.expanded = known.contains(now[i]) ? open.contains(now[i]) : rows[i].item.depth < opened_at_first;
        control.set_state(int(i), item);
    }
    state.rows = std::move(rows);
}

line_range lines_at(const tree_state& state, int item) {
    return item >= 0 && item < std::ssize(state.rows) ? state.rows[std::size_t(item)].lines : line_range{};
}

// From below, so that its beginning shows.
void oo_tree_select_member(const tree_state& state, int item) {
    document* const shown = ed_window_by_id(state.document);
    const line_range lines = lines_at(state, item);
    if (!shown || lines.count == 0 || lines.end() > shown->text.lines.count()) return;
    ed_select(shown->text, {{lines.end() - 1, shown->text.lines.length(lines.end() - 1)}, {lines.first, 0}});
    ed_show_cursor(shown->text);
}

void offer_members(window_id tree, point on_screen) {
    const document* const shown = ed_window_by_id(os_data<tree_state>(tree).document);
    if (!shown || shown->locked != 0 || !is_one_of(shown->kind, script_kinds)) return;
    const auto insert = [](new_member kind, std::u32string_view text) {
        return menu_item{.id = int(kind), .text = std::u32string(text)};
    };
    const menu inserts = std::make_shared<menu_items>();
    inserts->items = {insert(new_member::method, U"Insert &Method..."),
                      insert(new_member::field, U"Insert &Field..."),
                      insert(new_member::property, U"Insert &Property..."),
                      insert(new_member::constructor, U"Insert &Constructor..."),
                      insert(new_member::operation, U"Insert &Operator..."),
                      insert(new_member::a_class, U"Insert C&lass...")};
    os_pop_up_menu(tree, inserts, on_screen);
}

void oo_tree_insert_item(window_id tree, new_member kind) {
    const int id = os_data<tree_state>(tree).document;
    const line_range chosen = lines_at(os_data<tree_state>(tree), control_of(tree).current());
    document* shown = ed_window_by_id(id);
    if (!shown) return;
    const member_header header = oo_member_template(*shown, kind);
    text_request request{.caption = U"Insert Item",
                         .prompt = U"Enter new item name or header",
                         .text = header.text,
                         .apl = true,
                         .selected = header.name};
    if (!ide_text_dialog(os_top_level(tree), request) || request.text.empty()) return;
    shown = ed_window_by_id(id);
    if (shown) ed_insert_new_item(*shown, chosen.count > 0 ? chosen.first + 1 : 1, request.text, kind);
}

reply tree_procedure(message& m) {
    const tree_state& state = os_data<tree_state>(m.to);
    return m.handle([&](view_msg::selection_moved&) { oo_tree_select_member(state, control_of(m.to).current()); },
                    [&](view_msg::item_activated&) {
                        if (document* const shown = ed_window_by_id(state.document)) {
                            ed_select_nothing(shown->text);
                            ed_tell_faces(*shown, [](document_face& face) { face.brought_forward(); });
                        }
                    },
                    [&](msg::context_menu& it) { offer_members(m.to, it.on_screen); },
                    [&](msg::menu_chosen& it) { oo_tree_insert_item(m.to, new_member(it.id)); });
}

reply input_procedure(message& m) { return view_serve(m, {.tells_selection = true}); }

} // namespace

window_id ed_create_tree(window_id parent) {
    const window_id tree = os_create_window({.kind = window_kind::tree_view, .parent = parent}, input_procedure);
    if (tree == window_id::none) return tree;
    constexpr int picture_size = 16;
    control_of(tree).set_pictures(img_load_resource_imagelist(u"CLASSES", picture_size));
    os_push_procedure(tree, tree_procedure);
    return tree;
}

void ed_fill_tree(window_id tree, document& shown) {
    tree_state& state = os_data<tree_state>(tree);
    const bool is_other_document = std::exchange(state.document, shown.id) != shown.id;
    std::vector<tree_row> rows = rows_of(shown);
    if (is_other_document || rows != state.rows)
        fill(tree, std::move(rows), is_other_document);
    else
        state.rows = std::move(rows); // the lines may be others
}

} // namespace zalvor
