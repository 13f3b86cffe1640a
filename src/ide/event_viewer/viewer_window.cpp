/*
 * Shows recorded events as rows in a tool window and runs the commands on them. The window's list
 * is made together with the watcher, which lets events through spy_capture_filter and hands them
 * to spy_add_event_row. New rows go into the shared vector at once, but the list gets them later,
 * through one posted message for however many have come. While the queue is on view, a notice
 * makes the rows anew. Destroying the window stops the watching, saves the settings and drops the
 * rows.
 */
#include "ide/event_viewer/viewer_window.h"

#include "codes/ide_notices.h"
#include "gui/objects/object_names.h"
#include "ide/debugger/tool_pane.h"
#include "ide/dialogs/apl_field.h"
#include "ide/documents/commands/command_queue.h"
#include "ide/documents/opening.h"
#include "ide/event_viewer/event_filter.h"
#include "ide/event_viewer/object_finder.h"
#include "ide/event_viewer/viewer_options.h"
#include "parts/dialogs/message_boxes.h"
#include "parts/mnemonics.h"
#include "parts/scaling.h"
#include "parts/views/view_input.h"
#include "platform/windows/desktop/clipboard.h"
#include "platform/windows/look.h"
#include "platform/windows/menu.h"
#include "platform/windows/pump.h"
#include "runtime/text/utf.h"

#include <algorithm>
#include <cstdlib>
#include <memory>
#include <optional>

namespace zalvor {

namespace {

constexpr dock_id spy_dock = session_docks | 0x200;

// The order is that of the table below and of the cells in spy_add_event_row; the three must
// change together.
enum column { object_name, object_type, event_name, event_number, parameters, action, thread, from_nq, event_id, time };
constexpr report_column columns[] = {
    {U"ObjectName", 200},
    {U"ObjectType", 100},
    {U"EventName", 100},
    {U"EventNumber", 100},
    {U"Parameters", 200},
    {U"Action", 200},
    {U"ThreadID", 100, alignment::end},
    {U"NQed", 100, alignment::end},
    {U"EventID", 100, alignment::end},
    {U"Timestamp", 150, alignment::end},
};

constexpr int first_mode = 768; // behind it come the moments
enum command : int {
    close = 10,
    clear = 11,
    options = 12,
    on_top = 13,
    record = 14,
    apl_font = 15,
    show_queue = first_mode + int(event_moment::in_queue),
    show_raised = first_mode + int(event_moment::raised),
    show_acted_on = first_mode + int(event_moment::acted_on),
    copy = 872,
    select_all = 873,
    edit_callbacks = 880,
    // The columns take 1024 to 1033, well below the next command at 1536.
    toggle_column = 1024, // and the columns after it
    flash = 1536,
    same_object = 1537,
    same_event = 1538,
    same_both = 1539,
    stop_event = 1540,
    discard = 1541,
};

std::vector<report_row> rows; // the latest last; a further line of parameters is a row of its own
// Clearing the rows doesn't set this back, so a key is not given to a second row, and a selection
// kept by key can't slip to another event.
std::int64_t next_key = 0;
// Holds a value while the window is there; dropping it ends the listening.
std::optional<notice_listener> queue_listener;

window_id list() { return tool_content(spy_dock); }

// What has come shows when the window next has its turn, however many there are.
struct rows_have_come {};
// True from the posting of the message until show_rows takes it. A hundred events in a row thus
// post one message.
bool will_show = false;
void show_soon() {
    if (!std::exchange(will_show, true)) os_post(tool_window(spy_dock), rows_have_come{});
}

void trim() {
    // The oldest go first: with room for 500, 503 rows lose the first three. It counts rows, not
    // events, so the cut may fall between the parameter rows of one event.
    if (rows.size() > spy.most_rows) rows.erase(rows.begin(), rows.end() - std::ptrdiff_t(spy.most_rows));
}

void spy_add_event_row(const slot& item) {
    const event_line line = evt_describe_item(item);
    // An event with three lines of parameters takes three rows, and the other cells are filled in
    // the first alone.
    for (std::size_t i = 0; i < line.parameters.size(); ++i) {
        // As many blank cells as there are columns, so code that reads a cell by its column works
        // on the further rows too.
        report_row row{next_key++, std::vector<std::u32string>(std::size(columns))};
        if (i == 0)
            row.cells = {line.object_name,
                         line.object_type,
                         line.event_name,
                         utf32_digits(int(line.event)),
                         {},
                         line.action,
                         utf32_digits(std::int64_t(line.thread)),
                         utf32_digits(line.made_by_nq),
                         utf32_digits(line.id),
                         line.time};
        // For the first row this fills the cell left blank in the list above.
        row.cells[parameters] = line.parameters[i];
        rows.push_back(std::move(row));
    }
    trim();
    show_soon();
}

// Its address is handed out while the window is open, so it has to live as long as the program.
constexpr event_watcher watcher{spy_capture_filter, spy_add_event_row};

void spy_refresh_queue_view() {
    // In the other modes the rows are a record of what has happened, and a change in the queue
    // must not wipe them.
    if (spy.mode != event_moment::in_queue || !spy_is_open()) return;
    rows.clear();
    evt_list_queue_to_viewer();
    show_soon();
}

// ---- what the user does with the rows that are selected

std::vector<const report_row*> selected_rows() {
    // In the order of the rows, the oldest first, whatever order the keys come in. The pointers
    // lead into the vector and hold only until rows are added or removed.
    std::vector<const report_row*> found;
    const std::vector<std::int64_t> keys = report_selection(list());
    for (const report_row& row : rows)
        if (std::ranges::find(keys, row.key) != keys.end()) found.push_back(&row);
    return found;
}

void copy_rows() {
    std::u32string text;
    for (const report_row* const row : selected_rows()) {
        // Every cell is followed by a tab, and the last tab of the row then becomes the line's
        // end. A row always has its ten cells, so there is a tab to replace.
        for (const std::u32string& cell : row->cells) text += cell + U'\t';
        text.back() = U'\n';
    }
    os_set_clipboard({.text = text});
}

void select_where(const std::function<bool(const report_row&)>& wanted) {
    std::vector<int> chosen;
    // The list is given the rows in this order, so an index here serves as an item number there.
    for (std::size_t i = 0; i < rows.size(); ++i)
        if (wanted(rows[i])) chosen.push_back(int(i));
    if (auto* const control = os_control<list_view_control>(list())) control->select(chosen);
}

void spy_select_similar(int how) {
    // Taken before the selection changes. A row is chosen if it is like any of them, so several
    // models widen the result.
    const std::vector<const report_row*> models = selected_rows();
    const auto is_like = [&](const report_row& a, const report_row& b) {
        // Each choice switches one comparison off: same_event ignores the object, same_object
        // ignores the event, and same_both makes both comparisons.
        return (how == same_event || a.cells[object_name] == b.cells[object_name]) &&
               (how == same_object || a.cells[event_name] == b.cells[event_name]);
    };
    select_where([&](const report_row& row) {
        return std::ranges::any_of(models, [&](const report_row* model) { return is_like(row, *model); });
    });
}

object_number spy_row_object(const report_row& row) { // 0: it has gone
    const std::u32string& name = row.cells[object_name];
    return name.empty() ? 0 : pock_lookup_object_name(utf16_from_utf32(name));
}

void stop_recording() {
    // Further parameter rows have no number; atoi would make 0 of that and switch off event 0,
    // hence the test for an empty cell. Events from 1000 on share one flag, so they are left alone
    // here.
    for (const report_row* const row : selected_rows())
        if (const int event = std::atoi(utf8_from_utf32(row->cells[event_number]).c_str());
            !row->cells[event_number].empty() && event < int(spy_settings::first_large_number))
            spy.events[std::size_t(event)] = false;
}

std::uint16_t id_of(const report_row& row) {
    // An empty cell gives 0, which the callers take as no id.
    return std::uint16_t(std::atoi(utf8_from_utf32(row.cells[event_id]).c_str()));
}

void discard_events() {
    for (const report_row* const row : selected_rows())
        if (const std::uint16_t id = id_of(*row)) evt_discard_queued(id);
    // Makes the list anew if it shows the queue. In the other modes this does nothing, and the
    // rows stay as a record.
    spy_refresh_queue_view();
}

void open_callbacks() {
    for (const report_row* const row : selected_rows()) {
        // The function's name ends at the first blank; without one, the whole cell is the name.
        // Opening is queued with its own copy of the name, so it doesn't need the row any more
        // when its turn comes.
        const std::u32string& name = row->cells[action];
        constexpr std::u32string_view no_function = U"0123456789[⍎"; // as in 1, [Copy] or ⍎x←1
        if (!name.empty() && no_function.find(name[0]) == no_function.npos)
            ed_queue_work([name = name.substr(0, name.find(U' '))] { ed_open_window(name); });
    }
}

void flash_objects() {
    std::vector<object_number> objects;
    // Many rows may be of one object, which is framed once. Rows without a name and objects that
    // have gone give 0 and are passed over.
    for (const report_row* const row : selected_rows())
        if (const object_number object = spy_row_object(*row))
            if (std::ranges::find(objects, object) == objects.end()) objects.push_back(object);
    spy_flash_objects(objects);
}

// ---- the window

constexpr struct {
    command id;
    std::u32string_view text; // in the menu, and in the title while it is the one
} recorded[] = {{show_raised, U"&Events as They Are Raised"},
                {show_acted_on, U"&Actions as They Are Carried Out"},
                {show_queue, U"Events That &Wait in the Queue"}};

// The menu numbers carry the moment, so taking first_mode away gives it back.
bool is_recorded(int id) { return id - first_mode == int(spy.mode); }

void spy_update_title() {
    const auto now = std::ranges::find_if(recorded, is_recorded, [](const auto& row) { return row.id; });
    os_set_text(tool_window(spy_dock), U"Spy (" + swin_without_mnemonic(std::u32string(now->text)) + U")");
}

void spy_apply_topmost() {
    const window_id window = tool_window(spy_dock);
    if (os_parent(window) != window_id::none) return; // docked
    window_style style = os_style(window);
    style.on_top = spy.on_top;
    os_set_style(window, style);
}

void spy_apply_font() { os_set_font(list(), spy.apl_font ? ide_dialog_apl_font() : font{}); }

void toggle(int which) {
    auto* const control = os_control<list_view_control>(list());
    const int width = control->column_width(which);
    // A hidden column is one of width 0. The width that the user gave it isn't kept: it comes back
    // with the one from the table, scaled for the screen.
    control->set_column_width(which, width != 0 ? 0 : win_dpi_scale_always(columns[which].width));
}

void clear_rows() {
    rows.clear();
    show_soon();
}

void record_only(event_moment when) {
    // The mode is set first, as the title and the refresh both read it. Rows of the former moment
    // are cleared, and only the queue has something to show at once; the other modes start empty.
    spy.mode = when;
    spy_update_title();
    clear_rows();
    spy_refresh_queue_view();
}

void run(int what) {
    const window_id window = tool_window(spy_dock);
    switch (what) {
    case close: return os_destroy_window(window);
    case clear:
        // Asks first, because the rows are kept nowhere else. Changing the mode clears them
        // without asking.
        if (dlg_message_box(window, {.caption = U"Event Viewer",
                                     .text = U"Clear Current Contents?",
                                     .buttons = box_buttons::yes_no}) == box_result::yes)
            clear_rows();
        return;
    case options: return spy_options_show(window);
    case on_top: spy.on_top = !spy.on_top; return spy_apply_topmost();
    // Nothing needs to be redrawn: the filter looks at this for each event, and the menu when it
    // opens.
    case record: spy.paused = !spy.paused; return;
    case apl_font: spy.apl_font = !spy.apl_font; return spy_apply_font();
    case show_queue:
    case show_raised:
    case show_acted_on: return record_only(event_moment(what - first_mode));
    case copy: return copy_rows();
    case select_all: return select_where([](const report_row&) { return true; });
    case edit_callbacks: return open_callbacks();
    case flash: return flash_objects();
    case same_object:
    case same_event:
    case same_both: return spy_select_similar(what);
    case stop_event: return stop_recording();
    case discard: return discard_events();
    // Any number without a case is taken for a column, so a new command needs its case above, or
    // toggle would read beyond the table.
    default: toggle(what - toggle_column);
    }
}

// ---- its menus. What an entry looks like is settled when its menu opens.

using entries = std::vector<menu_item>;

menu menu_of(std::initializer_list<entries> groups) {
    const menu made = std::make_shared<menu_items>();
    for (const entries& group : groups) {
        // The line goes before a group, not after it, so the menu doesn't end in one.
        if (!made->items.empty()) made->items.push_back({.separator = true});
        made->items.insert(made->items.end(), group.begin(), group.end());
    }
    return made;
}

// The groups are built by functions because the menu bar and the context menu both use them.
entries about_recording() {
    entries made{{.id = record, .text = U"&Record"}};
    for (const auto& row : recorded) made.push_back({.id = row.id, .text = std::u32string(row.text), .radio = true});
    return made;
}

entries about_rows() {
    return {{.id = edit_callbacks, .text = U"&Open the Callback"},
            {.id = flash, .text = U"S&how the Object"},
            {.id = same_object, .text = U"Select the Same O&bject"},
            {.id = same_event, .text = U"Select the Same E&vent"},
            {.id = same_both, .text = U"Select the Same Ob&ject and Event"},
            {.id = stop_event, .text = U"&No Longer Record This Event"},
            {.id = discard, .text = U"Take It Out of the &Queue"}};
}

entries about_text() { return {{.id = copy, .text = U"&Copy"}, {.id = select_all, .text = U"&Select All"}}; }

entries about_looks() {
    entries titles;
    for (std::size_t i = 0; i < std::size(columns); ++i)
        titles.push_back({.id = toggle_column + int(i), .text = std::u32string(columns[i].title)});
    return {{.text = U"Col&umns", .submenu = menu_of({titles})},
            {.id = apl_font, .text = U"APL &Font"},
            {.id = on_top, .text = U"Always on To&p"}};
}

const menu_item clear_item{.id = clear, .text = U"C&lear"}, options_item{.id = options, .text = U"Op&tions..."},
    close_item{.id = close, .text = U"Clos&e"};

menu menu_bar() {
    return menu_of(
        {{{.text = U"&Recording", .submenu = menu_of({about_recording(), {clear_item, options_item}, {close_item}})},
          {.text = U"&Events", .submenu = menu_of({about_rows(), about_text()})},
          {.text = U"&View", .submenu = menu_of({about_looks()})}}});
}

void offer_commands(point on_screen) {
    entries last = about_looks();
    last.push_back(options_item);
    entries text = about_text();
    text.push_back(clear_item);
    os_pop_up_menu(tool_window(spy_dock), menu_of({about_recording(), about_rows(), text, last}), on_screen);
}

void update_menu(menu_items& opening) {
    // Looked up once for the whole menu; each lookup goes through the rows and the selected keys.
    const std::vector<const report_row*> chosen = selected_rows();
    const auto has_place = [](const report_row* row) { return spy_object_rect(spy_row_object(*row)).has_value(); };
    const auto* const control = os_control<list_view_control>(list());
    for (menu_item& item : opening.items) {
        switch (item.id) {
        case record: item.checked = !spy.paused; break;
        case apl_font: item.checked = spy.apl_font; break;
        case on_top: item.checked = spy.on_top; break;
        case show_queue:
        case show_raised:
        case show_acted_on: item.checked = is_recorded(item.id); break;
        case edit_callbacks:
        case same_object:
        case same_event:
        case same_both:
        case stop_event:
        case copy: item.enabled = !chosen.empty(); break;
        // One selected object with a place on the screen is enough; flash_objects passes over the
        // others.
        case flash: item.enabled = std::ranges::any_of(chosen, has_place); break;
        case discard:
            // The first selected row decides for all. An id of 0, as in a further parameter row,
            // or an event that has left the queue greys the entry.
            item.enabled = !chosen.empty() && id_of(*chosen[0]) != 0 && evt_is_queued(id_of(*chosen[0]));
            break;
        default:
            // Commands such as Clear fall below this range, 11 - 1024 being negative, and keep
            // their looks.
            if (const int which = item.id - toggle_column; which >= 0 && which < int(std::size(columns)))
                item.checked = control->column_width(which) != 0;
        }
    }
}

void show_rows(window_id window) {
    // Set back before the list is filled, so an event that comes from now on posts a message of
    // its own.
    will_show = false;
    report_set_rows(list(), rows);
    // Keeps the latest row in view, unless the window is hidden.
    if (auto* const control = os_control<list_view_control>(list()); control && !rows.empty() && os_is_showing(window))
        control->reveal(int(rows.size()) - 1);
}

void stop_watching() {
    // The watcher goes first, then the listener, so nothing adds rows while the rest is put away.
    evt_watcher = nullptr;
    queue_listener.reset();
    spy_save_settings();
    rows.clear();
    // A message still on its way goes with the window. Left true, this would keep the next window
    // from posting one, and its list would stay empty.
    will_show = false;
}

reply spy_window_proc(message& m) {
    return m.handle([&](rows_have_come&) { show_rows(m.to); }, [&](msg::menu_chosen& it) { run(it.id); },
                    [&](msg::menu_opening& it) { update_menu(*it.which); },
                    [&](msg::context_menu& it) {
                        offer_commands(it.on_screen);
                        return true;
                    },
                    [&](view_msg::item_activated&) { run(edit_callbacks); },
                    [&](msg::destroying&) { stop_watching(); });
}

window_id create_list(window_id parent) {
    // Loaded before the watcher is set, since the filter reads the settings from the first event
    // on.
    spy_load_settings();
    const window_id made = report_create(parent, columns, "Event Viewer");
    evt_watcher = &watcher;
    queue_listener.emplace(notice::events, [](unsigned) { spy_refresh_queue_view(); });
    return made;
}

} // namespace

void spy_start() {
    // Only makes the window known; it is created by tool_show, through create_list.
    tool_register({.id = spy_dock,
                   .title = U"Event Viewer",
                   .size = {960, 300},
                   .bar = menu_bar(),
                   .first = spy_window_proc,
                   .create_content = create_list});
}

void spy_show() {
    // Title, font and place on top are settled just for a window that has newly come. They need
    // the list, and the settings that create_list has loaded, so they follow tool_show, and are
    // left out if no window came of it.
    const bool was_open = spy_is_open();
    tool_show(spy_dock);
    if (was_open || !spy_is_open()) return;
    spy_update_title();
    spy_apply_font();
    spy_apply_topmost();
    spy_refresh_queue_view();
}

bool spy_is_open() { return tool_window(spy_dock) != window_id::none; }

} // namespace zalvor
