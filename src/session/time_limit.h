// Work that nobody waits long for: when its time is over it is interrupted, as by Ctrl+C, and fails. One at a time.
#pragma once

namespace zalvor {

class time_limit {
    // How often the user had interrupted before. If he does so meanwhile, that is for the line that runs, and is kept.
    const unsigned users_interrupts_;

  public:
    explicit time_limit(double seconds);
    ~time_limit(); // an interrupt that came too late is forgotten
    time_limit(const time_limit&) = delete;
    time_limit& operator=(const time_limit&) = delete;
};

} // namespace zalvor
