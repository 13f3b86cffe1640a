/*
 * Moves windows between dock sites and the desktop, and remembers where they were. The list holds
 * one shared record for each id. An attached window carries a reference to its record and two
 * extra procedures; the one here keeps the record, the dock store and the client child in step
 * with the window. Moving, restoring and docking beside another window all end in ctl_dock_place,
 * which makes the window if need be, changes its parent, then floats it or hands it to the split
 * layout.
 */
#include "parts/docking/dock_windows.h"

#include "parts/docking/dock_caption.h"
#include "parts/docking/dock_focus.h"
#include "parts/docking/dock_site.h"
#include "parts/monitor_fit.h"
#include "parts/scaling.h"
#include "parts/splits/split_layout.h"
#include "platform/windows/drawing/canvas.h"
#include "platform/windows/look.h"
#include "runtime/text/text.h"
#include "runtime/text/utf.h"

namespace zalvor {

namespace {

// Never freed, so it still exists while other static objects are destroyed at exit.
std::list<dock_record>& records = *new std::list<dock_record>;

// Hangs on the window while it is dockable. It keeps the record alive even off the list, and the
// layers are needed to take the procedures off again.
struct attachment {
    dock_record record;
    layer_id own_layer, caption_layer;
};

template <class Test> dock_record find_record(Test test) {
    const auto found = std::ranges::find_if(records, test);
    return found == records.end() ? nullptr : *found;
}

const dock_entry* entry_of(const ctl_dock_record& record) {
    return hook_dock_entry(record.window, record.id, dock_entry_missing::stays);
}

void ctl_dock_save_placement(const ctl_dock_record& record) {
    // Without this test the place of a docked window would overwrite the one where it last
    // floated.
    if (os_top_level(record.window) != record.window) return;
    dock_entry* const entry = hook_dock_entry(record.window, record.id, dock_entry_missing::is_made);
    if (!entry) return;
    entry->floating = os_normal_rect(record.window);
    entry->state = os_state(record.window);
}

// At the least its caption shows, and no more once the user has minimised it.
void ctl_dock_report_size(const ctl_dock_record& record) {
    dock_msg::size_limits client{};
    os_send(record.window, client);
    if (record.is_minimised) client.least = {};
    const margins frame = os_frame_widths(record.window);
    // The client's limits become limits of the whole window. With 24 pixels of frame above and
    // below together and a least height of 100, the pane gets at least 124, or 24 when minimised.
    // A most of 0 sets no limit.
    const bool sideways = record.has(dock_flag::vertical);
    const int around = sideways ? frame.left + frame.right : frame.top + frame.bottom;
    const int least = sideways ? client.least.width : client.least.height;
    const int most = sideways ? client.most.width : client.most.height;
    split_limit_pane(record.window, around + least, most > 0 ? around + most : split_pane::unlimited);
}

void follow_flags(const ctl_dock_record& record) {
    window_style style = os_style(record.window);
    style.title_bar &= record.has(dock_flag::no_caption);
    style.dialog = os_owner(record.window) != window_id::none;
    os_set_style(record.window, style);
    os_frame_changed(record.window);
    ctl_dock_report_size(record);
}

void follow_site(ctl_dock_record& record) {
    const split_pane_state now = split_state_of(record.window);
    // The mark can be cleared here but not set: ctl_dock_min_max sets it, so a pane that was
    // dragged small doesn't count as minimised.
    record.is_minimised &= now.state == window_state::minimised;
    record.edge = now.side;
    record.set(dock_flag::vertical, split_is_upright(record.edge));
    follow_flags(record);
}

reply ctl_docked_window_proc(message& m) {
    const dock_record record = ctl_dock_record_of(m.to);
    // This comes before the message goes on, while the window is still in its parent.
    if (m.is<msg::destroying>()) split_remove_pane(os_parent(m.to), m.to);
    const reply answer = m.pass();
    // What the message set off may have detached the window. The record is still valid, as it is
    // held here, but no longer belongs to this window.
    if (!record || record->window != m.to) return answer;
    if (m.is<msg::sized>()) os_place_window(record->client_child, os_client_rect(m.to));
    // Hidden windows are left out, because change_parent hides a window and resets its state, and
    // that must not be stored as the place where it floated.
    if ((m.is<msg::sized>() || m.is<msg::moved>()) && os_is_visible(m.to)) ctl_dock_save_placement(*record);
    if (m.is<split_msg::pane_changed>() && split_holds(m.to)) follow_site(*record);
    if (m.is<msg::gone>()) ctl_dock_detach(m.to);
    return answer;
}

void ctl_dock_attach(window_id window, const dock_record& record) {
    if (!os_is_window(window) || ctl_dock_record_of(window)) return;
    ctl_dock_watch_focus();
    record->window = window;
    os_data<attachment>(window) = {record, os_push_procedure(window, ctl_docked_window_proc),
                                   os_push_procedure(window, ctl_dock_caption_proc)};
    follow_flags(*record);
    ctl_dock_save_placement(*record);
    if (ctl_dock_windows_changed) ctl_dock_windows_changed();
}

// False: it stays where it is.
bool change_parent(const ctl_dock_record& record, window_id site, ctl_dock_placement& to) {
    const window_id window = record.window;
    if (os_parent(window) != site) {
        // The window is asked when its parent would change. If it did the move itself, that
        // succeeds so long as it still exists and lies in the site.
        dock_msg::changing_site change{site, to};
        os_send(window, change);
        if (change.refused || change.done) return !change.refused && os_is_window(window) && os_parent(window) == site;
    }
    // One that floats already may still need another owner: the user chooses that by the item Above Session.
    if (os_parent(window) == site && (site != window_id::none || record.has(dock_flag::no_above_session_item)))
        return true;
    // It stays out of sight until show_placed; the state that the placement asks for is applied
    // after the move.
    os_hide_window(window);
    os_set_state(window, window_state::normal);
    if (site != window_id::none)
        os_set_parent(window, site);
    else
        os_set_owner(window, record.has(dock_flag::above_session) ? ctl_dock_session_frame : window_id::none);
    return true;
}

void show_placed(const ctl_dock_record& record, window_id had_focus) {
    const window_id window = record.window;
    const bool activates = !record.has(dock_flag::not_activated);
    os_raise_window(window);
    os_show_window(window, activates);
    // Hiding may have taken the focus away, so the caller noted it beforehand. A child that had it
    // gets it back, otherwise the window itself does.
    if (activates && os_is_showing(window)) os_set_focus(os_contains(window, had_focus) ? had_focus : window);
    os_send(window, dock_msg::placed{});
}

// Where it floated last; no place if it never did.
ctl_dock_placement win_dock_update(const ctl_dock_record& record) {
    const dock_entry* const entry = entry_of(record);
    if (!entry || !entry->floating) return {};
    return {.place = win_whole_on_monitor(*entry->floating), .state = entry->state};
}

// Over the session's window, and a step aside from each that floats already.
rect first_floating_place(const ctl_dock_record& record) {
    constexpr extent usual{700, 400}; // of one that has no size yet
    dock_msg::floating_size size;
    os_send(record.window, size);
    // The window's own answer comes first, then its present size, and the usual one if that comes
    // to 0 by 0.
    extent wanted = size.is.value_or(os_window_rect(record.window).size());
    if (wanted == extent{}) wanted = {win_dpi_scale_always(usual.width), win_dpi_scale_always(usual.height)};
    const auto floats = [&](const dock_record& other) {
        return other->window != record.window && os_is_visible(other->window) &&
               os_parent(other->window) == window_id::none;
    };
    // With a caption height of 20 and two others floating, the step is 2 * 20 * 3 = 120 pixels,
    // both across and down.
    const int step = 2 * os_metric(metric::caption_height) * (1 + int(std::ranges::count_if(records, floats)));
    return win_whole_on_monitor(rect::at(os_to_screen(ctl_dock_session_frame, {step, step}), wanted));
}

} // namespace

const std::list<dock_record>& ctl_dock_records() { return records; }

dock_record ctl_dock_find(dock_id id) {
    return find_record([=](const dock_record& record) { return record->id == id; });
}

dock_record ctl_dock_find_by_title(std::u32string_view title) {
    return find_record([=](const dock_record& record) {
        // An empty title finds nothing, or else it would match the first untitled record. Case
        // doesn't count.
        return !title.empty() && rt_wcsicmp(utf16_from_utf32(record->title), utf16_from_utf32(title)) == 0;
    });
}

dock_record ctl_dock_record_of(window_id window) {
    const attachment* const attached = os_find_data<attachment>(window);
    return attached ? attached->record : nullptr;
}

window_id ctl_docked_ancestor(window_id window) {
    while (window != window_id::none && !ctl_dock_record_of(window)) window = os_parent(window);
    return window;
}

dock_record ctl_dock_register(ctl_dock_record record) {
    const dock_record earlier = ctl_dock_find(record.id);
    // If the id is taken, the record passed in is dropped, with its flags.
    return earlier ? earlier : records.emplace_front(std::make_shared<ctl_dock_record>(std::move(record)));
}

dock_record ctl_dock_enable(window_id window, dock_id id, std::uint32_t flags) {
    const dock_record record = ctl_dock_register({.id = id, .flags = flags | dock_flag::goes_with_window});
    ctl_dock_attach(window, record);
    return record;
}

void ctl_dock_detach(window_id window) {
    if (!ctl_dock_record_of(window)) return;
    // This is a copy, because dropping the data destroys the original, while the layers and the
    // record are still needed.
    const attachment attached = os_data<attachment>(window);
    os_drop_data<attachment>(window);
    os_drop_procedure(window, attached.own_layer);
    os_drop_procedure(window, attached.caption_layer);
    attached.record->window = attached.record->client_child = window_id::none;
    if (attached.record->has(dock_flag::goes_with_window)) records.remove(attached.record);
    if (ctl_dock_windows_changed) ctl_dock_windows_changed();
}

void ctl_dock_remove_record(dock_id id) {
    const dock_record record = ctl_dock_find(id);
    // Detaching may already take the record off the list. The reference held here keeps it alive,
    // and the removal below then finds nothing.
    if (record) ctl_dock_detach(record->window);
    records.remove(record);
}

void ctl_dock_set_flags(window_id window, std::uint32_t flags) {
    const dock_record record = ctl_dock_record_of(window);
    if (record && std::exchange(record->flags, flags) != flags) follow_flags(*record);
}

void ctl_dock_save_flags(window_id window) {
    const dock_record record = ctl_dock_record_of(window);
    if (!record || !(record->id & session_docks)) return;
    if (dock_entry* const entry = hook_dock_entry(window, record->id, dock_entry_missing::is_made))
        entry->flags = record->flags;
}

window_id ctl_dock_place(const dock_record& record, window_id site, ctl_dock_placement to, dock_insertion how) {
    // If no window comes of this, the test below ends the call.
    if (record->window == window_id::none && record->create) ctl_dock_attach(record->create(site), record);
    const window_id window = record->window, former_site = os_parent(window), focus = os_focus();
    const bool docks = site != window_id::none;
    // A window can't be docked in itself or in one of its own descendants.
    if (!os_is_window(window) || (docks && (!os_is_window(site) || os_contains(window, site)))) return window_id::none;
    // The floating place has to be stored now, before change_parent hides the window and sets it
    // to normal.
    if (os_is_visible(window)) ctl_dock_save_placement(*record);
    if (!change_parent(*record, site, to)) return window_id::none;
    // This comes after the window has agreed, so a refused move leaves the old pane alone. A move
    // within one site loses the old pane here too, and gets a new one below.
    split_remove_pane(former_site, window);

    record->set(dock_flag::docked, docks);
    record->set(dock_flag::vertical, docks && split_is_upright(to.edge));
    follow_flags(*record);
    // The docked bit must be set by now, since ctl_dock_restore reads it from the store.
    ctl_dock_save_flags(window);
    // For a docked window with left_to_caller neither branch runs, and the caller has to give it a
    // pane.
    if (!docks) {
        os_set_normal_rect(window, to.place.empty() ? first_floating_place(*record) : to.place);
        os_set_state(window, to.state);
    } else if (how == dock_insertion::into_layout) {
        ctl_dock_insert_in_site(window, to);
        if (to.state != window_state::normal) split_pin_bar(window, to.state);
    }
    show_placed(*record, focus);
    // Read again, since the messages sent on the way may have detached the window; then this is
    // none.
    return record->window;
}

window_id ctl_dock_move(window_id site, dock_id id, std::optional<rect> on_screen) {
    const dock_record record = ctl_dock_find(id);
    if (!record) return window_id::none;
    // Of the stored flags only the user's choices, 0x608 together, replace those in the record.
    // With 0x78 in the record and 0x20608 stored, the result is 0x70 | 0x608 = 0x678: the stored
    // docked bit is not taken over.
    if (const dock_entry* const entry = entry_of(*record); entry && entry->flags)
        record->flags = (record->flags & ~dock_flag::users_choice) | (*entry->flags & dock_flag::users_choice);
    ctl_dock_placement to =
        site == window_id::none ? win_dock_update(*record) : ctl_dock_usual_place(site, record->edge);
    to.place = on_screen.value_or(to.place);
    return ctl_dock_place(record, site, to);
}

window_id ctl_dock_restore(window_id site, dock_id id) {
    const dock_record record = ctl_dock_find(id);
    if (!record) return window_id::none;
    const dock_entry* const entry = entry_of(*record);
    // Stored flags outrank the record's, which decide when there is no entry or it has no flags.
    const bool was_docked = (entry ? entry->flags.value_or(record->flags) : record->flags) & dock_flag::docked;
    return ctl_dock_move(was_docked ? site : window_id::none, id);
}

window_id ctl_dock_beside(std::u32string_view title, std::u32string_view other, split_edge edge, int size,
                          window_state state) {
    const dock_record record = ctl_dock_find_by_title(title), target = ctl_dock_find_by_title(other);
    if (!record) return window_id::none;
    // A window can't lie beside itself; then the session's frame serves as the site.
    const window_id neighbour = target && target != record ? target->window : window_id::none;
    const bool is_beside = split_holds(neighbour);
    const window_id site = is_beside ? os_parent(neighbour) : ctl_dock_session_frame;
    // Noted before the layout is touched, because it is put back at the end.
    const window_state neighbours_state = ctl_dock_query_state(neighbour);
    // The old pane goes first, so that the neighbour or the site is measured without it.
    split_remove_pane(os_parent(record->window), record->window);
    // The window gets a strip of its neighbour's pane, so a minimised neighbour has its usual size meanwhile.
    split_pin_bar(neighbour, window_state::normal);
    // Both rectangles are relative to the site, but a placement is on the screen, hence the shift.
    const rect pane = (is_beside ? os_window_rect(neighbour) : split_layout_rect(site)).moved(os_to_screen(site, {}));
    const window_id window = ctl_dock_place(
        record, site, {.edge = edge, .place = ctl_dock_strip(pane, edge, size), .pane = pane, .state = state});
    if (neighbours_state == window_state::minimised) split_pin_bar(neighbour, neighbours_state);
    return window;
}

window_state ctl_dock_query_state(window_id window) {
    return split_holds(window) ? split_state_of(window).state : os_state(window);
}

void ctl_dock_min_max(window_id window, window_state to) {
    if (split_holds(window)) {
        // Otherwise the focus would stay in a client area that no longer shows.
        if (to == window_state::minimised && os_contains(window, os_focus())) os_set_focus(os_parent(window));
        if (const dock_record record = ctl_dock_record_of(window)) {
            // The limits must let the pane shrink to its frame before it is pinned there.
            record->is_minimised = to == window_state::minimised;
            ctl_dock_report_size(*record);
        }
        return split_pin_bar(window, to);
    }
    dock_msg::state_asked asked{to};
    os_send(window, asked);
    if (!asked.done) os_set_state(window, to);
    // The caption is our own drawing, so it must be painted again for the new state.
    os_invalidate_frame(window);
}

void ctl_dock_bring_forward(window_id window) {
    if (ctl_dock_query_state(window) == window_state::minimised) ctl_dock_min_max(window, window_state::normal);
    if (!os_contains(window, os_focus())) os_set_focus(window);
}

} // namespace zalvor
