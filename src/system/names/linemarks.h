// Marks on the lines of functions: stop before the line, show its value, count and time it. And locks, which put an end
// to them.
#pragma once

#include "codes/action.h"
#include "memory/layouts.h"
#include "spaces/doors/mark_doors.h"

#include <string>
#include <vector>

namespace zalvor {

action sysfn_stop();                                         // ⎕STOP
action sysfn_trace();                                        // ⎕TRACE
action sysfn_monitor();                                      // ⎕MONITOR
action sysfn_lock();                                         // ⎕LOCK
action sysfn_refs();                                         // ⎕REFS: the names that a function speaks of
std::vector<std::u16string> sysfn_names_used(held function); // those of ⎕REFS; none of what has no lines, or is locked

void sysfn_reset_counts(symtab_entry* entry); // of the lines that ⎕MONITOR counts: they begin at zero again

struct cleared_marks {
    unsigned trace = 0, stop = 0, monitor = 0;
};
cleared_marks sysfn_clear_stop_trace_monitor(); // in the whole workspace

// How often marks have changed, and all been cleared: whoever shows them looks whether it has the latest.
struct marks_version {
    std::uint64_t changed = 0, cleared = 0;
    bool operator==(const marks_version&) const = default;
};
marks_version sysfn_marks_version();

} // namespace zalvor
