// What the session's tools want to hear of. Whoever changes one of these things raises a bit, which is all it costs;
// the tools are told when windows next get their turn, so nothing is redrawn inside a thread switch or an event.
#pragma once

#include <functional>

namespace zalvor {

namespace notice {
enum : unsigned {
    threads = 1,    // one has begun, ended, waits or goes on
    focus = 2,      // the session shows another thread
    tokens = 4,     // the pool of ⎕TPUT
    events = 8,     // a queue of GUI events
    name_fixed = 16 // a function, operator, class or script has a new definition, or other marks on its lines
};
}

struct notice_word {
    unsigned wanted = 0, raised = 0;
};
inline notice_word ide_notices;

inline void ide_notice(unsigned what) { ide_notices.raised |= what & ide_notices.wanted; }

// Listens while it lives. `hear` gets the bits that were raised since the last time, of those that it wants; it may
// change any window and read the workspace, and no APL code runs in it.
class notice_listener {
  public:
    notice_listener(unsigned wanted, std::function<void(unsigned raised)> hear);
    ~notice_listener();
    notice_listener(const notice_listener&) = delete;
    void want(unsigned notices); // from now on

  private:
    friend void ide_tell_notices();
    unsigned wanted_;
    std::function<void(unsigned raised)> hear_;
};

void ide_tell_notices(); // for whoever waits for work

} // namespace zalvor
