// Waiting for a lock that another process holds. The system cannot wake us when it is free and let Ctrl+C through as
// well, so we ask again: at once at first, then less and less often.
#pragma once

namespace zalvor {

class lock_wait {
  public:
    void pause(); // meets the interrupt

  private:
    static constexpr double shortest = 20e-6, longest = 20e-3;
    double next = shortest;
};

} // namespace zalvor
