#include "gui/events/session_events.h"

#include "classes/statements/fix_cursor.h"
#include "codes/handlers.h"
#include "core/doors/detour.h"
#include "core/threads/focus.h"
#include "core/threads/scheduler.h"
#include "gui/classes/codes/object_codes.h"
#include "gui/classes/codes/session_codes.h"
#include "gui/events/activation.h"
#include "gui/events/event_frame.h"
#include "gui/events/signalling.h"
#include "gui/events/sync_callbacks.h"
#include "gui/objects/object_tree.h"
#include "gui/objects/object_windows.h"
#include "memory/heap/memory1.h"
#include "memory/values/heldlist.h"
#include "memory/values/pockutil.h"
#include "parts/event_pump.h"
#include "platform/process.h"
#include "platform/windows/input.h"
#include "platform/windows/pump.h"
#include "platform/windows/screen.h"
#include "platform/windows/show_now.h"
#include "platform/windows/typed_ahead.h"
#include "session/display/disp.h"
#include "session/interrupt.h"
#include "session/io.h"
#include "session/log/session_log.h"
#include "session/session_face.h"

namespace zalvor {

namespace {

action run_at_prompt(held owned_item, event_mode mode) {
    temp_entry item{owned_item};
    exec.running = true;
    ws_interrupts_armed = !thr_self().has(thread_flag::masks_interrupts);
    thr_set_state(thr_self(), thread_state::defined_function);
    exec_begin_detour(entry::detour, action::act_return_to_session);
    evt_push_event_frame(mode);
    si_top<event_frame>()->payload = item.give();
    PASS_ON(evt_run_next_event().go);
    return evt_finish_session_event();
}

// What takes its time goes on behind the prompt. While pasted lines run, the windows are painted as often as one can
// see.
void show_before_prompt() {
    constexpr std::int64_t frame = 200'000; // as os_steady_time counts
    static std::int64_t shown = 0;
    const session_log* const log = sess_log();
    const bool line_waits = log && !log->pending.empty();
    if (line_waits && os_steady_time() - shown < frame) return;
    const struct hurry {
        hurry() { evt_prompt_is_due = !io.script; }
        ~hurry() { evt_prompt_is_due = false; }
    } meanwhile;
    os_show_now();
    shown = os_steady_time();
}

// None: a dialog that stands alone, as only programs open them.
bool is_of_a_program(window_id window) {
    const object_number object = gui_object_of_window(window);
    return window == window_id::none || (object && !ide_object_in_session(object));
}

bool press_may_wait(window_id form) {
    const object_number object = gui_object_of_window(form);
    if (object == 0 || gui_takes_part(object)) return false;
    const apl_thread& owner = evt_owning_thread(object);
    return owner.ready || (owner.state() != thread_state::in_dq && !thr_serves_user(owner));
}

bool evt_session_events_running() {
    const event_frame* const frame = evt_innermost_event_frame();
    return frame && frame->mode == event_mode::session;
}

} // namespace

void evt_run_session_command(object_number object, std::int32_t event) {
    const gui_binding binding = pock_find_binding(gui_bindings(object), event);
    if (!gui_session_command || !binding.callback) err_signal(err::nonce);
    gui_session_command(pock_to_u16(binding.callback.get()));
}

bool evt_runs_at_prompt() { return !io.script; }

action evt_run_session_events() {
    auto& pending = evt_pending_session_events;
    while ((pending.create || pending.workspace_loaded) && !evt_session_events_running()) {
        const auto event = pending.create ? gui_event::create : gui_event::workspace_loaded;
        (pending.create ? pending.create : pending.workspace_loaded) = false;
        const object_number session = gui_current_form();
        if (evt_is_queued_for(pock_event_action(session, event)))
            return run_at_prompt(pock_new_event_item({event, session, {true}}), event_mode::session);
    }
    return action::act_none;
}

// While a callback is suspended, the application's other events wait for it.
action evt_run_event_during_input() {
    if (!evt_runs_at_prompt() || thr_no_slice_context()) return action::act_none;
    const held item = evt_next_queued_event(evt_innermost_event_frame() ? events_of::session : events_of::all);
    return item ? run_at_prompt(item, event_mode::during_input) : action::act_none;
}

action evt_finish_session_event() {
    PASS_ON(evt_finish_callback());
    evt_pop_event_frame();
    return exec_end_detour();
}

// What that function itself shows or traces needs no other.
bool evt_session_output_event(const session_output& output) {
    static bool is_running = false;
    const auto event = output.traced.empty() ? gui_event::session_print : gui_event::session_trace;
    const object_number session = gui_current_form();
    if (is_running || pock_event_action(session, event) != event_action::call) return false;
    temp_entry place, result;
    if (event == gui_event::session_trace) {
        held_list parts;
        parts.push(pock_from_wstr(output.traced));
        parts.push(pock_from_int64(output.line));
        place.set(parts.finish());
    }
    is_running = true;
    const callback_outcome outcome =
        evt_run_callback_now({event, session, {}, 0, &place}, result, when_busy::run, &output.value);
    is_running = false;
    return outcome == callback_outcome::ran;
}

void evt_script_compiler_error(const fix_report& report) {
    const object_number compiler = gui_child_of_class(gui_current_form(), gui_class::session_script_compiler);
    if (!compiler) return;
    held_list items;
    items.push(pock_from_int64(std::int64_t(report.line)));
    items.push(pock_from_int64(std::int64_t(report.column)));
    items.push(pock_from_int64(report.code));
    items.push(pock_from_u32str(report.source));
    items.push(pock_from_wstr(report.text));
    const temp_entry message{items.finish()};
    evt_tell_now({.number = gui_event::script_compiler_error, .object = compiler, .extra = &message});
}

bool evt_may_log_out() { return evt_handle_event_action({gui_event::exit_windows, root_object, {1}}); }

void evt_ws_event(ws_event event) {
    evt_start_pump();
    if (event == ws_event::initialised) {
        os_may_log_out = evt_may_log_out;
        os_logged_out = rt_ask_for_end;
        os_is_of_a_program = is_of_a_program;
        os_press_may_wait = press_may_wait;
        os_awaits_more = thr_keep_time;
    }
    if (event == ws_event::after_line) {
        ide_flush_pending_gui_updates();
        show_before_prompt();
    }
    if (event == ws_event::end_asked) evt_tell_now({gui_event::exit_windows, root_object, {0}});
    if (event != ws_event::cleared) return;
    gui_forget_pending_updates();
    evt_pending_change = 0;
    evt_keep_events_of_nq();
    evt_pending_session_events.workspace_loaded = true;
}

} // namespace zalvor
