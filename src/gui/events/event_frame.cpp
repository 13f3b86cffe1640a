#include "gui/events/event_frame.h"

#include "codes/handlers.h"
#include "core/doors/detour.h"
#include "core/threads/lifetime.h"
#include "core/threads/view.h"
#include "gui/classes/class_tables.h"
#include "gui/classes/codes/field_codes.h"
#include "gui/classes/codes/net_codes.h"
#include "gui/classes/codes/object_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/events/activation.h"
#include "gui/events/callbacks.h"
#include "gui/events/event_message.h"
#include "gui/events/event_watching.h"
#include "gui/events/methods.h"
#include "gui/events/qdq.h"
#include "gui/events/qnq.h"
#include "gui/events/session_events.h"
#include "gui/events/signalling.h"
#include "memory/heap/memory1.h"
#include "platform/windows/input.h"
#include "platform/windows/menu.h"
#include "platform/windows/typed_ahead.h"
#include "platform/windows/window.h"
#include "session/io.h"
#include "spaces/doors/screen_doors.h"
#include "spaces/levels.h"

#include <optional>

namespace zalvor {

namespace {

event_frame* as_event_frame(si_frame* frame) {
    const word type = frame->whole_type();
    const bool is_one = type == frame_type(frame_kind::other, entry::dq) ||
                        type == frame_type(frame_kind::other, entry::nq) ||
                        type == frame_type(frame_kind::other, screen_read_entry);
    return is_one ? static_cast<event_frame*>(frame) : nullptr;
}

// When the effect opens a menu, what the user has typed since his key or click is for that menu, and comes before what
// he types from now on.
template <class Effect> auto take_effect(Effect effect) {
    const evt_effects_of_event scope;
    const bool was_open = os_pop_up_is_open();
    const auto answer = effect();
    if (!was_open && os_pop_up_is_open()) evt_type_on_in_box();
    return answer;
}

bool is_accelerator(const slot& item) {
    return evt_is_key(evt_item(item)) && gui_windows.accelerates &&
           take_effect([&] { return gui_windows.accelerates(item); });
}

action evt_default_action(const slot& item, bool do_default) {
    const object_number object = evt_item_object(item);
    if (object == 0) return action::act_none;
    if (evt_item(item)->event == gui_event::wait) return evt_dq_on(object, event_mode::dq);
    method_call call(item, do_default);
    std::optional<focus_stays_behind> he_has_left; // and a late click doesn't lead him back
    if (!call.made_by_nq && os_top_level(gui_object_hwnd(object)) != os_active_window()) he_has_left.emplace();
    take_effect([&] { return evt_execute_method(call); });
    return action::act_none;
}

// The callback has answered with another message: the old event is refused, and the new one takes effect.
action act_on_new_message(const slot& item) {
    const bool has_gone = evt_item_object(item) == 0; // closed meanwhile, and so nobody awaits the answer
    if (has_gone && evt_value_to_object(reg.result->items()[0]) == 0) return action::act_none;
    temp_entry other{evt_new_nq_item(reg.result)};
    if (evt_item_object(other) == 0) err_signal(err::value);
    const gui_event::number event = evt_item(other)->event;
    if (event >= gui_event::http_request && event <= gui_event::show_dev_tools) // the request stays the same
        evt_item(other)->extra = pock_share(evt_item(item)->extra);
    if (evt_item(item)->event != gui_event::wait) PASS_ON(evt_default_action(item, false));
    return evt_default_action(other, true);
}

action evt_apply_callback_result(const slot& item) {
    const bool is_own = reg.result.value == evt_item(item)->message;
    if (reg.result.empty() || is_own || !reg.result->is_array()) return evt_default_action(item, true);
    if (reg.result->is_nested()) return act_on_new_message(item);
    return evt_default_action(item, evt_result_allows(reg.result));
}

action evt_jump_to_callback(const slot& item) {
    const ws_uninterrupted until_it_begins; // the event has been taken off the queue
    ns_push_space_frame();
    const callback_shape shape = evt_prepare_callback(item, reg.left, reg.right, reg.work);
    reg.function = reg.work.give();
    const auto frame = static_cast<event_frame*>(si_top()->below());
    pock_install(frame->callback_place, ns_current_place());
    frame->stage =
        shape.gives_result || !shape.is_direct ? event_stage::deciding_callback : event_stage::other_callback;
    exec.modes.result_expected = shape.gives_result;
    return exec_call_value();
}

void start_callback_thread(const slot& item) {
    const space_guard guard;
    evt_prepare_callback(item, reg.left, reg.right, reg.work);
    reg.function = reg.work.give();
    thr_spawn_owned(nullptr).resume = exec_call_value;
}

action evt_jump_to_expression(const slot& item) {
    evt_frame()->stage = event_stage::expression;
    ns_push_space_frame();
    evt_prepare_expression(item, reg.right);
    PASS_ON(si_execute(execute_mode::plain));
    return action::act_resume_operator;
}

} // namespace

void evt_push_event_frame(event_mode mode) {
    unsigned as = entry::dq;
    if (mode == event_mode::nq) as = entry::nq;
    if (mode == event_mode::screen_read) as = screen_read_entry;
    const auto frame = pock_push_frame<event_frame>(as);
    frame->mode = mode;
    frame->modes = exec.modes;
    exec.modes.result_expected = 0;
    reg.left.release();
    reg.right.release();
    pock_release(reg.function);
}

held evt_space_of_running_event() {
    const temp_entry item{pock_share(evt_frame()->payload)};
    const object_number object = item ? evt_item_object(item) : 0;
    return object == 0 || object == root_object ? held{} : pock_share(pock_object_space(object));
}

void evt_pop_event_frame() {
    const temp_entry space{evt_space_of_running_event()};
    exec_restore_modes(evt_frame()->modes);
    evt_abandon_frame();
    si_drop_top();
}

void evt_abandon_frame() {
    if (evt_frame()->objects) gui_dq_ended(evt_frame()->focus);
    if (evt_frame()->mode == event_mode::screen_read) screen_doors.read_abandoned();
}

exec_modes* evt_modes_kept_in(si_frame* frame) {
    event_frame* const found = as_event_frame(frame);
    return found ? &found->modes : nullptr;
}

event_frame* evt_innermost_event_frame() {
    for (si_frame* frame = si_top(); !si_ends_thread(frame); frame = frame->below())
        if (event_frame* const found = as_event_frame(frame)) return found;
    return nullptr;
}

const evt_queue_item* evt_running_event() {
    const event_frame* const frame = evt_innermost_event_frame();
    return frame ? frame->payload.as<evt_queue_item>() : nullptr;
}

const evt_queue_item* evt_event_being_handled(object_number object) {
    si_frame* frame = thr_top(evt_owning_thread(object));
    for (; !si_ends_thread(frame) && !si_is_suspended(frame); frame = frame->below())
        if (const event_frame* const found = as_event_frame(frame)) {
            if (found->payload.empty()) return nullptr; // a callback waits for further events itself
            const auto* const item = found->payload.as<evt_queue_item>();
            if (evt_held_object(item->object) == object) return item;
        }
    return nullptr;
}

bool evt_follows_choice() {
    for (si_frame* frame = si_top(); !si_ends_thread(frame) && !si_is_suspended(frame); frame = frame->below())
        if (const event_frame* const found = as_event_frame(frame); found && found->payload) {
            const auto* const item = found->payload.as<evt_queue_item>();
            const gui_record* const record = pock_object_record_or_null(evt_held_object(item->object));
            return item->event == gui_event::select && evt_act_behind(item) == os_act && record &&
                   gui_class_has(record->class_code, prop::items);
        }
    return false;
}

event_frame* evt_innermost_dq_frame() {
    for (si_frame* frame = si_top(); !si_ends_thread(frame) && !si_is_suspended(frame); frame = frame->below())
        if (event_frame* const found = as_event_frame(frame); found && found->objects) return found;
    return nullptr;
}

bool evt_ends_object(gui_event::number event) {
    using namespace gui_event;
    return event == gui_event::close || event == tcp_close || event == tcp_error;
}

std::vector<object_number> evt_awaited_objects(const event_frame* frame) {
    std::vector<object_number> objects;
    if (const auto list = frame ? frame->objects.as<slots_frame>() : nullptr)
        for (const held kept : std::span(list->begin(), list->slots))
            if (const object_number object = evt_held_object(kept)) objects.push_back(object);
    return objects;
}

void evt_stop_awaiting(held object) {
    for (si_frame* frame = si_top(); !si_ends_thread(frame); frame = frame->below())
        if (const event_frame* const found = as_event_frame(frame))
            if (const auto list = found->objects.as<slots_frame>())
                for (held& kept : std::span(list->begin(), list->slots))
                    if (kept == object) pock_release(kept);
}

answer<bool> evt_run_next_event() {
    const temp_entry item{pock_share(evt_frame()->payload)};
    const gui_record* const record = pock_object_record_or_null(evt_item_object(item));
    if (!record) return false;
    if (evt_watcher) evt_show_item(item, event_moment::acted_on);
    os_act = evt_act_behind(evt_item(item)); // also of what follows a ⎕DQ that it ends
    if (is_accelerator(item)) return false;
    const gui_event::number event = evt_item(item)->event;
    const event_action wanted =
        record->settings.active ? pock_event_action(record->number, event) : event_action::by_default;
    const bool calls = wanted == event_action::call || wanted == event_action::spawn;
    if (calls && evt_frame()->mode == event_mode::during_input && evt_is_known_to_lack_callback(item)) return false;
    action go = action::act_none;
    switch (wanted) {
    case event_action::end_dq: return true;
    case event_action::call: return evt_jump_to_callback(item);
    case event_action::spawn: start_callback_thread(item); [[fallthrough]];
    case event_action::by_default: go = evt_default_action(item, true); break;
    case event_action::ignore: go = evt_default_action(item, false); break;
    case event_action::execute:
        // The effect of a key has waited for this event, and comes first, since the bound line can't stop it. On other
        // events the window has acted at once, or acts after the line.
        if (event == gui_event::key_press) go = evt_default_action(item, true);
        if (evt_item_object(item) != 0) go = evt_jump_to_expression(item);
        break;
    case event_action::system_operation: evt_run_session_command(record->number, event); break;
    }
    if (go != action::act_none) return go;
    return false;
}

action evt_finish_callback() {
    const event_stage stage = std::exchange(evt_frame()->stage, event_stage::nothing);
    if (stage == event_stage::nothing) return action::act_none;
    exec.modes.result_expected = 0;
    const temp_entry item{pock_share(evt_frame()->payload)}, place{std::exchange(evt_frame()->callback_place, held{})};
    if (stage == event_stage::expression) {
        reg.right.take(reg.result);
        if (reg.right) PASS_ON(io_display_value());
        reg.right.release();
        const gui_event::number event = evt_item(item)->event;
        const bool user_waits =
            !evt_item(item)->made_by_nq && (evt_ends_object(event) || event == gui_event::drop_down);
        return user_waits ? evt_default_action(item, true) : action::act_none;
    }
    if (stage == event_stage::other_callback) return evt_default_action(item, true);
    const space_guard guard;
    ns_enter_place(place.value);
    return evt_apply_callback_result(item);
}

action evt_callback_returned() {
    switch (evt_frame()->mode) {
    case event_mode::dq:
    case event_mode::wait_method: return evt_dq_step();
    case event_mode::nq: return evt_finish_nq();
    case event_mode::screen_read: return screen_doors.read_step();
    default: return evt_finish_session_event();
    }
}

} // namespace zalvor
