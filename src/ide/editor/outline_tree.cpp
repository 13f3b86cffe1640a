/*
 * Shows the outline of a text as a tree, from which the user can go to members and insert new
 * ones. The window holds the id of its document and the rows that it shows, in the order of its
 * items, so an item's index leads to its lines. ed_fill_tree makes new rows and rebuilds the items
 * only if they differ; otherwise it just takes over the new line ranges. The document is looked up
 * by its id at each use, because it may have been closed.
 */
#include "ide/editor/outline_tree.h"

#include "ide/dialogs/small_dialogs.h"
#include "ide/documents/code/new_members.h"
#include "ide/documents/look/document_captions.h"
#include "ide/documents/look/document_outline.h"
#include "ide/source/member_tree.h"
#include "parts/resources/img_resources.h"
#include "parts/views/view_input.h"
#include "platform/windows/input.h"
#include "platform/windows/menu.h"

#include <algorithm>
#include <set>

namespace zalvor {

namespace {

// Two rows are the same item although the text around its lines has changed.
bool is_same_item(const member_row& a, const member_row& b) {
    return a.text == b.text && a.depth == b.depth && a.picture == b.picture;
}

// `rows` must match the items of the control one for one. `document` is an id, and the look-up by
// it may give null.
struct tree_state {
    int document = 0;
    std::vector<member_row> rows;
};

tree_control& control_of(window_id tree) { return *os_control<tree_control>(tree); }

// Items are known by the texts that lead to them.
std::vector<std::u32string> paths_of(const std::vector<member_row>& rows) {
    // `around` holds the paths of the rows that enclose the current one. Rows A, B and C of depths
    // 0, 1 and 1 give \nA, \nA\nB and \nA\nC: for C the list is first cut back to A. Siblings with
    // equal texts get the same path.
    std::vector<std::u32string> paths, around;
    for (const member_row& row : rows) {
        around.resize(std::size_t(row.depth));
        paths.push_back((around.empty() ? std::u32string() : around.back()) + U'\n' + row.text);
        around.push_back(paths.back());
    }
    return paths;
}

bool has_items_below(const std::vector<member_row>& rows, std::size_t at) {
    return at + 1 < rows.size() && rows[at + 1].depth > rows[at].depth;
}

// Replaces all items but keeps what the user opened and closed. This has to be read from the
// control before its items are removed, with the old rows, whose indices still fit.
void fill(window_id tree, std::vector<member_row> rows, bool is_other_document) {
    tree_state& state = os_data<tree_state>(tree);
    tree_control& control = control_of(tree);
    // Two sets, since a closed item must be told from a new one: what is in `known` alone was
    // closed and stays so, and what is in neither is opened by its depth. For another document
    // both stay empty.
    std::set<std::u32string> known, open;
    const std::vector<std::u32string> old = paths_of(state.rows), now = paths_of(rows);
    for (std::size_t i = 0; !is_other_document && i < old.size(); ++i) {
        if (!has_items_below(state.rows, i)) continue;
        known.insert(old[i]);
        if (control.state(int(i)).expanded) open.insert(old[i]);
    }
    std::vector<tree_item> items;
    for (const member_row& row : rows)
        items.push_back(
            {.text = row.text, .depth = row.depth, .picture = row.picture, .selected_picture = row.picture});
    control.remove(0, control.count());
    control.insert(no_item, 0, items);
    constexpr int opened_at_first = 2; // the script and its groups
    for (std::size_t i = 0; i < rows.size(); ++i) {
        if (!has_items_below(rows, i)) continue;
        item_state item = control.state(int(i));
        item.expanded = known.contains(now[i]) ? open.contains(now[i]) : rows[i].depth < opened_at_first;
        control.set_state(int(i), item);
    }
    state.rows = std::move(rows);
}

line_range lines_at(const tree_state& state, int item) {
    // With no item chosen, or an index outside the rows, the range is empty, and callers test its
    // count.
    return item >= 0 && item < std::ssize(state.rows) ? state.rows[std::size_t(item)].lines : line_range{};
}

// From below, so that its beginning shows.
void oo_tree_select_member(const tree_state& state, int item) {
    document* const shown = ed_window_by_id(state.document);
    const line_range lines = lines_at(state, item);
    // The rows may be older than the text, which can have become shorter since they were made.
    if (!shown || lines.count == 0 || lines.end() > shown->text.lines.count()) return;
    ed_select(shown->text, {{lines.end() - 1, shown->text.lines.length(lines.end() - 1)}, {lines.first, 0}});
    ed_show_cursor(shown->text);
}

void offer_members(window_id tree, point on_screen) {
    const document* const shown = ed_window_by_id(os_data<tree_state>(tree).document);
    // No menu for a locked text, nor for a kind that does not hold definitions.
    if (!shown || shown->locked != 0 || !is_one_of(shown->kind, definition_kinds)) return;
    const auto insert = [](new_member kind, std::u32string_view text) {
        // The kind serves as the id of the menu item, and tree_procedure turns it back when the
        // item is chosen.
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
    // Taken before the dialog, so that the place is the one chosen when the menu was used.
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
    // Looked up again, as the document may have been closed while the dialog was open; the old
    // pointer must not be used.
    shown = ed_window_by_id(id);
    if (shown) ed_insert_new_item(*shown, chosen.count > 0 ? chosen.first + 1 : 1, request.text, kind);
}

reply tree_procedure(message& m) {
    const tree_state& state = os_data<tree_state>(m.to);
    return m.handle([&](view_msg::selection_moved&) { oo_tree_select_member(state, control_of(m.to).current()); },
                    [&](view_msg::item_activated&) {
                        if (document* const shown = ed_window_by_id(state.document)) {
                            oo_tree_select_member(state, control_of(m.to).current()); // he may have left it meanwhile
                            // Activating leaves only the cursor at the member, where a mere move
                            // through the tree leaves its lines selected.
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
    // Stores the new id and compares the old one in a single step. A tree that was never filled
    // has id 0.
    const bool is_other_document = std::exchange(state.document, shown.id) != shown.id;
    const std::u32string name = shown.kind == source_kind::several ? std::u32string() : ed_declared_name(shown);
    std::vector<member_row> rows = oo_member_tree(ed_outline(shown), name, shown.text.lines.count());
    // Equal items keep the control untouched, so typing inside a member does not disturb the tree.
    // Another document always refills it, even with equal rows, so that open items are not carried
    // over.
    if (is_other_document || !std::ranges::equal(rows, state.rows, is_same_item))
        fill(tree, std::move(rows), is_other_document);
    else
        state.rows = std::move(rows); // the lines may be others
}

} // namespace zalvor
