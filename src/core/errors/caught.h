// For errors that the bytecode executor's own traps take. Its calls have no frames, so it finds out by itself where an
// error happened and where the program goes on; all else is as for any other error.
#pragma once

#include "codes/err.h"
#include "memory/regs.h"

namespace zalvor {

bool err_may_be_caught_at_once(const apl_error& error); // if so, ⎕EN has its number now
void err_release_registers();                           // what the failed statement held there

struct err_place {
    temp_entry function; // whose name and lines tell of it; empty: it has none
    temp_entry code, names;
    word offset;
    unsigned kind; // of frame that the call would have
};
void err_record_location(err_place&& at);

} // namespace zalvor
