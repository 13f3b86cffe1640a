/*
 * Fills a tree control on demand from providers, each of which answers for a range of kinds. The
 * control holds labels and states, and a list beside it holds the facts of each item under the
 * same number, so items come and go through insert_items and remove_nodes. Opening an item makes
 * its children anew, and closing discards them. A refresh replaces only the stretch of children
 * that differs, and then opens again what was open. "Expand all" gathers a branch in timed steps,
 * and puts it into the control at the end.
 */
#include "ide/tree/workspace_tree.h"

#include "ide/dialogs/dialog_table.h"
#include "ide/tree/branch_walk.h"
#include "ide/workspace_view/object_pane.h"
#include "parts/views/view_input.h"
#include "platform/windows/pump.h"
#include "platform/windows/window.h"
#include "runtime/clocks.h"
#include "runtime/settings/settings.h"
#include "runtime/syserror.h"
#include "runtime/text/text.h"
#include "runtime/text/utf.h"

#include <algorithm>
#include <cstdlib>
#include <memory>
#include <ranges>

namespace zalvor {

namespace {

enum fault : int { overlapping_kinds = 1, unknown_kind = 2 };
constexpr std::uint32_t tree_fault = 750;

// The refresh compares these and the label: an item for which both are equal stays as it is.
struct node_facts {
    int kind = 0, picture = 0;
    bool may_open = false, is_elsewhere = false;
    bool operator==(const node_facts&) const = default;
};
node_facts facts_of(const tree_node& node) { return {node.kind, node.picture, node.may_open, node.is_elsewhere}; }

struct tree_state {
    std::vector<node_provider> providers;
    // Has to change together with the control, since both are indexed by the item's number.
    std::vector<node_facts> facts; // of each item of the control
    // An item number, so it goes stale when items move. wstree_refresh therefore clears it first.
    int marked = no_item;          // something may be dropped on it
    node_menu commands;            // of the menu that has popped up
};

tree_state& state_of(window_id tree) { return os_data<tree_state>(tree); }
tree_control& control_of(window_id tree) { return *os_control<tree_control>(tree); }

bool is_group(std::u32string_view text) { return text.starts_with(U'['); }

bool is_same_name(std::u32string_view a, std::u32string_view b) { // ⎕SE and ⎕se are
    // Case is ignored only if both names begin with ⎕: abc and ABC remain two names.
    if (!a.starts_with(U'⎕') || !b.starts_with(U'⎕')) return a == b;
    return rt_wcsicmp(utf16_from_utf32(a), utf16_from_utf32(b)) == 0;
}

std::vector<int> children_of(window_id tree, int item) {
    std::vector<int> children;
    const tree_control& control = control_of(tree);
    // Items are numbered from top to bottom, with all that lies below one directly behind it. If 2
    // has the children 3 and 5, and 4 lies below 3, then after(3) is 5. For no_item the roots are
    // listed, which counts on its lying just before item 0.
    const int end = item == no_item ? control.count() : control.after(item);
    for (int at = item + 1; at < end; at = control.after(at)) children.push_back(at);
    return children;
}

int wstree_find_child(window_id tree, int parent, std::u32string_view text) {
    const tree_control& control = control_of(tree);
    for (const int child : children_of(tree, parent))
        if (is_same_name(control.label(child), text)) return child;
    return no_item;
}

char16_t separator_at(window_id tree, int item) {
    // Comes from the provider of the item's kind, so a kind that no provider serves ends in the
    // fault there.
    return char16_t(wstree_provider_of(tree, state_of(tree).facts[item].kind).separator);
}

std::u16string wstree_item_full_name(window_id tree, int item) {
    // The way is gathered upwards and joined downwards. With a dot as separator, x in [Vars] in #
    // becomes #.x, since a group adds nothing. The separator of the item itself serves for the
    // whole way.
    std::vector<int> way;
    for (int at = item; at != no_item; at = control_of(tree).parent(at)) way.push_back(at);
    std::u16string name;
    for (const int at : way | std::views::reverse)
        name = wstree_path_below(name, separator_at(tree, item), control_of(tree).label(at));
    return name;
}

std::vector<tree_node> nodes_below(window_id tree, std::u16string_view path, int kind) {
    const node_provider& provider = wstree_provider_of(tree, kind);
    return provider.children ? provider.children(path, kind) : std::vector<tree_node>();
}
std::vector<tree_node> nodes_below(window_id tree, int item) {
    return nodes_below(tree, wstree_item_full_name(tree, item), state_of(tree).facts[item].kind);
}

tree_item item_for(const tree_node& node, int depth = 0) {
    return {.text = node.text,
            .depth = depth,
            .picture = node.picture,
            .selected_picture = node.picture,
            .may_open = node.may_open};
}

void insert_items(window_id tree, int parent, int at, const std::vector<tree_item>& items,
                  const std::vector<node_facts>& facts) {
    std::vector<node_facts>& all = state_of(tree).facts;
    // The facts go in before the items, and in remove_nodes they go out after them, so the control
    // doesn't hold more items than there are facts.
    all.insert(all.begin() + at, facts.begin(), facts.end());
    control_of(tree).insert(parent, at, items);
}

void add_nodes(window_id tree, int parent, int at, std::span<const tree_node> nodes) {
    std::vector<tree_item> items;
    std::vector<node_facts> facts;
    for (const tree_node& node : nodes) items.push_back(item_for(node)), facts.push_back(facts_of(node));
    insert_items(tree, parent, at, items, facts);
    // The state can be set only once the items are there. They were added without children, so
    // node i is item at + i.
    for (std::size_t i = 0; i < nodes.size(); ++i) {
        if (!nodes[i].is_bold) continue;
        item_state state = control_of(tree).state(at + int(i));
        state.bold = true;
        control_of(tree).set_state(at + int(i), state);
    }
}

// From `first` up to but not including `end`, with all that lies below these siblings.
void remove_nodes(window_id tree, int first, int end) { // siblings
    std::vector<node_facts>& all = state_of(tree).facts;
    control_of(tree).remove(first, end);
    all.erase(all.begin() + first, all.begin() + end);
}

void discard_children(window_id tree, int item) {
    tree_control& control = control_of(tree);
    // If the choice lies within what goes, the parent takes it over before the removal.
    if (control.current() > item && control.current() < control.after(item)) control.select({item});
    remove_nodes(tree, item + 1, control.after(item));
}

void populate(window_id tree, int item) {
    discard_children(tree, item);
    const std::vector<tree_node> nodes = nodes_below(tree, item);
    add_nodes(tree, item, item + 1, nodes);
    // Corrects what the node promised: if it turns out to be empty, it can no longer be opened.
    control_of(tree).set_may_open(item, !nodes.empty());
}

void set_expanded(window_id tree, int item, bool expanded = true) {
    item_state open = control_of(tree).state(item);
    open.expanded = expanded;
    control_of(tree).set_state(item, open);
}

void open(window_id tree, int item) {
    // An open item keeps its children, and with them what is open further down.
    if (control_of(tree).state(item).expanded) return;
    populate(tree, item);
    set_expanded(tree, item);
}

// Refreshing.

// Which items are open, and which below them.
struct opened_item {
    std::u32string text;
    std::vector<opened_item> inside;
};

// Labels are kept instead of item numbers, because the numbers shift as soon as something is
// replaced.
std::vector<opened_item> opened_among(window_id tree, std::span<const int> items) {
    std::vector<opened_item> opened;
    for (const int item : items)
        if (state_of(tree).facts[item].may_open && control_of(tree).state(item).expanded)
            opened.push_back({control_of(tree).label(item), opened_among(tree, children_of(tree, item))});
    return opened;
}

void open_again(window_id tree, int parent, const std::vector<opened_item>& opened) {
    for (const opened_item& one : opened) {
        const int item = wstree_find_child(tree, parent, one.text);
        // What has gone, or can no longer be opened, is dropped together with all that was open in
        // it.
        if (item == no_item || !control_of(tree).item(item).may_open) continue;
        // Opening creates the children among which the next call searches.
        open(tree, item);
        open_again(tree, item, one.inside);
    }
}

// What lies between the items at both ends that stay the same is made anew, in one go: each change to the control costs
// as much as all its items.
struct changed_part {
    std::vector<int> old;
    // Only a view of the nodes given to the constructor, which have to outlive this object.
    std::span<const tree_node> fresh;
    int at = 0, end = 0; // in the control

    changed_part(window_id tree, int parent, const std::vector<tree_node>& nodes)
        : old(children_of(tree, parent)), fresh(nodes), at(parent + 1), end(control_of(tree).after(parent)) {
        const tree_control& control = control_of(tree);
        const std::vector<node_facts>& facts = state_of(tree).facts;
        const auto is_same = [&](int item, const tree_node& node) {
            return facts[item] == facts_of(node) && control.label(item) == node.text;
        };
        // With a b c before and a x c now, a stays at the front and c at the back, leaving b to be
        // replaced by x. With a c before and a b c now, no old item is left, `at` equals `end`,
        // and b goes in before c.
        std::size_t same = 0;
        while (same < std::min(old.size(), fresh.size()) && is_same(old[same], fresh[same])) ++same;
        old.erase(old.begin(), old.begin() + std::ptrdiff_t(same));
        fresh = fresh.subspan(same);
        // With no old items left, the new ones go behind the last child.
        at = old.empty() ? end : old.front();
        while (!old.empty() && !fresh.empty() && is_same(old.back(), fresh.back())) {
            // The end moves up to the start of an item that stays, so its whole branch is kept.
            end = old.back();
            old.pop_back();
            fresh = fresh.first(fresh.size() - 1);
        }
    }
};

void replace(window_id tree, int parent, const changed_part& part) {
    tree_control& control = control_of(tree);
    const int current = control.current();
    // The choice may also lie deeper in the part that goes.
    const bool had_current = current >= part.at && current < part.end;
    const std::u32string chosen = had_current ? control.label(current) : std::u32string();
    const std::vector<opened_item> opened = opened_among(tree, part.old);
    // The parent holds the choice meanwhile. It moves on only if a direct child has the old label
    // afterwards; otherwise the parent stays chosen.
    if (had_current) control.select({parent});
    remove_nodes(tree, part.at, part.end);
    add_nodes(tree, parent, part.at, part.fresh);
    open_again(tree, parent, opened);
    const int again = had_current ? wstree_find_child(tree, parent, chosen) : no_item;
    if (again != no_item) control.select({again});
}

void refresh(window_id tree, int item) {
    const int kind = state_of(tree).facts[item].kind;
    const node_provider& provider = wstree_provider_of(tree, kind);
    // A closed item needs no work, since its children are made anew when it opens. A provider can
    // also say that the contents of a kind don't change.
    if (!control_of(tree).state(item).expanded || (provider.stays && provider.stays(kind))) return;
    const std::vector<tree_node> nodes = nodes_below(tree, item);
    const changed_part changed(tree, item, nodes);
    if (!changed.old.empty() || !changed.fresh.empty()) replace(tree, item, changed);
    control_of(tree).set_may_open(item, !nodes.empty());
    const tree_control& control = control_of(tree);
    const std::vector<node_facts>& facts = state_of(tree).facts;
    // The end is asked for on each pass, because refreshing a child may add or remove items below
    // it.
    for (int child = item + 1; child < control.after(item); child = control.after(child))
        if (facts[child].may_open) refresh(tree, child);
}

// The item of a path such as #.a.b, or the last one on the way that is there. Paths with another separator, as those of
// the metadata have, lead nowhere.
int item_at(window_id tree, std::u16string_view path, bool opens) {
    int item = no_item;
    while (!path.empty()) {
        // Without a dot the rest of the path is one name. For #.a.b the names are #, a and b in
        // turn, with a.b left after the first.
        const std::size_t dot = std::min(path.find(u'.'), path.size());
        // Children exist only below opened items, so without opening the search sees just what is
        // there already.
        if (opens && item != no_item) open(tree, item);
        const int child = wstree_find_child(tree, item, utf32_from_utf16(path.substr(0, dot)));
        if (child == no_item) return item;
        item = child;
        path.remove_prefix(std::min(dot + 1, path.size()));
    }
    return item;
}

void mark(window_id tree, int item, bool on) {
    if (item == no_item) return;
    item_state state = control_of(tree).state(item);
    state.highlighted = on;
    control_of(tree).set_state(item, state);
}

int depth_limit() {
    constexpr int usual = 48;
    // The setting is read once and then kept. Text that isn't a number counts as 0, and with that
    // no levels are gathered.
    static const int limit = [] {
        const std::string given = cfg_get_text("EXPLORER_DEPTH_LIMIT");
        return given.empty() ? usual : std::min(std::atoi(given.c_str()), tree_control::deepest);
    }();
    return limit;
}

// "Expand all" goes on while the user does other things, and he can end it.

struct expansion {
    std::unique_ptr<branch_walk> below;
    // The item's number may shift while the gathering goes on; the handle still finds it.
    int handle = 0; // of the item
    double began = 0;
    window_id dialog = window_id::none;
};
constexpr int expansion_timer = 11; // for the next step, when nothing else waits

void show_branch(window_id tree, int item, const std::vector<branch_node>& nodes) {
    discard_children(tree, item);
    set_expanded(tree, item, false); // what doesn't show is quickly opened
    std::vector<tree_item> items;
    std::vector<node_facts> facts;
    for (const branch_node& one : nodes)
        items.push_back(item_for(one.node, one.depth)), facts.push_back(facts_of(one.node));
    insert_items(tree, item, item + 1, items, facts);
    // The nodes come in the order of the control, parents before their children, so node i is item
    // + 1 + i. The item itself is opened last, when all below it is in place.
    for (std::size_t i = 0; i < nodes.size(); ++i)
        if (nodes[i].is_open) set_expanded(tree, item + 1 + int(i));
    set_expanded(tree, item);
}

void end_expansion(window_id tree) {
    // The state is emptied before anything else, so the next tick of the timer finds no walk and
    // stops the timer.
    const expansion ended = std::exchange(os_data<expansion>(tree), {});
    os_destroy_window(ended.dialog);
    if (!ended.below) return;
    // If the item has gone in the meantime, what was found is dropped.
    for (int item = 0; item < control_of(tree).count(); ++item)
        if (control_of(tree).handle(item) == ended.handle) return show_branch(tree, item, ended.below->found());
}

void offer_to_cancel(window_id tree) {
    const dialog_table table{.title = U"Expanding",
                             .contents =
                                 item::column({item::label(U"There is much to show. It can be left at what is found."),
                                               item::buttons({item::cancel()})})};
    os_data<expansion>(tree).dialog = dlg_open(tree, table);
}

void wstree_expand_to_limit(window_id tree) {
    constexpr double step = 0.02, patience_ms = 500;
    expansion& running = os_data<expansion>(tree);
    // The timer goes on ticking until a tick arrives here without a walk.
    if (!running.below) return os_kill_timer(tree, expansion_timer);
    // Cancel shows itself by the dialog's window being gone, which is why it matters whether there
    // was one.
    const bool was_offered = running.dialog != window_id::none,
               is_cancelled = was_offered && !os_is_window(running.dialog);
    // A cancelled walk takes no further step, but what it has found is still shown. Otherwise a
    // tick works for about 0.02 seconds, and the dialog appears only after 500 ms.
    if (is_cancelled || !running.below->goes_on(step)) return end_expansion(tree);
    if (!was_offered && rt_elapsed_ms() > running.began + patience_ms) offer_to_cancel(tree);
}

// The menu of the item under the mouse, or else of the chosen one. False: it has none.
bool pop_up_commands(window_id tree, const msg::context_menu& asked) {
    const int item = asked.by_key ? no_item : control_of(tree).hit(os_from_screen(tree, asked.on_screen)).item;
    if (item != no_item && item != control_of(tree).current()) {
        control_of(tree).select({item});
        // A choice made by code is told to the tree as if the user had made it.
        os_send(tree, view_msg::selection_moved{tree});
    }
    const auto chosen = wstree_chosen(tree);
    const auto commands = chosen ? wstree_provider_of(tree, chosen->kind).commands : nullptr;
    if (!commands) return false;
    // Kept in the state, since the command runs only when menu_chosen arrives later.
    state_of(tree).commands = commands(chosen->path, chosen->kind);
    const menu offered = std::make_shared<menu_items>();
    offered->items = state_of(tree).commands.items;
    return !offered->items.empty() && os_pop_up_menu(tree, offered, asked.on_screen);
}

reply wstree_procedure(message& m) {
    if (const auto* const it = m.as<msg::context_menu>(); it && pop_up_commands(m.to, *it)) return true;
    if (const auto* const it = m.as<msg::menu_chosen>(); it && state_of(m.to).commands.run) {
        state_of(m.to).commands.run(m.to, it->id);
        // The command may have changed what the tree shows.
        wstree_refresh(m.to);
        return true;
    }
    if (const auto* const it = m.as<view_msg::expanding>()) {
        if (it->opens)
            populate(m.to, it->item);
        else
            discard_children(m.to, it->item);
        return 0;
    }
    if (const auto* const tick = m.as<msg::timer>(); tick && tick->id == expansion_timer) {
        wstree_expand_to_limit(m.to);
        return 0;
    }
    // Only the dialog is dealt with here; the message goes on to view_serve below.
    if (m.is<msg::destroying>()) os_destroy_window(std::exchange(os_data<expansion>(m.to), {}).dialog);
    // The parent sees a key first, and the tree gets it only if the parent hasn't used it.
    if (const auto* const press = m.as<msg::key_down>();
        press && os_send(os_parent(m.to), objlist_msg::key_pressed{m.to, *press}))
        return true;
    return view_serve(m, {.tells_selection = true});
}

} // namespace

window_id wstree_create(window_id parent, int id) {
    const window_id tree = os_create_window(
        {.kind = window_kind::tree_view, .parent = parent, .id = id, .visible = true}, wstree_procedure);
    if (tree != window_id::none) control_of(tree).set_pictures(expl_object_images(false));
    return tree;
}

void wstree_add_provider(window_id tree, node_provider provider) {
    // Both ends belong to a range: 0 to 255 goes with one that starts at 256, but not with one
    // that starts at 255. This lets wstree_provider_of take the first match.
    for (const node_provider& other : state_of(tree).providers)
        if (provider.first_kind <= other.last_kind && provider.last_kind >= other.first_kind)
            fatal_syserror(tree_fault, overlapping_kinds);
    state_of(tree).providers.push_back(provider);
    if (provider.roots) add_nodes(tree, no_item, control_of(tree).count(), provider.roots());
}

// The reference holds until another provider is added, which may move the list.
const node_provider& wstree_provider_of(window_id tree, int kind) {
    for (const node_provider& provider : state_of(tree).providers)
        if (kind >= provider.first_kind && kind <= provider.last_kind) return provider;
    fatal_syserror(tree_fault, unknown_kind);
}

std::optional<chosen_node> wstree_chosen(window_id tree) {
    const int item = control_of(tree).current();
    if (item == no_item) return {};
    return chosen_node{wstree_item_full_name(tree, item), state_of(tree).facts[item].kind};
}

bool wstree_navigate(window_id tree, std::u16string_view path) {
    const int item = item_at(tree, path, true);
    // item_at may have stopped on the way, and the full name shows whether it got to the end. What
    // it opened by then stays open.
    if (item == no_item || wstree_item_full_name(tree, item) != path) return false;
    open(tree, item);
    control_of(tree).select({item});
    control_of(tree).reveal(item);
    os_send(tree, view_msg::selection_moved{tree});
    return true;
}

// Only looks among the items that are in the control, and opens nothing.
bool wstree_choose(window_id tree, const chosen_node& node) {
    const std::u32string path = utf32_from_utf16(node.path);
    for (int item = 0; item < control_of(tree).count(); ++item) {
        if (state_of(tree).facts[item].kind != node.kind) continue;
        const std::u32string label = control_of(tree).label(item);
        // A cheap test before the full name is put together. A group's label isn't part of its
        // path, so it can't be tested like this.
        if (!is_group(label) && !path.ends_with(label)) continue;
        if (wstree_item_full_name(tree, item) != node.path) continue;
        control_of(tree).select({item});
        return true;
    }
    return false;
}

void wstree_choose_parent(window_id tree) {
    const int item = control_of(tree).current();
    if (item == no_item || control_of(tree).parent(item) == no_item) return;
    control_of(tree).select({control_of(tree).parent(item)});
    os_send(tree, view_msg::selection_moved{tree});
}

void wstree_refresh(window_id tree) {
    // Path and kind are noted, because the item's number may mean something else afterwards.
    const auto before = wstree_chosen(tree);
    wstree_drop_highlight(tree, {}); // another item may stand there afterwards
    const tree_control& control = control_of(tree);
    for (int root = 0; root < control.count(); root = control.after(root)) {
        // A closed root isn't filled, but whether it can be opened is found out again.
        if (!control_of(tree).state(root).expanded)
            control_of(tree).set_may_open(root, !nodes_below(tree, root).empty());
        refresh(tree, root);
    }
    if (wstree_chosen(tree) == before) return;
    if (before && !wstree_choose(tree, *before)) // then what it was in
        control_of(tree).select({std::max(0, item_at(tree, before->path, false))});
    os_send(tree, view_msg::selection_moved{tree});
}

std::optional<chosen_node> wstree_drop_highlight(window_id tree, std::optional<point> on_screen) {
    const int item = on_screen ? control_of(tree).hit(os_from_screen(tree, *on_screen)).item : no_item;
    int& marked = state_of(tree).marked;
    // The number is tested against the count, since the marked item may have gone. The old mark
    // has to go before the new number replaces it.
    if (marked != item && marked < control_of(tree).count()) mark(tree, marked, false);
    marked = item;
    if (item == no_item) return {};
    mark(tree, item, true);
    return chosen_node{wstree_item_full_name(tree, item), state_of(tree).facts[item].kind};
}

void wstree_expand_all(window_id tree) {
    const int item = control_of(tree).current();
    // What is elsewhere isn't expanded here, just as the walk doesn't go into such nodes further
    // down.
    if (item == no_item || state_of(tree).facts[item].is_elsewhere) return;
    // Asks by path and kind, as the nodes of the walk have no items in the control yet.
    const auto children = [tree](std::u16string_view path, int kind) { return nodes_below(tree, path, kind); };
    // With a limit of 48, an item at depth 2 gets 45 levels below it.
    const int levels = depth_limit() - control_of(tree).item(item).depth - 1;
    // An expansion that still runs is given up together with its dialog, and what it found isn't
    // shown.
    os_destroy_window(std::exchange(os_data<expansion>(tree), {}).dialog);
    os_data<expansion>(tree) = {
        .below = std::make_unique<branch_walk>(children, separator_at(tree, item), *wstree_chosen(tree), levels),
        .handle = control_of(tree).handle(item),
        .began = rt_elapsed_ms()};
    constexpr double at_once = 0.001;
    os_set_timer(tree, expansion_timer, at_once);
}

// With a dot, #.a and b give #.a.b, while #.a and [Vars] give #.a again. An empty path gets no
// separator, so a root is just its own text.
std::u16string wstree_path_below(std::u16string_view path, char16_t separator, std::u32string_view text) {
    std::u16string below(path);
    if (is_group(text)) return below;
    if (!below.empty()) below += separator;
    return below + utf16_from_utf32(text);
}

} // namespace zalvor
