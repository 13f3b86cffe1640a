// Work that nobody waits long for: when its time is over it is interrupted, as by Ctrl+C, and fails.
#pragma once

#include <memory>

namespace zalvor {

class time_limit {
    struct clock;
    std::shared_ptr<clock> clock_;

  public:
    explicit time_limit(double seconds);
    ~time_limit(); // an interrupt that came too late is forgotten
    time_limit(const time_limit&) = delete;
    time_limit& operator=(const time_limit&) = delete;
};

} // namespace zalvor
