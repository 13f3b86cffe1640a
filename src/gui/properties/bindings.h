// What an object does about its events: lists of bindings, and the Event property that makes and shows them.
// A list is never changed, only replaced, so that it can be shared; no list is an empty one.
#pragma once

#include "gui/classes/codes/object_codes.h"
#include "memory/regs.h"

#include <functional>
#include <optional>

namespace zalvor {

enum class event_action : std::uint8_t {
    by_default = 0,
    end_dq = 1,
    call = 100,
    execute = 101,
    system_operation = 102,
    ignore = 103, // given as ¯1
    spawn = 104,
};

// The pockets are borrowed from the list: share them before anything may allocate.
struct gui_binding {
    std::int32_t event = gui_event::all;
    event_action action = event_action::by_default;
    bool by_name = false;      // messages name the event
    bool by_reference = false; // it was named with "on": messages begin with a reference

    // To call or spawn: the function's absolute name, or (name space place) in a space that no name leads to. The place
    // is the class whose code was running there, or else the space again. To execute: (expression space). A system
    // operation: its bracketed name.
    held callback{};
    held argument{}; // the callback's left one, or none
};

// The binding of that event, or else that of All; without either its action is by_default.
gui_binding pock_find_binding(held list, std::int32_t event);
word gui_binding_count(held list);
gui_binding gui_binding_at(held list, word index); // in the order of their events

bool gui_is_binding_list(held array); // one from outside has the form that these routines give it

// The value of Event: one item (events action [argument]), or a vector of such.
void gui_set_event_prop(slot& list, slot& value, std::int32_t object); // 0: it is yet to be made
// The value assigned to a member such as onSelect: an action, or (action argument).
void gui_set_event_binding(slot& list, std::int32_t event, slot& value);

// Objects of .NET have events that nobody knows before they are there. Their Event property is kept as a nested vector
// with an event's name and its callback in turns; an empty one lets the event be.

// Calls `change` with the callback of each binding that calls or spawns a function, in the form that gui_binding tells.
// What it leaves in the slot takes the callback's place.
void gui_change_callback_names(slot& list, const std::function<void(slot& name)>& change);

// A row ([event] action [argument]) for each binding; for one event its row without the event.
held gui_event_property(const slot& list);
held gui_event_row(const slot& list, std::int32_t event);

} // namespace zalvor
