// Work that nobody waits long for: when its time is over it is interrupted, as by Ctrl+C, and fails. One at a time.
#pragma once

namespace zalvor {

class time_limit {
    const unsigned users_interrupts_; // so far: a later one is for the line that runs

  public:
    explicit time_limit(double seconds);
    ~time_limit(); // an interrupt that came too late is forgotten
    time_limit(const time_limit&) = delete;
    time_limit& operator=(const time_limit&) = delete;
};

} // namespace zalvor
