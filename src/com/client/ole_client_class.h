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
    tlib_library_ref types;                          // `browsed`, or what the object says of itself; null: nothing
    std::shared_ptr<const tlib_interface> interface; // its members: those in `types`, and what APL code declares
    tlib_library_ref browsed;                        // null, or a library that goes before what the object says
    std::u16string browsed_interface;                // the object's interface in `browsed`: a name or id
    std::u16string faults;                           // in what the object says of itself
    ole_sinks sinks;

    static std::int64_t new_serial();
    bool has_object(object_number self); // one that came from a file finds it when it is first used
    void take(object_number self, com_object given, const tlib_type* promised = nullptr);
    // Brings `types` and `interface` up to date. True: `types` is another library now. LastError tells new faults.
    // `promised` is the type that a member has declared for the object which it gives: it counts if the object says
    // nothing of itself.
    bool read_types(object_number self, const tlib_type* promised = nullptr);
};

extern const class_routines ole_client_routines;

ole_client* ole_client_of(object_number object); // an OCXControl has one too; null: it is none
ole_client* ole_client_of(held space);
ole_client* ole_ready_client(const slot& space); // for whoever uses it now: see has_object

void ole_clear_members(object_number client); // its names are looked for again

} // namespace zalvor
