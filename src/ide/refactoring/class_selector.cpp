/*
 * Shows a tree of the workspace in a small tool window and hands the path of the chosen node to a
 * callback. The window's data holds the tree and the callback; the procedure reads them for each
 * message. A choice, Escape and the loss of activation all end the same way: end_selection is
 * posted, and the window is destroyed when that arrives.
 */
#include "ide/refactoring/class_selector.h"

#include "ide/tree/class_nodes.h"
#include "ide/tree/workspace_nodes.h"
#include "ide/workspace_view/object_pane.h"
#include "parts/monitor_fit.h"
#include "parts/scaling.h"
#include "parts/views/view_input.h"
#include "platform/windows/input.h"
#include "platform/windows/look.h"
#include "platform/windows/pump.h"
#include "platform/windows/window.h"

namespace zalvor {

namespace {

struct selector_state {
    window_id tree{};
    std::function<void(std::u16string)> chosen;
};
struct end_selection {}; // posted, since a message of the tree is being served

// False: what is selected is no class.
bool take_choice(window_id selector) {
    // A copy, so that the callback lives on even if the window and its data go away while it runs.
    const selector_state state = os_data<selector_state>(selector);
    const auto node = wstree_chosen(state.tree);
    bool is_class = false;
    // The path is looked up from the global scope, the same one that the tree's provider is given.
    // Without a node or an entry is_class stays false.
    expl_in_workspace(name_scope::global, [&] {
        const symtab_entry* const entry = node ? expl_existing_name(node->path) : nullptr;
        is_class = entry && expl_has_script(entry);
    });
    if (!is_class) return false;
    // Posted ahead of the callback, so the end is already on its way whatever the callback does.
    os_post(selector, end_selection{});
    state.chosen(node->path);
    return true;
}

reply take_key(window_id selector, const msg::key_down& press) {
    // Enter on a node that is no class gives false and leaves the window open.
    if (press.code == key::enter) return take_choice(selector);
    if (press.code != key::escape) return false;
    os_post(selector, end_selection{});
    return true;
}

reply selector_procedure(message& m) {
    const window_id tree = os_data<selector_state>(m.to).tree;
    return m.handle([&](msg::sized& to) { os_place_window(tree, rect::of(to.to)); },
                    [&](msg::focus_gained&) { os_set_focus(tree); },
                    [&](msg::activated& it) {
                        m.pass();
                        if (!it.now) os_post(m.to, end_selection{});
                    },
                    [&](view_msg::item_activated&) { return take_choice(m.to); },
                    [&](objlist_msg::key_pressed& it) { return take_key(m.to, it.press); },
                    [&](end_selection&) { os_destroy_window(m.to); });
}

} // namespace

void refac_class_selector(window_id owner, std::function<void(std::u16string path)> chosen) {
    constexpr int width = 260, height = 300;
    const rect wanted = rect::at(os_pointer(), {win_dpi_scale_always(width), win_dpi_scale_always(height)});
    const window_id selector = os_create_window({.kind = window_kind::plain,
                                                 .parent = owner,
                                                 .place = win_whole_on_monitor(wanted),
                                                 .style = {.tool = true},
                                                 .text = U"Move to Class",
                                                 .top_level = true,
                                                 .follows_shade = true},
                                                selector_procedure);
    if (selector == window_id::none) return;
    const window_id tree = wstree_create(selector, 0);
    // The procedure finds no tree in the window's data until this is set.
    os_data<selector_state>(selector) = {.tree = tree, .chosen = std::move(chosen)};
    wstree_add_provider(tree, expl_workspace_provider([] { return name_scope::global; }, false));
    wstree_navigate(tree, u"#");
    // Sizes that came while the window was being created could not reach the tree, so the present
    // one is sent again to make it fill the window.
    os_send(selector, msg::sized{os_client_rect(selector).size()});
    os_show_window(selector);
    os_set_focus(tree);
}

} // namespace zalvor
