// The monitor of the interpreter itself: how often each primitive was applied to which kinds of arguments, and for how
// long. It is on while a file is named, and writes its report there as comma-separated values when it is switched.
#pragma once

#include "codes/event.h"
#include "codes/idiom_rows.h"

#include <cstdint>
#include <string>

namespace zalvor {

extern bool aplmon_active;

std::string sysfn_aplmon_set_file(const std::string& path); // empty: off. Answers the file that has been written
void sysfn_aplmon_ws_event(ws_event event);

// Around the application of the function register to the argument registers. Of nested ones only the innermost counts.
using aplmon_level = std::uint64_t;
aplmon_level sysfn_aplmon_begin();
aplmon_level sysfn_aplmon_begin_idiom(idiom which); // whatever the function register holds
void sysfn_aplmon_end(aplmon_level level);

// Work of the executor that is no application. Strands and indexing are told apart by what is in the registers.
enum class aplmon_category { selection_scan, call_set_up, control_structure, strand, indexing };
aplmon_level sysfn_aplmon_begin_category(aplmon_category category);

class aplmon_measure { // for as long as it lives
    aplmon_level level_;

  public:
    explicit aplmon_measure(aplmon_category of) : level_(aplmon_active ? sysfn_aplmon_begin_category(of) : 0) {}
    ~aplmon_measure() {
        if (level_ != 0) sysfn_aplmon_end(level_);
    }
};

class aplmon_pause { // nothing is measured while it lives. The monitor is on afterwards, so it must be before
  public:
    aplmon_pause() { aplmon_active = false; }
    ~aplmon_pause() { aplmon_active = true; }
    aplmon_pause(const aplmon_pause&) = delete;
};

} // namespace zalvor
