// While APL computes for a caller, nobody looks at his stream. When he dies meanwhile, or his user interrupts the wait,
// the call is interrupted, for it might go on for ever and nobody waits for it. Nothing else of the session is.
//
// A second stream, which the caller sends along with his first request, brings the numbers of the requests to stop.
#pragma once

#include "platform/files.h"

#include <cstdint>

namespace zalvor {

using caller_id = std::uint64_t;
caller_id link_watch_caller(int stream); // never 0
void link_hear_stops(caller_id caller, open_file line);
void link_caller_has_gone(caller_id caller);
void link_forget_caller(caller_id caller); // none of his calls runs any more

void link_look_for_stops(); // now, for what comes next isn't to run if its caller has gone

void link_starts_for(caller_id caller); // what runs outside of calls does so for him; 0: for nobody

struct served_request {
    caller_id caller = 0; // 0: one that isn't watched
    std::uint32_t number = 0;
    auto operator<=>(const served_request&) const = default;
};

class served_for { // a call, as long as it runs
  public:
    // With `holds_interrupts` an interrupt by the user is held back: see held_interrupts.h.
    served_for(served_request request, bool holds_interrupts);
    ~served_for();
    served_for(const served_for&) = delete;

  private:
    const served_request before_;
    const unsigned interrupts_before_;
    bool was_interrupted_; // by the user
    bool interrupts_were_held_;
};

// A request of ours to somebody else. The call for whose sake it is made may be stopped while others run within it:
// then the request is stopped first, wherever it has led to.
class asked_request {
  public:
    asked_request(int stop_line, std::uint32_t number);
    ~asked_request();
    asked_request(const asked_request&) = delete;
    void stop();

  private:
    friend struct abandoned_calls;
    friend served_for;
    const served_request by_;
    const int stop_line_; // negative: there is none
    const std::uint32_t number_;
    bool is_stopped_ = false;
    void send_stop();
};

} // namespace zalvor
