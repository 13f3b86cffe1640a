/*
 * Runs the one Find Objects window and, in it, at most one search at a time. find() turns the
 * options into an object_search and sets a timer; each tick then does a short step in
 * fobj_run_search, so the window can answer in between, until end_search shows the result.
 * Buttons, menus, tools and keys meet in run(), which hands what it does not know to the commands
 * of the list. The scope and the order of sorting live in the list, so whatever replaces its
 * contents has to carry them over.
 */
#include "ide/find_objects/find_window.h"

#include "ide/find/search_history.h"
#include "ide/find_objects/find_options.h"
#include "ide/objects/object_commands.h"
#include "ide/objects/object_drag.h"
#include "ide/objects/object_operations.h"
#include "ide/properties/property_sheet.h"
#include "parts/dialogs/message_boxes.h"
#include "parts/monitor_fit.h"
#include "parts/scaling.h"
#include "parts/strips/status_strip.h"
#include "parts/views/view_input.h"
#include "platform/windows/controls/controls.h"
#include "platform/windows/input.h"
#include "platform/windows/look.h"
#include "platform/windows/pump.h"
#include "platform/windows/window.h"
#include "runtime/clocks.h"
#include "runtime/text/utf.h"
#include "session/text/text_search.h"

#include <memory>

namespace zalvor {

namespace {

constexpr std::u32string_view search_error = U"Search Error";

// These numbers share the dialog with the ids of the options page, and the switch in run() with
// object_command, so a new one has to differ from both.
enum item_id : int { find_now = 150, stop, new_search, results = 190, status = 31, close_window = 160, tools = 401 };
enum status_id : int { state_part = 1, selected_part };

window_id finder = window_id::none;

struct running_search {
    object_search search;
    object_list found;
    double next_look = 0; // when what was found is shown, in milliseconds
};
// Set exactly while a search is on. Whoever empties it need not stop the timer: the next tick
// does.
std::unique_ptr<running_search> running;

constexpr int search_timer = 1; // for the next step, when nothing else waits

window_id list_pane() { return dlg_item(finder, results); }
// The list exists from the beginning, but hidden, and find() reads the scope from it even then;
// once it shows, a search has been started.
bool has_results() { return os_is_window(list_pane()) && os_is_visible(list_pane()); }

void show_state(std::u32string_view text) { strip_set_status(dlg_item(finder, status), state_part, text); }

void tell(std::u32string text) {
    dlg_message_box(finder,
                    {.caption = std::u32string(search_error), .text = std::move(text), .icon = box_icon::error});
}

void show_selected_size() {
    const std::vector<int> selected = objlist_selected(list_pane());
    const std::int64_t bytes = expl_listed_size(objlist_of(list_pane()), selected);
    const std::u32string number = bytes == unknown_size ? U"Unknown" : utf32_digits(bytes);
    strip_set_status(dlg_item(finder, status), selected_part, number + U" bytes selected");
}

void fobj_set_busy(bool busy) {
    dlg_enable_item(finder, stop, busy);
    dlg_enable_item(finder, find_now, !busy);
    dlg_enable_item(finder, new_search, !busy);
    // Moves the focus off the button that has just been disabled to its counterpart, which is
    // enabled by now and can take it. Focus in another item stays there.
    const window_id from = dlg_item(finder, busy ? find_now : stop), to = dlg_item(finder, busy ? stop : find_now);
    if (os_focus() == from || os_focus() == window_id::none) os_set_focus(to);
}

void show_messages_if_any(const object_list& list) {
    const bool any = std::ranges::any_of(list.rows, [](const listed_object& row) { return !row.message.empty(); });
    objlist_show_column(list_pane(), object_column::message, any);
}

void show_found(object_list found) {
    // The user may have changed the order during the search, so it is taken from the list each
    // time. The scope is not, as find() has put it into found.
    found.order = objlist_of(list_pane()).order;
    found.sort();
    show_messages_if_any(found);
    objlist_show(list_pane(), std::move(found));
}

// As high as what it shows, and wholly on the screen. The list keeps the room that it has.
void fit_window(int room_for_list = 0) {
    const rect now = os_window_rect(finder);
    const int menu_bar = now.height() - os_client_rect(finder).height();
    const int title = os_metric(metric::caption_height); // about as high as the desktop's, which has a lower edge, too
    const extent contents = dlg_natural_size(finder);
    // A width that holds the items is kept. Without results the height is just what the items
    // need, so hiding a row of options shrinks the window; with results the present height is the
    // least.
    const int width = std::max(now.width(), contents.width), least = contents.height + menu_bar;
    const int height = has_results() ? std::max(now.height(), least + room_for_list) : least;
    // The title is treated as lying outside the window's rectangle, so its height is added above
    // and below before the place is made to fit the monitor, and taken off again after: with a
    // title of 30, a height of 400 is fitted as 460.
    rect place = win_whole_on_monitor(rect::at(now.corner() - point{0, title}, {width, height + 2 * title}));
    place.top += title, place.bottom -= title;
    os_set_size_limits(finder, {std::min(contents.width, place.width()), std::min(least, place.height())});
    os_place_window(finder, place);
    dlg_lay_out(finder);
}

// The list comes with the first search.
void fobj_prepare_results() {
    constexpr int room_for_list = 200;
    // Shown before fitting, because fit_window makes room for the list only when has_results() is
    // true.
    if (!has_results()) {
        dlg_show_item(finder, results, true);
        dlg_show_item(finder, status, true);
        fit_window(win_dpi_scale_always(room_for_list));
    }
    // A new object_list alone would lose the scope that the next search reads and the order in
    // which the user wants the rows.
    object_list none;
    none.scope = objlist_of(list_pane()).scope;
    none.order = objlist_of(list_pane()).order;
    objlist_show(list_pane(), std::move(none));
    show_selected_size();
}

void end_search() {
    // Taken out first, so that a second call finds nothing to end and the search counts as over
    // during what follows. Stop comes here too, and what was found up to then stays.
    const std::unique_ptr<running_search> ended = std::move(running);
    if (!ended) return;
    show_found(ended->found);
    const object_list& list = objlist_of(list_pane());
    const std::u32string_view scope = list.scope == name_scope::global ? U"Global Scope" : U"Local Scope";
    show_state(utf32_digits(list.rows.size()) + U" object(s) found in " + std::u32string(scope));
    fobj_set_busy(false);
}

void fobj_run_search() {
    constexpr double step = 0.02, least_pause = 300, pauses_for_work = 10;
    if (!running) return os_kill_timer(finder, search_timer);
    // False means that the search is done. end_search empties running, so nothing below may run
    // after it.
    if (!running->search.srch_step(step, running->found)) return end_search();
    show_state(U"Searching " + utf32_from_utf16(running->search.searched_space()));
    if (const double start = rt_elapsed_ms(); start > running->next_look) {
        show_found(running->found);
        const double end = rt_elapsed_ms();
        // Showing takes time from searching, so the pause is ten times as long as this showing
        // took, but at least 300 ms: 50 ms give a pause of 500, 10 ms one of 300.
        running->next_look = end + std::max(least_pause, pauses_for_work * (end - start));
    }
}

void find() {
    const std::optional<search_criteria> wanted = fobj_criteria(finder);
    if (!wanted) return tell(U"Unknown error");
    const name_scope scope = objlist_of(list_pane()).scope;
    auto started = std::make_unique<running_search>(running_search{.search = {*wanted, scope}, .found = {}});
    // Asked before the window is changed, so criteria that cannot be searched leave the earlier
    // results in place.
    if (!started->search.complaint().empty()) return tell(started->search.complaint());
    if (!wanted->containing.empty()) {
        ed_set_search_string(wanted->containing);
        swin_searched().swin_find_history_add(wanted->containing, ed_search.options);
    }
    fobj_prepare_results();
    started->found.scope = scope;
    // Replaces, and so ends, a search that is still going on, as can happen after a change of
    // scope.
    running = std::move(started);
    fobj_set_busy(true);
    constexpr double at_once = 0.001;
    os_set_timer(finder, search_timer, at_once);
}

void fobj_new_search() {
    if (has_results()) fobj_prepare_results();
    fobj_load_options(finder);
    fit_window();
}

// Takes out what has gone but searches for nothing new, so an object made since then does not
// appear. During a search it does nothing, as the next showing replaces the list anyway.
void fobj_refresh_results() {
    if (!has_results() || running) return;
    object_list list = objlist_of(list_pane());
    objlist_drop_missing(list);
    objlist_show(list_pane(), std::move(list));
}

void choose_scope(int command) {
    const name_scope wanted = command == object_command::global_scope ? name_scope::global : name_scope::local;
    if (wanted == objlist_of(list_pane()).scope) return;
    if (has_results() && dlg_message_box(finder, {.caption = U"Find Objects -- changing scope",
                                                  .text = U"Changing scope will force a new search.\nContinue?",
                                                  .buttons = box_buttons::yes_no}) != box_result::yes)
        return;
    const bool searches = has_results();
    // Sets the scope in the list, from which find() reads it, so the new search has to come after.
    expl_run_object_command(list_pane(), command);
    if (searches) find();
}

void open_row(int row) {
    const std::u16string name = objlist_of(list_pane()).full_name(row);
    const name_scope scope = objlist_of(list_pane()).scope;
    // The entry is looked at only within expl_in_workspace; two plain answers are carried out of
    // it, and what opens a window runs afterwards.
    bool is_there = false, is_plain_space = false;
    expl_in_workspace(scope, [&] {
        const symtab_entry* const entry = expl_existing_name(name);
        is_there = entry;
        is_plain_space =
            entry && entry->classified() == name_class::space && expl_object_image(entry) == object_picture::space;
    });
    if (!is_there) return tell(U"This object does not exist");
    if (is_plain_space)
        props_show(finder, name, scope);
    else
        expl_edit_object(name, scope);
}

void run(int command) {
    switch (command) {
    case find_now: return find();
    case stop: return end_search();
    case new_search: return fobj_new_search();
    case close_window: return dlg_end(finder, close_window);
    case object_command::global_scope:
    case object_command::local_scope: return choose_scope(command);
    default: break;
    }
    // Ids of options are caught before they could be taken for object commands. A box may show or
    // hide a row, so enabling comes first and the window is then fitted to what shows.
    if (fobj_option_clicked(command)) {
        fobj_enable_options(finder);
        return fit_window();
    }
    expl_run_object_command(list_pane(), command); // also how the results will look
    expl_press_tools(dlg_item(finder, tools), list_pane());
}

menu list_menu() {
    using namespace object_command;
    const menu made = std::make_shared<menu_items>();
    made->items = {expl_menu_item(edit, U"&Edit", U"Enter"),
                   expl_menu_item(object_command::copy, U"&Copy to...", U"Ctrl+C"),
                   expl_menu_item(move, U"&Move to..."),
                   expl_menu_item(erase, U"&Delete", U"Del"),
                   {.separator = true},
                   expl_menu_item(select_all, U"Select &All", U"Ctrl+A"),
                   expl_menu_item(invert, U"&Invert Selection"),
                   {.separator = true},
                   expl_menu_item(object_command::properties, U"&Properties", U"Alt+Enter")};
    return made;
}

menu menu_bar() {
    const menu made = std::make_shared<menu_items>(), view = expl_view_menu();
    view->items.push_back({.separator = true});
    view->items.push_back({.text = U"&Columns", .submenu = expl_columns_menu()});
    made->items = {{.text = U"&Objects", .submenu = list_menu()},
                   {.text = U"&View", .submenu = view},
                   {.text = U"So&rt", .submenu = expl_sort_menu(true)},
                   {.text = U"Scop&e", .submenu = expl_scope_menu()}};
    return made;
}

bool take_key(const msg::key_down& press) {
    const auto command = expl_key_command(press);
    if (command == object_command::close) return false; // the dialog sees to that
    if (command) run(*command);
    return command.has_value();
}

// A click is passed on before run() reads the boxes. A changed text can alter which options mean
// something, and its handler uses m.to because finder is not set until dlg_open has returned.
reply fobj_sheet_proc(message& m) {
    return m.handle(
        [&](msg::timer& tick) { tick.id == search_timer ? fobj_run_search() : void(m.pass()); },
        [&](msg::clicked& it) { m.pass(), run(os_window_number(it.from)); },
        [&](msg::text_changed&) { m.pass(), fobj_enable_options(m.to); },
        [&](msg::menu_opening& it) { expl_prepare_menu(has_results() ? list_pane() : window_id::none, *it.which); },
        [&](msg::menu_chosen& it) { run(it.id); }, [&](strip_msg::tool_chosen& it) { run(it.id); },
        [&](objlist_msg::key_pressed& it) { return take_key(it.press); },
        [&](msg::context_menu& it) {
            if (it.over != list_pane()) return m.pass();
            os_pop_up_menu(m.to, list_menu(), it.on_screen);
            return reply(true);
        },
        [&](view_msg::selection_moved&) { show_selected_size(); },
        [&](view_msg::item_activated& it) {
            open_row(it.item);
            return true;
        },
        [&](view_msg::label_asked&) { return true; }, // names are changed where their neighbours show
        [&](objlist_msg::drag_begins& it) { expl_list_begin_drag(it.from, it.held); },
        [&](expl_msg::workspace_changed&) { fobj_refresh_results(); },
        [&](msg::destroying&) {
            // The order matters: the search goes first, the options are saved while the items
            // still exist, so before the message is passed on, and with finder cleared the next
            // fobj_open makes a new window.
            running.reset();
            fobj_save_options(m.to);
            m.pass();
            finder = window_id::none;
        });
}

dialog_item results_item() {
    return {
        .kind = item_kind::window, .id = results, .grows = true, .shown = false, .make = [](window_id parent, int id) {
            return objlist_create(parent, id, "Search");
        }};
}

dialog_item tools_item() {
    return {.kind = item_kind::window, .id = tools, .make = [](window_id parent, int) {
                const window_id strip = strip_create_tools(parent, expl_tools(tool_set::both, false));
                constexpr int any_length = 1000;
                os_place_window(strip, rect::of({1, strip_thickness(strip, any_length)}));
                os_show_window(strip);
                return strip;
            }};
}

dialog_item status_item() {
    // Stays hidden until fobj_prepare_results shows it together with the list.
    return {.kind = item_kind::window, .id = status, .shown = false, .make = [](window_id parent, int) {
                const window_id strip = strip_create_status(
                    parent, {{.id = state_part, .stretches = true}, {.id = selected_part, .columns = 24}});
                os_place_window(strip, rect::of({1, strip_status_height(strip)}));
                return strip;
            }};
}

} // namespace

window_id fobj_open() {
    // A second call only brings the window to the front and leaves its options, results and
    // running search alone.
    if (os_is_window(finder)) {
        os_activate(finder);
        return finder;
    }
    dialog_item usual = item::button(find_now, U"F&ind Now");
    usual.usual = true;
    dialog_item close = item::button(close_window, U"&Close");
    close.cancels = true;
    const dialog_table table{
        .title = U"Find Objects",
        .contents = item::column(
            {tools_item(),
             item::row({fobj_options_page(), item::column({usual, item::button(stop, U"Sto&p").disabled(),
                                                           item::button(new_search, U"Ne&w Search"), close})}),
             results_item(), status_item()}),
        .remembered_as = "WSSearch"};
    constexpr window_id nobody = window_id::none; // above its owner it would cover the editor that it opens
    finder = dlg_open(nobody, table, fobj_sheet_proc);
    if (finder == window_id::none) return finder;
    os_set_menu_bar(finder, menu_bar());
    expl_press_tools(dlg_item(finder, tools), list_pane());
    // Before fitting, since the loaded options decide which rows show.
    fobj_load_options(finder);
    fit_window(); // as it was left, but without the room for the list
    expl_watch_changes(finder);
    return finder;
}

void fobj_workspace_event(ws_event event) {
    if (event != ws_event::cleared || !os_is_window(finder)) return;
    // Dropped without end_search, which would list objects that the clearing has removed.
    if (running) running = nullptr, fobj_set_busy(false);
    if (has_results()) fobj_prepare_results(), show_state({});
}

} // namespace zalvor
