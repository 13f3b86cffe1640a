#include "gui/events/signalling.h"

#include "core/errors/qem.h"
#include "core/errors/status_output.h"
#include "core/threads/scheduler.h"
#include "gui/classes/class_tables.h"
#include "gui/classes/codes/field_codes.h"
#include "gui/classes/codes/grid_codes.h"
#include "gui/classes/codes/net_codes.h"
#include "gui/classes/codes/object_codes.h"
#include "gui/classes/codes/session_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/events/activation.h"
#include "gui/events/event_frame.h"
#include "gui/events/event_watching.h"
#include "gui/events/session_events.h"
#include "gui/objects/grid_links.h"
#include "gui/objects/object_tree.h"
#include "memory/heap/memory1.h"
#include "platform/keystroke.h"
#include "spaces/levels.h"

#include <algorithm>

namespace zalvor {

namespace {

bool are_effects = false; // of an event that has had its turn

bool leaves_change_pending(gui_event::number event) {
    using namespace gui_event;
    const bool of_socket_or_player = event >= tcp_error && event < help;
    return of_socket_or_player || event == mouse_move || event == mouse_enter || event == mouse_leave || event == dde ||
           event == timer;
}

// False: the workspace is too full for it.
bool try_to_queue(const raised_event& event, queue_end at) {
    const ws_uninterrupted whole;
    return err_guard([&] { evt_dispatch_event(event, at); }) == 0;
}

// The user chooses a command in a window, and nobody is there to take an error.
void run_command(const raised_event& event) {
    if (const std::uint32_t failure = err_guard([&] { evt_run_session_command(event.object, event.number); }))
        ide_status_printf(u"%ls", sysfn_error_message(failure));
}

bool is_press(gui_event::number event) { return event == gui_event::mouse_down || event == gui_event::mouse_dbl_click; }
bool may_come_early(gui_event::number event) { return is_press(event) || event == gui_event::context_menu; }

// What the user has chosen there stays marked. So its Select is not lost when his form has to wait just then.
bool keeps_choice(const gui_record& of) {
    using enum gui_style;
    constexpr gui_style with_state[] = {check, radio, toggle};
    return gui_class_has(of.class_code, prop::items) ||
           (of.class_code == gui_class::button && std::ranges::count(with_state, of.settings.style_code));
}

// What the user may do without a press on a window of ours: on the field of a Grid's current cell, by an accelerator,
// by the frame's button, or by the wheel. What a press itself causes has waited for its turn already.
bool acts_without_press(gui_event::number event) {
    using namespace gui_event;
    return !are_effects && (event == cell_down || event == cell_dbl_click || event == select ||
                            event == gui_event::close || event == mouse_wheel);
}

bool is_key(const slot& item) {
    if (item.empty()) return false;
    const gui_event::number event = evt_item(item)->event;
    return event == gui_event::key_press || event == gui_event::grid_key_press;
}

queue_end place_of(gui_event::number event) {
    if (event == gui_event::key_press || event == gui_event::mouse_up || is_press(event) || acts_without_press(event))
        return queue_end::input;
    return are_effects ? queue_end::before_later_input : queue_end::back;
}

// In what an event has begun. The user is at the prompt.
bool program_has_stopped() {
    const event_frame* const frame = evt_innermost_event_frame();
    for (si_frame* above = si_top(); frame && above != frame; above = above->below())
        if (si_is_suspended(above)) return true;
    return false;
}

// The field itself, or the Grid that it serves: there the user is still at work on the cell.
bool is_of_field(object_number object, object_number field) {
    return object == field || (object != 0 && grid_served_by(gui_object_hwnd(field)) == object);
}

} // namespace

evt_effects_of_event::evt_effects_of_event() : before(std::exchange(are_effects, true)) {}
evt_effects_of_event::~evt_effects_of_event() { are_effects = before; }

bool evt_is_queued_for(event_action action) {
    using enum event_action;
    return action == end_dq || action == call || action == execute || action == spawn;
}

apl_thread& evt_owning_thread(object_number object) {
    apl_thread* const owner = thr_find(thread_id(gui_object_thread(object)));
    return owner && owner->state() != thread_state::exiting ? *owner : *thr_find(0);
}

bool evt_ends_pending_change(const raised_event& event) {
    return evt_pending_change != 0 && !leaves_change_pending(event.number) &&
           !is_of_field(event.object, evt_pending_change) &&
           (event.number != gui_event::mouse_wheel || evt_is_bound(event.object, event.number)); // it only scrolls
}

void evt_raise_pending_change(const raised_event& before) {
    const object_number field = std::exchange(evt_pending_change, 0);
    if (gui_is_live(field) && gui_windows.raise_change) gui_windows.raise_change(field, before.object);
}

bool evt_key_is_being_handled() {
    const event_frame* const frame = evt_innermost_event_frame();
    return frame && frame->stage != event_stage::nothing && is_key(temp_entry{pock_share(frame->payload)});
}

bool evt_answers_command_key() {
    using enum key;
    if (!evt_key_is_being_handled()) return false;
    const key code{std::uint8_t(evt_running_event()->numbers.at[1])};
    return code == enter || code == tab || code == escape || code == page_up || code == page_down || code == up ||
           code == down || (code >= f1 && code <= f24);
}

bool evt_keys_wait_before(object_number object) {
    const apl_thread* const own = &evt_owning_thread(object);
    const bool is_running = own == thr_find(thr_current_number());
    if (is_running && program_has_stopped()) return false;
    bool found = is_running && evt_key_is_being_handled();
    evt_each_queued_event([&](const apl_thread& owner, const slot& item) {
        found |= &owner == own && is_key(item) && evt_may_run(evt_item(item));
    });
    return found;
}

bool evt_object_inactive(object_number object) {
    if (object == root_object) return false;
    const gui_record* const record = pock_object_record_or_null(object);
    return !record || record->silenced || !gui_takes_part(object);
}

event_action pock_event_action(object_number object, gui_event::number event) {
    return pock_find_binding(gui_bindings(object), event).action;
}

event_action evt_event_action(object_number object, gui_event::number event) {
    const gui_record* const record = pock_object_record_or_null(object);
    if (record && event == gui_event::key_press)
        return event_action::end_dq; // bound or not, keys keep their order with the callbacks that they cause
    if (evt_object_inactive(object)) {
        if (!record || record->silenced) return event_action::by_default;
        if (event == gui_event::select && keeps_choice(*record)) return pock_event_action(object, event);
        return may_come_early(event) ? event_action::end_dq : event_action::by_default;
    }
    const event_action bound = pock_event_action(object, event);
    const bool acts_at_once = bound == event_action::by_default && (is_press(event) || acts_without_press(event));
    const bool would_overtake = acts_at_once && !ide_object_in_session(object) && evt_keys_wait_before(object);
    return would_overtake ? event_action::end_dq : bound;
}

void evt_dispatch_event(const raised_event& event, queue_end at) {
    const temp_entry item{pock_new_event_item(event)};
    if (evt_watcher) evt_show_item(item, event_moment::raised);
    if (may_come_early(event.number) || event.number == gui_event::select) {
        evt_item(item)->runnable = gui_takes_part(event.object);
        evt_item(item)->came_early = !evt_item(item)->runnable;
    }
    if (evt_is_key(evt_item(item))) pock_release(evt_item(item)->object); // it is for whoever has the focus then
    pock_queue_event_item(event.object, item, at);
}

bool evt_signal_event(const raised_event& event) {
    const event_action action = evt_event_action(event.object, event.number);
    if (action == event_action::system_operation) {
        run_command(event);
        return true;
    }
    if (evt_watcher && !evt_is_queued_for(action)) evt_show_event(event);
    if (!evt_is_queued_for(action)) {
        if (is_press(event.number) && program_has_stopped()) evt_address_waiting_keys();
        return action != event_action::by_default;
    }
    // When the user has typed more into the field, that comes first, and the change when this event has its turn.
    if (evt_ends_pending_change(event) && !evt_keys_wait_before(evt_pending_change)) evt_raise_pending_change(event);
    // A bound line, such as '⍎f 1', is queued, but the caller acts at once all the same. Only the end of the object
    // waits until the line has run.
    return try_to_queue(event, place_of(event.number)) &&
           (action != event_action::execute || evt_ends_object(event.number));
}

event_action evt_signal_event_front(const raised_event& event) {
    const event_action action = evt_event_action(event.object, event.number);
    return !evt_is_queued_for(action) || try_to_queue(event, queue_end::front) ? action : event_action::by_default;
}

event_action evt_run_bound_event(const raised_event& event) {
    const event_action action = pock_event_action(event.object, event.number);
    const bool waits = evt_is_queued_for(action) || action == event_action::system_operation;
    return !waits || try_to_queue(event, queue_end::front) ? action : event_action::by_default;
}

bool evt_signal_create(object_number object, bool is_new) {
    if (!gui_is(object, gui_class::session)) return evt_signal_event({gui_event::create, object, {is_new}});
    evt_pending_session_events.create = true;
    const event_action action = evt_event_action(object, gui_event::create);
    return action != event_action::by_default && action != event_action::execute;
}

} // namespace zalvor
