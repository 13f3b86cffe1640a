// How a window procedure, a timer or a socket raises an event:
//
//     if (!evt_signal_event({gui_event::mouse_down, object, {at.y, at.x, button, shift}})) act_now();
//
// True says that the event has been queued, or is to be ignored. Then the class's `method` routine does the same later,
// unless a callback refuses (methods.h). Signalling runs no APL code, disturbs no register and raises no error, but it
// moves the heap.
#pragma once

#include "gui/events/event_queue.h"
#include "gui/properties/bindings.h"

namespace zalvor {

struct apl_thread;

bool evt_signal_event(const raised_event& event);

// While this lives, what an event does by default is done. The events that this raises come before later input: who
// clicks a cell and types means that cell.
class evt_effects_of_event {
    const bool before;

  public:
    evt_effects_of_event();
    ~evt_effects_of_event();
    evt_effects_of_event(const evt_effects_of_event&) = delete;
};

// These two queue the event in front of all that wait, if something is bound to it. The answer is what is bound;
// by_default: nothing was queued, and the caller acts.
event_action evt_signal_event_front(const raised_event& event);
event_action evt_run_bound_event(const raised_event& event); // also for an inactive object
bool evt_signal_create(object_number object, bool is_new = true);
void evt_dispatch_event(const raised_event& event, queue_end at = queue_end::back); // queues it in any case; may fail

// APL code that is bound to a key runs. The key's field may be about to change: by the key itself, or by that code.
bool evt_key_is_being_handled();
bool evt_answers_command_key(); // the code that runs does: one that edits nothing, such as Tab or F4

// Whether keys that the user typed earlier wait for the thread of that object, so that what he does there now must wait
// behind them. False when the program has stopped: then they may wait for long.
bool evt_keys_wait_before(object_number object);
bool evt_object_inactive(object_number object);                                // it gets no events now
event_action pock_event_action(object_number object, gui_event::number event); // what is bound
// What becomes of the event if it is raised now: what is bound, but by_default for an inactive object. Keys are queued
// even if nothing is bound, and so are presses that must wait for earlier keys: for these it answers end_dq.
event_action evt_event_action(object_number object, gui_event::number event);
inline bool evt_is_bound(object_number object, gui_event::number event) {
    return pock_event_action(object, event) != event_action::by_default;
}
bool evt_is_queued_for(event_action action);
apl_thread& evt_owning_thread(object_number object); // the session's when its own has ended

// A field whose text has changed since its last Change event. That is raised before any other object's event.
inline object_number evt_pending_change = 0;
bool evt_ends_pending_change(const raised_event& event);
void evt_raise_pending_change(const raised_event& before);

} // namespace zalvor
