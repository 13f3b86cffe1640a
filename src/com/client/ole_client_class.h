// The class OLEClient: an object of another program, in a namespace whose names are its members.
#pragma once

#include "com/client/event_sinks.h"
#include "com/component.h"
#include "com/types/tlib_model.h"
#include "gui/objects/class_routines.h"

namespace zalvor {

struct ole_client {
    const std::int64_t serial = new_serial();        // no other has it, in no session
    com_object object;                               // null: it came from a file, or its program has dropped it
    tlib_library_ref types;                          // what it says of itself; null: nothing
    std::shared_ptr<const tlib_interface> interface; // of the library, with what APL code has declared
    tlib_library_ref browsed;                        // takes the place of what it says
    std::u16string browsed_interface;                // there, by its id
    std::u16string faults;                           // of what it says of itself
    ole_sinks sinks;

    static std::int64_t new_serial();
    bool has_object(object_number self); // one that came from a file finds it when it is first used
    void take(object_number self, com_object given, const tlib_type* promised = nullptr);
    // As they are now; true: they are others. LastError tells new faults. An object that says nothing of itself is what
    // the caller has been promised.
    bool read_types(object_number self, const tlib_type* promised = nullptr);
};

extern const class_routines ole_client_routines;

ole_client* ole_client_of(object_number object); // an OCXControl has one too; null: it is none
ole_client* ole_client_of(held space);
ole_client* ole_ready_client(const slot& space); // for whoever uses it now: see has_object

void ole_clear_members(object_number client); // its names are looked for again

} // namespace zalvor
