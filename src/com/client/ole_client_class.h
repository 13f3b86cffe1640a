// The class OLEClient: an object of another program, in a namespace whose names are its members.
#pragma once

#include "com/client/event_sinks.h"
#include "com/types/tlib_model.h"
#include "com/values/component.h"
#include "gui/objects/class_routines.h"

namespace zalvor {

struct ole_client {
    com_object object;                         // null: it came from a file, or its program has dropped it
    tlib_library_ref types;                    // what it says of itself; null: nothing
    const tlib_interface* interface = nullptr; // of the library
    ole_sinks sinks;

    void take(com_object given);
    bool read_types(); // as they are now; true: they are others
};

extern const class_routines ole_client_routines;

ole_client* ole_client_of(object_number object); // null: it is none
ole_client* ole_client_of(held space);

} // namespace zalvor
