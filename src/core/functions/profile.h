// The collector behind ⎕PROFILE. The executor reports calls, returns and lines; they are counted and timed in a tree
// with a record for each path of calls. At any moment a thread has one open interval: that of its current line. Nothing
// of this lies in the workspace.
#pragma once

#include "codes/event.h"
#include "runtime/clocks.h"

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace zalvor {

enum class profile_mode { none, cpu, elapsed, coverage };

struct profile_slot {
    std::uint64_t calls = 0;
    std::uint64_t counted_calls = 0; // not those of a direct function from within itself
    std::uint64_t timings = 0;       // intervals that have been closed
    std::int64_t open = 0;           // intervals that have not been closed yet
    // An opening subtracts the time, a closing adds it. A reader adds the present time for each that is open.
    double seconds = 0;
};

using profile_index = std::uint32_t;
constexpr int profile_no_line = -1;
constexpr profile_index profile_top_level = 0; // the record that stands for no function

struct profile_record {
    profile_slot own; // outside its lines
    std::vector<profile_slot> lines;
    std::vector<profile_index> children; // the oldest first
    profile_index parent = profile_top_level;
    int calling_line = profile_no_line;
    profile_index name = 0;
    unsigned first_line = 0; // of the function, among those of its code: see own_lines
};

struct profile_data {
    profile_mode mode;
    timer_kind timer;
    std::vector<profile_record> records{1}; // callers before the functions that they call
    std::vector<std::u16string> names;
};

extern bool profile_active;
const profile_data* sysfn_profile_collected(); // null: no timer has been chosen

void sysfn_profile_start(profile_mode mode, timer_kind timer);
void sysfn_profile_stop(double now);
void sysfn_profile_clear();
void sysfn_profile_ws_event(ws_event event);

// Only while it is active.
void sysfn_profile_enter_function(); // whose frame is on top
void sysfn_profile_leave_function();
void sysfn_profile_count_line(unsigned line); // the line of the function's code that begins now

class profile_external_call { // of the function register, which has no frame; until the end of the scope
  public:
    profile_external_call();
    ~profile_external_call();

  private:
    profile_index record_;
};

} // namespace zalvor
