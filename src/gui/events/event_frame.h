// The frame of a ⎕DQ, a ⎕NQ or an event that the session runs, and the running of its one event. A callback is APL code
// above that frame, in the executor's own loop: callbacks that wait for events again nest frames, never machine stack.
// When it has ended the executor calls evt_callback_returned, with the frame on top.
#pragma once

#include "core/exec.h"
#include "gui/events/event_queue.h"

namespace zalvor {

enum class event_mode : word { // what the frame is for
    dq = 0,
    during_input = 2, // this and `session`: at the prompt, on a detour (core/doors/detour.h)
    session = 5,
    wait_method = 3, // a ⎕DQ that ends as the call of a method does
    screen_read = 7, // ⎕SR: its header_flags number the read
    nq = 9,
};

enum class event_stage : word { // what runs above it
    nothing,
    deciding_callback, // its result decides about the default processing
    other_callback,
    expression,
};

// Saved workspaces hold this layout.
struct event_frame : slots_frame { // entry::dq, or entry::nq
    held payload;                  // the item being run
    held objects;                  // that it waits for: a record of held objects; empty: none
    held callback_place;           // where names in the callback's result are looked up
    event_mode mode;
    event_stage stage;
    word header_flags; // of the method that was called
    window_id focus;   // when it began
    exec_modes modes;  // of the statement

    static constexpr unsigned held_words = 3;
};

inline event_frame* evt_frame() { return si_top<event_frame>(); } // the one that runs
void evt_push_event_frame(event_mode mode);                       // empties the argument and function registers
void evt_pop_event_frame();

// The namespace of the object whose event is being run; empty: there is none. Whoever releases the event's item holds
// the namespace for longer: the callback may have erased the object, which can go only after an item that leads to it.
held evt_space_of_running_event(); // one reference for the caller

event_frame* evt_innermost_event_frame();                            // null: none in this thread
const evt_queue_item* evt_running_event();                           // which the code that runs answers; null: none
const evt_queue_item* evt_event_being_handled(object_number object); // a callback runs for it; null: none
bool evt_follows_choice();                                           // a callback runs for the Select of a list
event_frame* evt_innermost_dq_frame(); // of a ⎕DQ that waits for objects; null: none, or only beyond a suspension
bool evt_ends_object(gui_event::number event); // as Close does: so a line that is bound to it runs before its default
std::vector<object_number> evt_awaited_objects(const event_frame* frame); // those that are left
void evt_stop_awaiting(held object); // in every ⎕DQ of this thread; see evt_hold_object

// Does what is bound to the item in the top frame. True: the event is one that ends a ⎕DQ.
answer<bool> evt_run_next_event();
action evt_finish_callback(); // what is due when that has come back; a result stays in its register

} // namespace zalvor
