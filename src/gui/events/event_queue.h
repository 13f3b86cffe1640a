// Events that wait to be run. Each APL thread has a queue, in the workspace, for the objects that it owns.
//
// In the form f he presses a button, and types a, Enter and b while its callback is at work. That raises an event of f,
// makes the form g with a default button g.ok, sends the focus to its field g.a, and waits in ⎕DQ'g'. The queue after
// each step, with the first item at the left, and what is held back in brackets:
//
//     he types a, Enter, b        a   Enter   b
//     ⎕NQ'f' 1001                 f 1001   a   Enter   b
//     ⎕NQ'g.a' 'GotFocus'         f 1001   g.a GotFocus   a   Enter   b
//     ⎕DQ'g' runs GotFocus        [f 1001]   a   Enter   b
//     it runs a, for g.a          [f 1001]   Enter   b
//     it runs Enter, for g.a      [f 1001]   g.ok Select   b
//     it runs Select, and ends    f 1001   b
//     f is served again           b
//
// What a program raises comes before all that the user has done since: see queue_end. A key names no object until it is
// run, and then goes to whoever has the focus. What is held back at the beginning is `passed`, and not looked at again.
#pragma once

#include "gui/objects/object.h"

#include <functional>
#include <type_traits>

namespace zalvor {

enum class place_id : std::uint32_t;

// The numbers of an event, in the order of its message: event_message.cpp has the table. Places and sizes are pixels,
// and indices count from 0.
struct event_numbers {
    static constexpr unsigned most = 8;
    static constexpr unsigned act = most - 1; // the place of the user's act behind it, see typed_ahead.h
    static constexpr unsigned repeated = 3;   // of a KeyPress, behind the numbers of its message
    static constexpr unsigned typed_at = 4;   // likewise: in milliseconds
    double at[most];

    template <class... Number>
        requires((std::is_arithmetic_v<Number> || std::is_enum_v<Number>) && ...) && (sizeof...(Number) <= act)
    event_numbers(Number... numbers) : at{static_cast<double>(numbers)...} {}
};

struct raised_event {
    gui_event::number number;
    object_number object;
    event_numbers numbers = {};
    object_number related = 0;   // the other object, where the message names one
    const slot* extra = nullptr; // its text, or whatever else is no number
};

// Saved workspaces hold this layout.
struct evt_queue_item : record_head {
    held object, related; // see evt_hold_object
    held extra;
    held message; // empty until somebody asks for it
    event_numbers numbers;
    gui_event::number event;
    bool made_by_nq : 1; // APL code gave the message
    bool is_input : 1;   // see queue_end
    bool came_early : 1; // its object took no part then, or later while it waited
    bool runnable;       // false: held back, since its object takes no part in the running ⎕DQ
    std::uint16_t id;    // for whoever watches events; 0 until then

    static constexpr word type_word = 0x50E5, held_words = 4;
};
inline evt_queue_item* evt_item(const slot& item) { return item.value.as<evt_queue_item>(); }
place_id evt_act_behind(const evt_queue_item* item);
bool evt_is_key(const evt_queue_item* item); // that a window has raised: it goes to whoever has the focus at its turn
bool evt_may_run(const evt_queue_item* item);

// An object's number is used again, and changes when a workspace is loaded. What waits for long holds this in its
// place, which keeps no object alive.
held evt_hold_object(object_number object); // one reference for the caller
object_number evt_held_object(held object); // 0: it has gone

held pock_new_event_item(const raised_event& event); // one reference for the caller
object_number evt_item_object(const slot& item);     // 0: the event is void

struct apl_thread;

enum class queue_end {
    back,
    input,              // the back, for what the user has done: effects of what he did earlier come before it
    before_later_input, // for these effects: in front of what he has done since
    front
};
void pock_queue_event_item(object_number object, const slot& item, queue_end at = queue_end::back); // wakes its thread
inline bool evt_early_select_may_wait = false; // in some queue. Who finds none there clears it

// These serve the running thread. Items come with one reference; empty: there is none.
enum class events_of : bool { all, session };
held evt_next_queued_event(events_of which = events_of::all);
held evt_idle_event();                                     // the Root's, if it is bound
void evt_hold_back_events(bool (*may_run)(object_number)); // all that wait now, unless their object may run
bool evt_is_pending(const raised_event& event); // a window raised it with these two first numbers, and it is not done
bool evt_renew_queued_event(const raised_event& event); // one that waits gets these numbers; false: none does
void evt_address_waiting_keys();                        // to whoever would get them now, wherever the focus goes
void evt_type_on_in_box();                              // a box or menu has opened: it gets what was typed for it
void evt_refuse_early_presses();                        // clicks behind a dialog that stays open: they are dropped
void evt_each_queued_event(const std::function<void(apl_thread& owner, const slot& item)>& visit); // of all threads
void evt_discard_queued(std::uint16_t id);
void evt_discard_first_event(const std::function<bool(const slot& item)>& wanted); // held back or not

word evt_session_queue_length();

void evt_purge_queue();                                     // an object has been destroyed
void evt_hand_over_queue(word from_thread, word to_thread); // with the objects of a thread that ends
void evt_wake_waiters();                                    // something has changed that may end a ⎕DQ

// However many there are, they make one DDE event, when somebody next looks for events. It moves nothing.
void evt_note_shared_variable_change();

} // namespace zalvor
