// A program that uses objects of others, and runs no interpreter itself, may call them on all its threads. Within the
// links these take turns; who waits, or runs code of the program's own, lets others have theirs. One of those who wait
// listens for all.
#pragma once

#include <functional>
#include <thread>

namespace zalvor {

class program_turn {
  public:
    program_turn();
    ~program_turn();
    program_turn(const program_turn&) = delete;
};

class outside_turn { // the program's own code runs, or that of a component; where there are no turns nothing changes
  public:
    outside_turn();
    ~outside_turn();
    outside_turn(const outside_turn&) = delete;

  private:
    const unsigned depth_;
};

void program_await(const std::function<bool()>& done, const std::function<double()>& seconds_left); // negative: no end

// Another thread that waits does it meanwhile, or as soon as the program's code there has returned. False: that one
// doesn't wait.
bool program_gives_work(std::thread::id to, std::function<void()> work);

} // namespace zalvor
