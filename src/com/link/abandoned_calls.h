// While APL computes for a caller, nobody looks at his stream. When he dies meanwhile, the call is interrupted, for it
// might go on for ever and nobody waits for it.
#pragma once

#include <cstdint>

namespace zalvor {

using caller_id = std::uint64_t;
caller_id link_watch_caller(int stream);   // never 0
void link_forget_caller(caller_id caller); // none of his calls runs any more

void link_starts_for(caller_id caller); // what runs outside of calls does so for him; 0: for nobody

class served_for { // a call, as long as it runs
  public:
    explicit served_for(caller_id caller); // 0: one that isn't watched
    ~served_for();
    served_for(const served_for&) = delete;

  private:
    const caller_id before_;
};

} // namespace zalvor
