/*
 * Puts a tree of the workspace beside a pane with whatever is chosen in it, adds tool and status
 * strips, and runs the commands that come from menus, keys, tools and drags. Its state is the one
 * global explorer, so there is one such window at a time, and the state is reset when the window
 * goes. The tree leads: going somewhere moves its choice, and follow_tree compares that with
 * explorer.listed and changes the pane. Leaving an editor may need the user's consent or have to
 * wait for a command, so listed can lag behind the tree. News of changes starts a timer, which has
 * tree, list and captions read again.
 */
#include "ide/explorer/explorer_frame.h"

#include "codes/ide_notices.h"
#include "ide/documents/commands/command_queue.h"
#include "ide/explorer/contents_pane.h"
#include "ide/explorer/metadata_nodes.h"
#include "ide/find_objects/find_window.h"
#include "ide/objects/object_commands.h"
#include "ide/objects/object_drag.h"
#include "ide/objects/object_operations.h"
#include "ide/options/option_sheet.h"
#include "ide/session/captions.h"
#include "ide/session/posted_commands.h"
#include "ide/session/quitting.h"
#include "ide/tree/class_nodes.h"
#include "ide/tree/workspace_nodes.h"
#include "ide/typelibs/type_nodes.h"
#include "memory/values/pockutil.h"
#include "parts/docking/dock_windows.h"
#include "parts/scaling.h"
#include "parts/splits/split_layout.h"
#include "parts/strips/status_strip.h"
#include "parts/strips/tool_strip.h"
#include "parts/views/view_input.h"
#include "platform/windows/input.h"
#include "platform/windows/look.h"
#include "platform/windows/pump.h"
#include "platform/windows/window.h"
#include "runtime/clocks.h"
#include "runtime/settings/cfgstore.h"
#include "runtime/settings/cmdline.h"
#include "runtime/settings/settings.h"
#include "runtime/text/utf.h"
#include "system/sysfns.h"

#include <cstdlib>
#include <memory>

namespace zalvor {

namespace {

using namespace object_command;

constexpr dock_id explorer_dock = session_docks | 0x20;
constexpr int tree_id = 404, splitter_id = 1025;
constexpr const char *flags_setting = "Explorer\\Flags", *width_setting = "Explorer\\TreeWidth",
                     *scope_setting = "Explorer\\Globals";
// Bits of explorer.bars, which is also what gets saved: 3 means status strips and tools without
// captions. Other numbers here would give saved settings another meaning.
enum shown_bar : int { status_shown = 1, tools_shown = 2, labels_shown = 4 };
enum status_id : int { heading_part = 1, count_part, size_part };

struct explorer_state {
    window_id frame{}, tools{}, heading{}, status{}, tree{}, contents{};
    chosen_node listed; // what the window beside the tree shows; no path: nothing
    int bars = 0;
    // refresh_waits is true from the moment the timer is set until refresh_now runs.
    bool refreshes_itself = false, refresh_waits = false;
    bool leaves_text = false;   // the user is asked about it, or it is being fixed
    double refresh_seconds = 0; // that the latest one took
    name_scope scope = name_scope::global;
    std::unique_ptr<notice_listener> news;
};
explorer_state explorer;

extent usual_size() {
    constexpr extent usual = {1000, 480}; // with the columns that are asked for most
    return {win_dpi_scale_always(usual.width), win_dpi_scale_always(usual.height)};
}

// Text that is empty counts as not set and gives the usual value, but a saved 0 is kept. So the
// scope, whose usual value is 1, comes back as local after 0 was saved.
int setting(const char* name, int usual) {
    const std::string kept = cfg_get_text(name);
    return kept.empty() ? usual : std::atoi(kept.c_str());
}

window_id list_pane() { return contents_list(explorer.contents); }
bool has_list() { return os_is_window(list_pane()); }

// What the strips say.

std::u32string free_space() {
    // This stays unknown when the system function fails; otherwise the number is taken from its
    // result.
    std::int64_t bytes = unknown_size;
    expl_in_workspace(explorer.scope, [&] {
        if (sysfn_workspace_available() == action::act_none) bytes = pock_ints(reg.result).front();
    });
    return U" " + props_format_bytes(bytes) + U" free.";
}

void show_sizes() {
    // Nothing is written while the status strips are hidden, which is why toggle_bar calls this
    // again after a change.
    if (!has_list() || !(explorer.bars & status_shown)) return;
    const auto text = [](std::int64_t bytes) { return bytes == unknown_size ? U"Unknown" : utf32_digits(bytes); };
    const object_list& list = objlist_of(list_pane());
    std::u32string count = utf32_digits(list.rows.size()) + U" object(s).";
    if (explorer.refreshes_itself) count += free_space();
    strip_set_status(explorer.status, count_part, count);
    // With 300 bytes listed and 100 of them selected it reads "300 bytes used (100 bytes
    // selected)". A size that cannot be told reads "Unknown".
    strip_set_status(explorer.status, size_part,
                     text(expl_listed_size(list)) + U" bytes used (" +
                         text(expl_listed_size(list, objlist_selected(list_pane()))) + U" bytes selected)");
}

// For a list of #.a in global scope the heading is "Contents of #.a (Global Scope)"; an editor
// gets no scope, and with nothing listed the heading is empty. The frame takes the caption from
// swin_caption, or the heading if that is empty.
void expl_set_caption() {
    std::u32string name;
    if (!explorer.listed.path.empty()) {
        name = utf32_from_utf16(explorer.listed.path);
        if (has_list()) name += explorer.scope == name_scope::global ? U" (Global Scope)" : U" (Local Scope)";
    }
    const std::u32string heading = name.empty() ? name : U"Contents of " + name;
    strip_set_status(explorer.heading, heading_part, heading);
    const std::u32string caption = swin_caption("EXPLORER", U"{WSID} Exploring [{XLOC}]", U"Explorer", name);
    os_set_text(explorer.frame, caption.empty() ? heading : caption);
}

// What lies beside the tree.

void fill_list(class_mask wanted) {
    // The new list takes over the sort order of the old one, while its rows are read afresh. The
    // order has to be copied before objlist_show puts the new list in place of the one that before
    // refers to. After 80 rows there is room for 90.
    const object_list& before = objlist_of(list_pane());
    object_list list{.rows = {}, .places = {}, .order = before.order, .scope = explorer.scope};
    list.rows.reserve(before.rows.size() + before.rows.size() / 8); // some may have come
    expl_list_fill(list, explorer.listed.path, wanted);
    objlist_show(list_pane(), std::move(list));
    show_sizes();
}

// Fills a pane that has been left, or one that already holds a list. listed is set first because
// fill_list and the caption read it. A node with a class mask gets a list, one whose provider has
// a show function gets the window that makes, and the rest open in an editor.
void expl_activate_node(const chosen_node& node) {
    explorer.listed = node;
    const node_provider& provider = wstree_provider_of(explorer.tree, node.kind);
    if (const class_mask wanted = expl_classes_of(node.kind)) {
        contents_show_list(explorer.contents);
        fill_list(wanted);
    } else if (provider.show) {
        contents_show(explorer.contents, provider.show(explorer.contents, node.path, node.kind));
    } else {
        contents_show_object(explorer.contents, node.path, explorer.scope);
    }
    expl_set_caption();
}

bool leave_contents() {
    struct leaving {
        leaving() { explorer.leaves_text = true; }
        // This runs on every way out. Since explorer is a global, the write is good even if the
        // frame was destroyed in the meantime.
        ~leaving() { explorer.leaves_text = false; }
    } const meanwhile;
    return contents_leave(explorer.contents);
}

// Brings the pane in line with the tree's choice. It may be called at any time: when the choice is
// what already shows, it does nothing.
void follow_tree() {
    if (explorer.leaves_text) return; // and looks at the tree again afterwards
    const chosen_node node = wstree_chosen(explorer.tree).value_or(chosen_node{});
    if (node == explorer.listed) return;
    const bool is_same_text = node.path == explorer.listed.path && !has_list() && expl_classes_of(node.kind) == 0;
    if (is_same_text) return void(explorer.listed = node); // a class, and a group of its members
    const bool both_are_lists = has_list() && expl_classes_of(node.kind) != 0;
    // What is queued is a refresh and not this node, because the tree may stand elsewhere by the
    // time it runs.
    if (contents_are_at_work(explorer.contents)) return ed_queue_work(expl_refresh_all);
    // One list can take the place of another without leaving, so leave_contents is not even called
    // then. In other cases it may ask the user, and false from it means that the editor stays.
    const bool stays = !both_are_lists && !leave_contents();
    // The frame can go while the contents are being left, so it is checked before the tree is used
    // again.
    if (!os_is_window(explorer.frame)) return;
    // The tree goes back to what still shows. The selection message this causes finds node equal
    // to listed and ends there.
    if (stays) return void(wstree_choose(explorer.tree, explorer.listed));
    // The tree is asked a second time because changes of its choice were ignored while leaves_text
    // was set; node may be out of date.
    explorer.listed = {};
    const chosen_node now = wstree_chosen(explorer.tree).value_or(chosen_node{});
    if (!now.path.empty()) expl_activate_node(now);
}

// The tree comes first, since a name that has gone can change its choice. follow_tree then settles
// what is listed, and the list is filled from that. Any other order could fill the list for a node
// that is no longer chosen.
void expl_refresh() {
    if (!os_is_window(explorer.frame)) return;
    wstree_refresh(explorer.tree);
    follow_tree();
    if (has_list() && !explorer.listed.path.empty()) fill_list(expl_classes_of(explorer.listed.kind));
    expl_set_caption(); // the workspace may have another name
}

// By itself it looks again at times. The more there is to see, the rarer: threads may change names without end.
constexpr int refresh_timer = 1;

void refresh_soon() {
    constexpr double least_pause = 0.2, pauses_for_work = 10;
    // A request that comes while one is waiting is dropped and does not restart the timer, so a
    // steady stream of news cannot put the refresh off for ever.
    if (std::exchange(explorer.refresh_waits, true)) return;
    // The pause is ten times what the latest refresh took, but at least 0.2 seconds: after 0.01
    // seconds of work it is 0.2, after 0.5 seconds it is 5.
    os_set_timer(explorer.frame, refresh_timer, std::max(least_pause, pauses_for_work * explorer.refresh_seconds));
}

// Also called without the timer, when the workspace has changed, so a timer still running is
// stopped. The flag must be cleared before refresh_soon is called below, which would otherwise
// return at once and leave no timer.
void refresh_now() {
    os_kill_timer(explorer.frame, refresh_timer);
    explorer.refresh_waits = false;
    if (has_list() && view_is_editing(list_pane())) return refresh_soon(); // the name is for a row that must stay
    const double start = rt_elapsed_ms();
    expl_refresh();
    explorer.refresh_seconds = (rt_elapsed_ms() - start) / 1000;
}

void expl_select_current_space() {
    std::u16string path;
    {
        // The block ends the context before the tree is navigated, which sets off follow_tree and
        // its work.
        const exec_context aside;
        path = expl_current_space();
    }
    // If the tree cannot go to that path, it goes to the root.
    if (!wstree_navigate(explorer.tree, path)) wstree_navigate(explorer.tree, u"#");
}

// Strips and menus.

void lay_out() {
    const auto show = [](window_id bar, bool shown) { shown ? os_show_window(bar) : os_hide_window(bar); };
    show(explorer.tools, explorer.bars & tools_shown);
    show(explorer.heading, explorer.bars & status_shown);
    show(explorer.status, explorer.bars & status_shown);
    const rect all = os_client_rect(explorer.frame);
    // Hidden tools have no height, so the heading moves up to the top. In a client area 480 high,
    // with tools of 40 and status strips of 24, the heading takes 40 to 64 and the status strip
    // 456 to 480.
    int top = explorer.bars & tools_shown ? strip_thickness(explorer.tools, all.width()) : 0;
    os_place_window(explorer.tools, {0, 0, all.right, top});
    if (!(explorer.bars & status_shown)) return;
    os_place_window(explorer.heading, {0, top, all.right, top + strip_status_height(explorer.heading)});
    os_place_window(explorer.status, {0, all.bottom - strip_status_height(explorer.status), all.right, all.bottom});
}

// Works from where the strips now stand, so lay_out has to run before the split asks for this. In
// the example of lay_out the panes get 64 to 456.
rect room_for_panes() {
    rect room = os_client_rect(explorer.frame);
    if (explorer.bars & tools_shown) room.top = os_window_rect(explorer.tools).bottom;
    if (!(explorer.bars & status_shown)) return room;
    return {room.left, os_window_rect(explorer.heading).bottom, room.right, os_window_rect(explorer.status).top};
}

void toggle_bar(int bar) {
    explorer.bars ^= bar;
    // Captions are part of the tools themselves, so the whole set is given anew; the other two
    // bits just show or hide strips.
    if (bar == labels_shown)
        strip_set_tools(explorer.tools, expl_tools(tool_set::explorer, explorer.bars & labels_shown));
    lay_out();
    split_layout(explorer.frame);
    show_sizes();
}

menu submenu(std::vector<menu_item> items) {
    const menu made = std::make_shared<menu_items>();
    made->items = std::move(items);
    return made;
}

// Builds a new menu at each call. explorer_menu can therefore add Close to its own without the
// context menu of the list getting it too.
menu object_menu() {
    return submenu({expl_menu_item(edit, U"&Edit", U"Enter"),
                    expl_menu_item(new_space, U"&New Namespace..."),
                    expl_menu_item(rename, U"&Rename", U"F2"),
                    expl_menu_item(copy, U"&Copy to...", U"Ctrl+C"),
                    expl_menu_item(move, U"&Move to..."),
                    expl_menu_item(erase, U"&Delete", U"Del"),
                    {.separator = true},
                    expl_menu_item(object_command::print, U"Prin&t..."),
                    expl_menu_item(print_setup, U"Print Set&up..."),
                    expl_menu_item(object_command::properties, U"&Properties", U"Alt+Enter")});
}

menu explorer_menu() {
    const menu objects = object_menu(), view = expl_view_menu();
    objects->items.push_back({.separator = true});
    objects->items.push_back(expl_menu_item(close, U"C&lose"));
    // The list of items is a temporary that lives as long as the loop, so its items can be moved
    // out of it.
    for (menu_item& item : std::vector<menu_item>{{.separator = true},
                                                  {.text = U"&Columns", .submenu = expl_columns_menu()},
                                                  {.text = U"&Sort", .submenu = expl_sort_menu(false)},
                                                  {.text = U"Sc&ope", .submenu = expl_scope_menu()},
                                                  expl_menu_item(auto_arrange, U"&Arrange Icons"),
                                                  {.separator = true},
                                                  expl_menu_item(tool_bar, U"&Toolbar"),
                                                  expl_menu_item(tool_labels, U"Toolbar Captio&ns"),
                                                  expl_menu_item(status_bars, U"Status &Bars"),
                                                  {.separator = true},
                                                  expl_menu_item(expand_all, U"E&xpand All"),
                                                  expl_menu_item(refresh, U"&Refresh", U"F5"),
                                                  expl_menu_item(auto_refresh, U"Refresh A&utomatically")})
        view->items.push_back(std::move(item));
    return submenu({{.text = U"&Objects", .submenu = objects},
                    {.text = U"&Select",
                     .submenu = submenu({expl_menu_item(select_all, U"&All", U"Ctrl+A"),
                                         expl_menu_item(select_functions, U"&Functions and Operators"),
                                         expl_menu_item(select_variables, U"&Variables"),
                                         expl_menu_item(select_none, U"&None"),
                                         expl_menu_item(invert, U"&Invert"),
                                         {.separator = true},
                                         expl_menu_item(find, U"Fi&nd Objects...", U"F3")})},
                    {.text = U"&View", .submenu = view},
                    {.text = U"&Go",
                     .submenu = submenu({expl_menu_item(parent, U"&Parent", U"Backspace"),
                                         expl_menu_item(current_space, U"&Current Namespace"),
                                         expl_menu_item(go_to, U"&Namespace...", U"Ctrl+G"),
                                         {.separator = true},
                                         expl_menu_item(set_session_space, U"&Work in This Namespace")})}});
}

void prepare_menu(menu_items& opening) {
    expl_prepare_menu(has_list() ? list_pane() : window_id::none, opening);
    // A menu that lacks the command is left as it is, so this can run for whichever menu opens.
    const auto check = [&](int command, bool on) {
        for (menu_item& item : opening.items)
            if (item.id == command) item.checked = on;
    };
    check(tool_bar, explorer.bars & tools_shown);
    check(status_bars, explorer.bars & status_shown);
    check(tool_labels, explorer.bars & labels_shown);
    check(auto_refresh, explorer.refreshes_itself);
}

void press_tools() {
    if (has_list()) expl_press_tools(explorer.tools, list_pane());
}

// Commands.

void toggle_refreshing() {
    explorer.refreshes_itself = !explorer.refreshes_itself;
    // Fixed names are listened for in either state; threads are added while it refreshes by
    // itself.
    explorer.news->want(explorer.refreshes_itself ? notice::threads | notice::name_fixed : notice::name_fixed);
    if (explorer.refreshes_itself) expl_refresh();
    show_sizes();
}

void ask_for_namespace() {
    // With nothing listed the question starts from the root. No answer leaves the tree where it
    // is.
    const std::u16string here = explorer.listed.path.empty() ? u"#" : explorer.listed.path;
    if (const auto path = expl_go_to_namespace(explorer.frame, here, explorer.scope))
        wstree_navigate(explorer.tree, *path);
}

void close_explorer() {
    // When the session was started with the explorer as its first window, closing it means
    // quitting, and that has its own question.
    if (rt_switches.opens == first_window::explorer) return swin_ask_to_quit();
    if (explorer.leaves_text) return;
    // The close is asked for again once the queued work runs. It comes back as close_asked to this
    // same function, which checks everything anew.
    if (contents_are_at_work(explorer.contents))
        return ed_queue_work([] { os_post(explorer.frame, msg::close_asked{}); });
    if (leave_contents()) os_destroy_window(explorer.frame);
}

// Commands for the frame itself return from the switch. What breaks out of it goes on to the list,
// if there is one, and then the tools are pressed to match.
void run(int command) {
    switch (command) {
    case parent: return wstree_choose_parent(explorer.tree);
    case refresh: return expl_refresh_all();
    case close: return close_explorer();
    case current_space: return expl_select_current_space();
    case go_to: return ask_for_namespace();
    case find: fobj_open(); return;
    case print_setup: cfg_sheet_show(sheet_mode::print_setup, explorer.frame); return;
    case tool_bar: return toggle_bar(tools_shown);
    case status_bars: return toggle_bar(status_shown);
    case tool_labels: return toggle_bar(labels_shown);
    case expand_all: return wstree_expand_all(explorer.tree);
    case auto_refresh: return toggle_refreshing();
    case set_session_space:
        // The change of namespace is posted to the session and not done here.
        if (!explorer.listed.path.empty() && !expl_refuse_when_busy(U"set session space", explorer.frame))
            swin_post_command({posted::change_space, utf32_from_utf16(explorer.listed.path)});
        return;
    case new_space:
        if (has_list() && !expl_refuse_when_busy(U"create new space", explorer.frame))
            expl_new_namespace(list_pane(), explorer.listed.path);
        return;
    case global_scope:
    // The scope is set first, and then the command goes on to the list like one for objects, which
    // can already see the new scope.
    case local_scope: explorer.scope = command == global_scope ? name_scope::global : name_scope::local; break;
    default: break;
    }
    if (has_list()) expl_run_object_command(list_pane(), command);
    press_tools();
}

void open_item(int row) {
    const std::u16string name = objlist_of(list_pane()).full_name(row);
    name_class is = name_class::undefined;
    // The list may be older than the workspace, so the name is looked up again in the scope that
    // is shown. If it is no longer there, the class stays undefined and the user is told.
    expl_in_workspace(explorer.scope, [&] {
        if (const symtab_entry* const entry = expl_existing_name(name)) is = entry->classified();
    });
    if (is == name_class::undefined)
        return expl_navigate_error_box(explorer.frame, U"The object " + utf32_from_utf16(name) + U" does not exist.");
    // A namespace is opened by moving the tree, which makes follow_tree list it. Other objects are
    // edited by expl_edit_object and leave the list in place.
    if (is == name_class::space)
        wstree_navigate(explorer.tree, name);
    else if (!expl_refuse_when_busy(U"edit", explorer.frame))
        expl_edit_object(name, explorer.scope);
}

bool take_key(window_id from, const msg::key_down& press) {
    // Tab goes from the tree to the contents and from anywhere else back to the tree; the contents
    // pane hands the focus on to its child. With Ctrl it is looked up like other keys.
    if (press.code == key::tab && !press.shift.control) {
        os_set_focus(from == explorer.tree ? explorer.contents : explorer.tree);
        return true;
    }
    const auto command = expl_key_command(press);
    if (command) run(*command);
    return command.has_value();
}

// Objects that are dragged can be dropped on a namespace in the tree, or on the list: those that come from there are
// copied under other names, or their icons move.
void drag_over(drop_msg::over& asked) {
    // The call that highlights also answers the node at that point. Away from the tree it gets no
    // point, which takes the highlight off. A node is accepted if it has a class mask, so nothing
    // can be dropped on a function.
    const bool is_over_tree = os_contains(explorer.tree, os_window_at(asked.on_screen));
    const auto node =
        wstree_drop_highlight(explorer.tree, is_over_tree ? std::optional(asked.on_screen) : std::nullopt);
    asked.accepted = is_over_tree ? node && expl_classes_of(node->kind) != 0 : has_list();
}

void wstree_drop(const drop_msg::dropped& it) {
    if (expl_refuse_when_busy(U"drop objects", explorer.frame)) return;
    const auto node = wstree_drop_highlight(explorer.tree, it.on_screen);
    // The node is already known here, so the highlight can go before the copying starts.
    wstree_drop_highlight(explorer.tree, {});
    if (node) expl_copy_names_to_namespace(explorer.frame, it.what.names, node->path, !it.what.copies, it.what.scope);
}

void expl_list_drop(const drop_msg::dropped& it) {
    // A drag that does not copy moves an icon, and just in the list it came from; from elsewhere
    // it does nothing here.
    if (it.what.copies) {
        if (!expl_refuse_when_busy(U"drop objects", explorer.frame))
            expl_copy_within(explorer.frame, it.what.names, it.what.scope);
    } else if (it.what.from == list_pane()) {
        objlist_move_icon(list_pane(), it.on_screen);
    }
}

void keep_settings() {
    cfg_set_int(flags_setting, explorer.bars);
    // The width is saved without the display's scale: 300 pixels at 150 percent are kept as 200,
    // and add_panes scales them up again for the display of that day.
    cfg_set_int(width_setting, win_dpi_unscale_always(os_window_rect(explorer.tree).width()));
    cfg_set_int(scope_setting, explorer.scope == name_scope::global);
}

reply explorer_procedure(message& m) {
    // The strips are placed before the message is passed on, because the split below then asks for
    // its free area, which is worked out from their places.
    return m.handle([&](msg::sized&) { lay_out(), m.pass(); },
                    [&](split_msg::free_area& area) { area.is = room_for_panes(); },
                    [&](msg::focus_gained&) { os_set_focus(explorer.tree); },
                    [&](objlist_msg::key_pressed& it) { return take_key(it.from, it.press); },
                    [&](strip_msg::tool_chosen& it) { run(it.id); },
                    [&](msg::menu_opening& it) { prepare_menu(*it.which); }, [&](msg::menu_chosen& it) { run(it.id); },
                    [&](msg::context_menu& it) {
                        // Elsewhere than over a list the message goes on, so the tree and an
                        // editor can answer with menus of their own.
                        if (!os_contains(explorer.contents, it.over) || !has_list()) return m.pass();
                        os_pop_up_menu(m.to, object_menu(), it.on_screen);
                        return reply(true);
                    },
                    [&](view_msg::selection_moved& it) { it.from == explorer.tree ? follow_tree() : show_sizes(); },
                    [&](view_msg::item_activated& it) {
                        if (it.from != explorer.tree) open_item(it.item);
                        return it.from != explorer.tree;
                    },
                    [&](view_msg::label_edited& it) {
                        expl_rename_item(it.from, it.item, it.text);
                        return true;
                    },
                    [&](objlist_msg::drag_begins& it) { expl_list_begin_drag(it.from, it.held); },
                    [&](drop_msg::over& asked) { drag_over(asked); },
                    [&](drop_msg::left&) { wstree_drop_highlight(explorer.tree, {}); },
                    [&](drop_msg::dropped& it) {
                        os_contains(explorer.tree, os_window_at(it.on_screen)) ? wstree_drop(it) : expl_list_drop(it);
                    },
                    [&](msg::timer& it) { it.id == refresh_timer ? refresh_now() : void(m.pass()); },
                    [&](expl_msg::workspace_changed&) { refresh_now(); }, [&](msg::close_asked&) { close_explorer(); },
                    [&](dock_msg::floating_size& it) {
                        // A size that is already given is kept.
                        if (!it.is) it.is = usual_size();
                    },
                    [&](msg::destroying&) {
                        // The order matters: the settings are read from the tree's window and from
                        // explorer, so they are saved first. The listener goes next, so no news
                        // can set a timer on a dying frame. The state is cleared last, after the
                        // other procedures have had the message.
                        keep_settings();
                        explorer.news.reset();
                        m.pass();
                        explorer = {};
                    });
}

void add_bars() {
    explorer.tools = strip_create_tools(explorer.frame, expl_tools(tool_set::explorer, explorer.bars & labels_shown));
    explorer.heading = strip_create_status(explorer.frame, {{.id = heading_part, .stretches = true}});
    explorer.status =
        strip_create_status(explorer.frame, {{.id = count_part, .stretches = true}, {.id = size_part, .columns = 48}});
}

// What contains others has a list beside the tree, whose menu serves these.
node_menu tree_menu(std::u16string_view path, int kind) {
    const bool is_object = kind == node_kind::variable || kind == node_kind::function || kind == node_kind::op;
    return is_object ? expl_menu_of(path, explorer.scope) : node_menu{};
}

void add_panes() {
    explorer.tree = wstree_create(explorer.frame, tree_id);
    explorer.contents = contents_create(explorer.frame);
    // The providers get a function and not a value, so they can read the scope as it is when they
    // need it.
    const auto scope = [] { return explorer.scope; };
    wstree_add_provider(explorer.tree, expl_class_provider(scope));
    node_provider workspace = expl_workspace_provider(scope, true);
    // Replaces the provider's own menu, so that variables, functions and operators get one here
    // and other nodes an empty one.
    workspace.commands = tree_menu;
    wstree_add_provider(explorer.tree, std::move(workspace));
    wstree_add_provider(explorer.tree, expl_metadata_provider());
    wstree_add_provider(explorer.tree, expl_ole_object_provider());
    wstree_add_provider(explorer.tree, expl_typelib_provider());
    constexpr int part_of_frame = 4;
    const int room = os_client_rect(explorer.frame).width();
    // A kept width of 0 means that none was saved, and one wider than the frame is of no use. In a
    // frame 1000 wide, 0 and 1200 both give a tree of 250, while 300 stays 300.
    const int kept = win_dpi_scale_always(setting(width_setting, 0)), usual = room / part_of_frame;
    split_install(explorer.frame);
    split_insert(explorer.frame, {.bar = {.id = splitter_id},
                                  .position = kept == 0 || kept > room ? usual : kept,
                                  .in = {},
                                  .first = explorer.tree,
                                  .second = explorer.contents});
}

// Builds the window from the inside out. The settings are read before the strips, since the
// captions of the tools depend on them, and none is returned if the frame cannot be made.
window_id expl_create_frame(window_id site) {
    explorer.frame = os_create_window(
        {.kind = window_kind::plain, .parent = site, .place = rect::of(usual_size()), .text = U"Explorer"}, {});
    if (explorer.frame == window_id::none) return explorer.frame;
    os_follow_shade(explorer.frame);
    explorer.bars = setting(flags_setting, 0);
    explorer.scope = setting(scope_setting, 1) ? name_scope::global : name_scope::local;
    explorer.news = std::make_unique<notice_listener>(notice::name_fixed, [](unsigned) { refresh_soon(); });
    add_bars();
    add_panes();
    // Until now the frame had no procedure of its own, so no message could reach
    // explorer_procedure while strips or panes were missing. It comes on top of what split_install
    // put there and sees messages first.
    os_push_procedure(explorer.frame, explorer_procedure);
    lay_out();
    split_layout(explorer.frame);
    expl_watch_changes(explorer.frame);
    // This has to follow the procedure: the choice in the tree is reported to the frame, and that
    // is what fills the pane.
    expl_select_current_space();
    press_tools();
    return explorer.frame;
}

} // namespace

window_id expl_window() { return explorer.frame; }
window_id expl_create_in(window_id parent) {
    return os_is_window(explorer.frame) ? window_id::none : expl_create_frame(parent);
}

void expl_install() {
    // Without refreshing by itself it looks again when the user turns to it.
    os_observe_focus([](window_id from, window_id to) {
        // This counts when the focus comes in from outside; moving between tree and list starts
        // nothing.
        if (os_is_window(explorer.frame) && os_contains(explorer.frame, to) && !os_contains(explorer.frame, from))
            refresh_soon();
    });
    // The menu bar is built once, here. Its check marks are brought up to date by prepare_menu
    // whenever one of its menus opens.
    ctl_dock_register({.id = explorer_dock,
                       .flags = dock_flag::usual,
                       .edge = split_edge::right,
                       .create = expl_create_frame,
                       .title = U"Explorer",
                       .bar = explorer_menu()});
}

void expl_show() {
    if (!os_is_window(explorer.frame)) ctl_dock_restore(ctl_dock_session_frame, explorer_dock);
    // Checked again, because restoring may not have produced a frame.
    if (os_is_window(explorer.frame)) ctl_dock_bring_forward(explorer.frame);
}

void expl_workspace_event(ws_event event) {
    if (!os_is_window(explorer.frame)) return;
    if (event == ws_event::cleared) {
        // A name being edited belongs to a row that has gone with the workspace. It is given up
        // first, since refresh_now puts itself off for as long as a row is being edited.
        if (has_list()) view_abandon_editing(list_pane());
        expl_refresh_all();
    }
    // Goes through the timer, so a quick run of lines leads to one refresh and not to one for
    // each.
    if (event == ws_event::after_line && explorer.refreshes_itself) refresh_soon();
}

} // namespace zalvor
