// From an event's binding to the APL code that is to run for it.
#pragma once

#include "memory/regs.h"

#include <string>

namespace zalvor {

struct callback_shape {
    bool takes_right = true, takes_left = true, gives_result = false;
    bool is_direct = true; // or derived: it has no header, and its result decides nothing
};

// `item` is an event from the queue, see evt_item. What its object's binding says to run goes into the other slots, and
// the space becomes current in which that runs. VALUE ERROR when there is no such code; then evt_prepare_callback
// also writes a line of status output.
callback_shape evt_prepare_callback(const slot& item, slot& left, slot& right, slot& function);
void evt_prepare_expression(const slot& item, slot& text);

// The user has been told that this event has no function to call, and nothing has changed since. What comes again and
// again, such as a Timer's event, isn't to fill the session with that.
bool evt_is_known_to_lack_callback(const slot& item);

// The function that a binding names, see bindings.h; its space becomes current. False: there is none.
bool evt_find_callback(held callback, slot& function, std::u16string* name = nullptr);

bool evt_result_allows(const slot& result); // the default processing: all but a simple array that begins with 0 do

} // namespace zalvor
