// The interpreter's functions for native libraries (include/zalvor_native.h), and the slots in which those keep arrays.
//
// A library's slots stand in the chain of temporaries like our own, so that the heap knows them.
#pragma once

#include "memory/regs.h"
#include "zalvor_native.h"

#include <forward_list>

namespace zalvor {

extern const zalvor_functions interp_functions_table;
extern int (*iface_engine_starter)(
    void* start_block); // starts the interpreter in a program that has loaded it as a library. Null: it runs already

[[noreturn]] void iface_raise(int error); // a number that a library has chosen

// Checks a value that a library has made. VALUE ERROR: it or an item is missing. DOMAIN ERROR: a number is infinite or
// undefined.
void iface_check_made(slot& value);

class foreign_slots { // that we lend to a library; only ever a local variable
  public:
    foreign_slots() = default;
    ~foreign_slots();
    foreign_slots(const foreign_slots&) = delete;

    slot& push(held owned);
    void take_back(); // the library has returned, and its accessors are gone

  private:
    std::forward_list<zalvor_slot> slots_;
};

// Around native code: whatever slots and abort hook it leaves behind are forgotten at the end.
class native_stretch {
  public:
    native_stretch();
    ~native_stretch();
    native_stretch(const native_stretch&) = delete;

    static void abort(); // while the innermost one's frames are still there: runs its hook, releases its slots
    static zalvor_hook abort_hook;

  private:
    temp_entry* const older_slots_;
    const zalvor_hook outer_hook_;
    native_stretch* const outer_;
};

} // namespace zalvor
