#include "ide/event_viewer/viewer_window.h"

#include "codes/ide_notices.h"
#include "gui/objects/object_names.h"
#include "ide/debugger/tool_pane.h"
#include "ide/dialogs/apl_field.h"
#include "ide/documents/edit_keys.h"
#include "ide/documents/opening.h"
#include "ide/event_viewer/event_filter.h"
#include "ide/event_viewer/object_finder.h"
#include "ide/event_viewer/viewer_options.h"
#include "parts/dialogs/message_boxes.h"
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

enum command : int {
    close = 10,
    clear = 11,
    options = 12,
    on_top = 13,
    record = 14,
    apl_font = 15,
    show_queue = 768 + int(event_moment::in_queue),
    show_raised = 768 + int(event_moment::raised),
    show_acted_on = 768 + int(event_moment::acted_on),
    copy = 872,
    select_all = 873,
    edit_callbacks = 880,
    toggle_column = 1024, // and the columns after it
    flash = 1536,
    same_object = 1537,
    same_event = 1538,
    same_both = 1539,
    stop_event = 1540,
    discard = 1541,
};

std::vector<report_row> rows; // the latest last; a further line of parameters is a row of its own
std::int64_t next_key = 0;
std::optional<notice_listener> queue_listener;

window_id list() { return tool_content(spy_dock); }

std::u32string digits(std::int64_t number) { return utf32_from_utf8(std::to_string(number)); }

// What has come shows when the window next has its turn, however many there are.
struct rows_have_come {};
bool will_show = false;
void show_soon() {
    if (!std::exchange(will_show, true)) os_post(tool_window(spy_dock), rows_have_come{});
}

void trim() {
    if (rows.size() > spy.most_rows) rows.erase(rows.begin(), rows.end() - std::ptrdiff_t(spy.most_rows));
}

void spy_add_event_row(const slot& item) {
    const event_line line = evt_describe_item(item);
    for (std::size_t i = 0; i < line.parameters.size(); ++i) {
        report_row row{next_key++, std::vector<std::u32string>(std::size(columns))};
        if (i == 0)
            row.cells = {line.object_name,
                         line.object_type,
                         line.event_name,
                         digits(line.event),
                         {},
                         line.action,
                         digits(std::int64_t(line.thread)),
                         digits(line.made_by_nq),
                         digits(line.id),
                         line.time};
        row.cells[parameters] = line.parameters[i];
        rows.push_back(std::move(row));
    }
    trim();
    show_soon();
}

constexpr event_watcher watcher{spy_capture_filter, spy_add_event_row};

void spy_refresh_queue_view() {
    if (spy.mode != event_moment::in_queue || !spy_is_open()) return;
    rows.clear();
    evt_list_queue_to_viewer();
    show_soon();
}

// ---- what the user does with the rows that are selected

std::vector<const report_row*> selected_rows() {
    std::vector<const report_row*> found;
    const std::vector<std::int64_t> keys = report_selection(list());
    for (const report_row& row : rows)
        if (std::ranges::find(keys, row.key) != keys.end()) found.push_back(&row);
    return found;
}

void copy_rows() {
    std::u32string text;
    for (const report_row* const row : selected_rows()) {
        for (const std::u32string& cell : row->cells) text += cell + U'\t';
        text.back() = U'\n';
    }
    os_set_clipboard({.text = text});
}

void select_where(const std::function<bool(const report_row&)>& wanted) {
    std::vector<int> chosen;
    for (std::size_t i = 0; i < rows.size(); ++i)
        if (wanted(rows[i])) chosen.push_back(int(i));
    if (auto* const control = os_control<list_view_control>(list())) control->select(chosen);
}

void spy_select_similar(int how) {
    const std::vector<const report_row*> models = selected_rows();
    const auto is_like = [&](const report_row& a, const report_row& b) {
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
    for (const report_row* const row : selected_rows())
        if (const int event = std::atoi(utf8_from_utf32(row->cells[event_number]).c_str());
            !row->cells[event_number].empty() && event < int(spy_settings::first_large_number))
            spy.events[std::size_t(event)] = false;
}

std::uint16_t id_of(const report_row& row) {
    return std::uint16_t(std::atoi(utf8_from_utf32(row.cells[event_id]).c_str()));
}

void discard_events() {
    for (const report_row* const row : selected_rows())
        if (const std::uint16_t id = id_of(*row)) evt_discard_queued(id);
    spy_refresh_queue_view();
}

void open_callbacks() {
    for (const report_row* const row : selected_rows()) {
        const std::u32string& name = row->cells[action];
        constexpr std::u32string_view no_function = U"0123456789[⍎";
        if (!name.empty() && no_function.find(name[0]) == no_function.npos)
            ed_queue_work([name = name.substr(0, name.find(U' '))] { ed_open_window(name); });
    }
}

void flash_objects() {
    std::vector<object_number> objects;
    for (const report_row* const row : selected_rows())
        if (const object_number object = spy_row_object(*row))
            if (std::ranges::find(objects, object) == objects.end()) objects.push_back(object);
    spy_flash_objects(objects);
}

// ---- the window

void spy_update_title() {
    std::u32string_view what = U"Actions";
    if (spy.mode == event_moment::in_queue) what = U"Event Queue";
    if (spy.mode == event_moment::raised) what = U"Events";
    os_set_text(tool_window(spy_dock), U"Spy (" + std::u32string(what) + U")");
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
    control->set_column_width(which, width != 0 ? 0 : win_dpi_scale_always(columns[which].width));
}

void clear_rows() {
    rows.clear();
    show_soon();
}

void record_only(event_moment when) {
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
        if (dlg_message_box(window, {.caption = U"Event Viewer",
                                     .text = U"Clear Current Contents?",
                                     .buttons = box_buttons::yes_no}) == box_result::yes)
            clear_rows();
        return;
    case options: return spy_options_show(window);
    case on_top: spy.on_top = !spy.on_top; return spy_apply_topmost();
    case record: spy.paused = !spy.paused; return;
    case apl_font: spy.apl_font = !spy.apl_font; return spy_apply_font();
    case show_queue:
    case show_raised:
    case show_acted_on: return record_only(event_moment(what - 768));
    case copy: return copy_rows();
    case select_all: return select_where([](const report_row&) { return true; });
    case edit_callbacks: return open_callbacks();
    case flash: return flash_objects();
    case same_object:
    case same_event:
    case same_both: return spy_select_similar(what);
    case stop_event: return stop_recording();
    case discard: return discard_events();
    default: toggle(what - toggle_column);
    }
}

menu column_menu() {
    const menu shown = std::make_shared<menu_items>();
    const auto* const control = os_control<list_view_control>(list());
    for (std::size_t i = 0; i < std::size(columns); ++i)
        shown->items.push_back({.id = toggle_column + int(i),
                                .text = std::u32string(columns[i].title),
                                .checked = control->column_width(int(i)) != 0});
    return shown;
}

void offer_commands(point on_screen) {
    const std::vector<const report_row*> chosen = selected_rows();
    const bool any = !chosen.empty();
    const bool has_place = std::ranges::any_of(
        chosen, [](const report_row* row) { return spy_object_rect(spy_row_object(*row)).has_value(); });
    const bool waits = any && id_of(*chosen[0]) != 0 && evt_is_queued(id_of(*chosen[0]));
    const auto mode = [](command what, std::u32string_view text) {
        return menu_item{
            .id = what, .text = std::u32string(text), .checked = int(spy.mode) == what - 768, .radio = true};
    };
    const menu commands = std::make_shared<menu_items>();
    commands->items = {
        {.id = record, .text = U"&Record", .checked = !spy.paused},
        mode(show_raised, U"&Events as They Are Raised"),
        mode(show_acted_on, U"&Actions as They Are Carried Out"),
        mode(show_queue, U"Events That &Wait in the Queue"),
        {.separator = true},
        {.id = edit_callbacks, .text = U"&Open the Callback", .enabled = any},
        {.id = flash, .text = U"S&how the Object", .enabled = has_place},
        {.id = same_object, .text = U"Select the Same O&bject", .enabled = any},
        {.id = same_event, .text = U"Select the Same E&vent", .enabled = any},
        {.id = same_both, .text = U"Select the Same Ob&ject and Event", .enabled = any},
        {.id = stop_event, .text = U"&No Longer Record This Event", .enabled = any},
        {.id = discard, .text = U"Take It Out of the &Queue", .enabled = waits},
        {.separator = true},
        {.id = copy, .text = U"&Copy", .enabled = any},
        {.id = select_all, .text = U"&Select All"},
        {.id = clear, .text = U"C&lear"},
        {.separator = true},
        {.text = U"Col&umns", .submenu = column_menu()},
        {.id = apl_font, .text = U"APL &Font", .checked = spy.apl_font},
        {.id = on_top, .text = U"Always on To&p", .checked = spy.on_top},
        {.id = options, .text = U"Op&tions..."},
    };
    os_pop_up_menu(tool_window(spy_dock), commands, on_screen);
}

void show_rows(window_id window) {
    will_show = false;
    report_set_rows(list(), rows);
    if (auto* const control = os_control<list_view_control>(list()); control && !rows.empty() && os_is_showing(window))
        control->reveal(int(rows.size()) - 1);
}

void stop_watching() {
    evt_watcher = nullptr;
    queue_listener.reset();
    spy_save_settings();
    rows.clear();
    will_show = false;
}

reply spy_window_proc(message& m) {
    return m.handle([&](rows_have_come&) { show_rows(m.to); }, [&](msg::menu_chosen& it) { run(it.id); },
                    [&](msg::context_menu& it) {
                        offer_commands(it.on_screen);
                        return true;
                    },
                    [&](view_msg::item_activated&) { run(edit_callbacks); },
                    [&](msg::destroying&) { stop_watching(); });
}

window_id create_list(window_id parent) {
    spy_load_settings();
    const window_id made = report_create(parent, columns, "Event Viewer");
    evt_watcher = &watcher;
    queue_listener.emplace(notice::events, [](unsigned) { spy_refresh_queue_view(); });
    return made;
}

} // namespace

void spy_start() {
    tool_register({.id = spy_dock,
                   .title = U"Event Viewer",
                   .size = {960, 300},
                   .first = spy_window_proc,
                   .create_content = create_list});
}

void spy_show() {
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
