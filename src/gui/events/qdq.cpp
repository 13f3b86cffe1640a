/*
 * Waits for events on behalf of a list of objects. evt_dq_prepare checks the objects and pushes an
 * event frame that holds the list; evt_dq_step then runs again and again with that frame on top,
 * until the wait ends. Each step passes through evt_serve_events, which lets go of the event whose
 * callback has just run, then takes the next one, and the thread sleeps when there is none. The
 * frame's payload carries the state between steps: an item there is an event still being handled,
 * or the one that has ended the wait.
 */
#include "gui/events/qdq.h"

#include "codes/event.h"
#include "codes/messages/object_messages.h"
#include "core/safepoint.h"
#include "core/threads/scheduler.h"
#include "core/threads/view.h"
#include "gui/classes/class_tables.h"
#include "gui/classes/codes/session_codes.h"
#include "gui/events/activation.h"
#include "gui/events/event_message.h"
#include "gui/events/lost_control.h"
#include "gui/objects/object_tree.h"
#include "gui/properties/bindings.h"
#include "gui/properties/values/value_readers.h"
#include "memory/heap/memory1.h"
#include "memory/values/pockutil.h"
#include "parts/event_pump.h"
#include "platform/windows/typed_ahead.h"

namespace zalvor {

namespace {

bool can_be_awaited(gui_class of) {
    using enum gui_class;
    // A class that isn't listed here makes check_awaited refuse its objects, before any frame is
    // pushed.
    constexpr gui_class classes[] = {root,
                                     form,
                                     menu,
                                     msg_box,
                                     file_box,
                                     clipboard,
                                     locator,
                                     session,
                                     property_sheet,
                                     browse_box,
                                     session_status,
                                     session_editor,
                                     html_renderer,
                                     timer,
                                     tcp_socket,
                                     sys_tray_item,
                                     session_script_compiler};
    return std::ranges::find(classes, of) != std::end(classes);
}

void check_awaited(object_number object) {
    const gui_record* const record = pock_object_record_or_null(object);
    if (!record) gui_complain(u"There is no such object", {});
    if (!can_be_awaited(record->class_code))
        gui_complain(u"⎕DQ doesn't wait for objects of type ", gui_class_name(record->class_code));
    // The root is exempt, so a thread may wait for it whichever thread it belongs to;
    // keeps_wait_alive then counts only the forms and property sheets of the running thread.
    if (object != root_object && record->thread != thr_current_number())
        err_signal(err::domain, why::dq_object_belongs_to_other_thread);
}

// A reference or a text stands for one object, a nested vector for one object per item. An empty
// numeric vector passes and gives an empty list, while 1 2 3 is a DOMAIN ERROR and a character
// matrix a RANK ERROR.
std::vector<object_number> objects_of_argument() {
    const bool is_space = ns_is_reference(reg.right.value);
    if (!is_space && reg.right->rank() > 1) err_signal(err::rank);
    if (is_space || reg.right->is_character()) return {evt_value_to_object(reg.right.value)};
    if (reg.right->item_count() != 0 && !reg.right->is_nested()) err_signal(err::domain);
    std::vector<object_number> objects(reg.right->item_count());
    for (word i = 0; i < objects.size(); ++i) objects[i] = evt_value_to_object(reg.right->items()[i]);
    return objects;
}

// An object other than the root counts while it is active or visible. The root counts while it has
// a binding or while this thread owns a form or property sheet directly under it: without
// bindings, and with one form that belongs to another thread, it no longer holds the wait.
bool keeps_wait_alive(object_number object) {
    const gui_settings& settings = pock_object_record(object).settings;
    if (object != root_object) return settings.active || settings.visible;
    return gui_binding_count(gui_bindings(root_object)) != 0 ||
           gui_find_child(root_object, [](const gui_record& child) {
               return (child.class_code == gui_class::form || child.class_code == gui_class::property_sheet) &&
                      child.thread == thr_current_number();
           });
}

bool evt_dq_should_end() {
    // Deferred calls run before the objects are looked at, since they can take away what a
    // callback has erased. With no object left, none_of is true and the wait ends.
    pock_run_deferred_calls();
    return std::ranges::none_of(evt_awaited_objects(evt_frame()), keeps_wait_alive);
}

// An item in the frame is the event that has ended it.
action evt_dq_finish() {
    // The share keeps the item alive after the frame is popped. Mode and header flags are likewise
    // read before the pop, as evt_frame() then no longer means this frame.
    const temp_entry item{pock_share(evt_frame()->payload)};
    if (evt_frame()->modes.result_expected) reg.result.set(item ? evt_build_event_message(item) : pock_empty_text());
    const bool of_method = evt_frame()->mode == event_mode::wait_method;
    const auto header_flags = std::uint32_t(evt_frame()->header_flags);
    evt_pop_event_frame();
    gui_dq_activate();
    // The flags were put into the frame by evt_call_method_syntax, and count only for a wait that
    // was called as a method.
    return of_method ? si_return_to_caller(header_flags) : action::act_check_result;
}

// Other threads have their turn here, also where no callback runs any APL code. A Timer's events may never stop coming,
// so after each of them we look whether the wait is over.
action let_event_go(const event_wait& wait) {
    reg.result.release();
    const temp_entry space{evt_space_of_running_event()};
    // Taking the item out tells the next evt_serve_events that no event is pending; left there, it
    // would be let go a second time. It also means that a wait which ends after a tick gives an
    // empty text, not the Timer's event.
    const temp_entry item{std::exchange(evt_frame()->payload, held{})};
    const bool was_tick = evt_item(item)->event == gui_event::timer && !evt_item(item)->made_by_nq;
    if (was_tick && wait.is_over()) return wait.finish();
    ws_meet_interrupt();
    return exec_safe_point(action::act_resume_operator, err::interrupt_at_line);
}

constexpr event_wait dq_wait{[] {}, evt_dq_should_end, evt_dq_finish};

bool belongs_to(object_number object, const space_record* space) {
    const space_record* const own = pock_object_space(object);
    return own && ns_is_within(own, space);
}

bool serves_within(const apl_thread& thread, const event_frame& dq, const space_record* space) {
    for (const object_number object : evt_awaited_objects(&dq)) {
        const auto is_served = [&](const gui_record& form) { // by whoever waits for all
            return form.thread == thread.number && belongs_to(form.number, space);
        };
        // Waiting for the root serves the forms of the waiting thread only: if thread 2 waits for
        // the root, a form of thread 3 in this space doesn't count.
        if (object == root_object ? gui_find_child(root_object, is_served) != 0 : belongs_to(object, space))
            return true;
    }
    return false;
}

} // namespace

void evt_dq_prepare(std::span<const object_number> objects, event_mode mode) {
    // All objects are checked before the push, so a refused one leaves no frame behind.
    std::ranges::for_each(objects, check_awaited);
    evt_push_event_frame(mode);
    // The list of objects is a record like a frame: it is made as one, and taken off the stack at once.
    slots_frame* const list = pock_push_frame(entry::none, unsigned(objects.size()), unsigned(objects.size()));
    // This makes the event frame the top again, which the calls of evt_frame() below rely on.
    reg.si_top = std::exchange(list->link, held{});
    std::ranges::transform(objects, list->begin(), evt_hold_object);
    evt_frame()->objects = list;
    gui_dq_begins();
}

// The item goes into the frame first and stays there while a callback runs APL code. When PASS_ON
// leaves for that code, the next step finds the payload and lets the event go; when the event ends
// the wait, finish builds the result from it.
action evt_run_event(held item, const event_wait& wait) {
    evt_frame()->payload = item;
    wait.park();
    const answer<bool> ends = evt_run_next_event();
    PASS_ON(ends.go);
    return ends.value ? wait.finish() : let_event_go(wait);
}

// Events that are queued run first, even if the objects have gone meanwhile.
action evt_serve_events(const event_wait& wait) {
    PASS_ON(evt_finish_callback());
    if (evt_frame()->payload) return let_event_go(wait);
    ws_meet_interrupt();
    pock_run_deferred_calls(); // what the callback has erased goes before the next key finds its way
    ide_flush_pending_gui_updates();
    if (const held item = evt_next_queued_event()) return evt_run_event(item, wait);

    evt_pump_pending_messages();
    // The end is tested only after the queue was found empty and the messages were pumped. Pumping
    // can queue new events, so the queue is asked once more.
    if (wait.is_over()) return wait.finish();
    const held item = evt_next_queued_event();
    return item ? evt_run_event(item, wait) : action::act_none;
}

action evt_dq_step() {
    // What follows is reached only when no event is left and the wait isn't over, as everything
    // else returns here.
    PASS_ON(evt_serve_events(dq_wait));
    os_act = place_id::none; // the user has asked for nothing of what runs from here on
    if (const held item = evt_idle_event()) return evt_run_event(item, dq_wait);

    ide_flush_pending_gui_updates();
    exec_broadcast_ws_event(ws_event::idle);
    evt_refuse_early_presses();
    const double seconds = evt_seconds_for_lost_field(); // before the queue is asked: none waits there without an end
    if (const held item = evt_next_queued_event()) return evt_run_event(item, dq_wait); // that showing a window raised
    // On waking, the operator is resumed and the whole step starts again from evt_serve_events,
    // whatever ended the sleep.
    return thr_wait(thread_state::in_dq, [] { return action::act_resume_operator; }, {.seconds = seconds});
}

action evt_qdq() {
    const std::vector<object_number> objects = objects_of_argument();
    // Nothing to wait for: no frame is pushed, and the result is an empty numeric vector if one is
    // wanted.
    if (objects.empty()) {
        ide_flush_pending_gui_updates();
        return exec.modes.result_expected ? give(pock_empty_numeric()) : action::act_none;
    }
    evt_dq_prepare(objects, event_mode::dq);
    return action::act_resume_operator;
}

action evt_dq_on(object_number object, event_mode mode) {
    // The span points at the parameter itself. That is enough, because evt_dq_prepare has filled
    // its own list before it returns.
    evt_dq_prepare({&object, 1}, mode);
    return action::act_resume_operator;
}

bool evt_serves_within(const space_record* space) {
    // Waits can be nested, so each frame of each thread is looked at, not just the top one. The
    // cast holds only after the test for entry::dq.
    for (const apl_thread* const thread : thr_all())
        for (si_frame* frame = thr_top(*thread); !si_ends_thread(frame); frame = frame->below())
            if (frame->is(entry::dq) && serves_within(*thread, *static_cast<event_frame*>(frame), space)) return true;
    return false;
}

} // namespace zalvor
