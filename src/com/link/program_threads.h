// A program that uses objects of others, and runs no interpreter itself, may call them on all its threads. But our code
// for that, com/link/, runs on one thread at a time: these take turns. A thread that waits for an answer, or runs the
// program's own code meanwhile, lets others have their turn. One of the threads that wait listens for all.
#pragma once

#include <functional>
#include <thread>

namespace zalvor {

class program_turn { // as long as it lives, this thread has the turn
  public:
    program_turn();
    ~program_turn();
    program_turn(const program_turn&) = delete;
};

// As long as it lives, others may have the turn: the program's own code runs, or that of a component. On a thread that
// hasn't the turn, such as the interpreter's, it does nothing.
class outside_turn {
  public:
    outside_turn();
    ~outside_turn();
    outside_turn(const outside_turn&) = delete;

  private:
    const unsigned depth_;
};

// Returns when `done` holds or no seconds are left; negative: it waits without end.
void program_await(const std::function<bool()>& done, const std::function<double()>& seconds_left);

// Lets another thread do `work`, one that is in program_await: at once, or when the program's code that it runs there
// has returned. False: that thread isn't in program_await, or is the calling one. Then the caller has to do the work.
bool program_gives_work(std::thread::id to, std::function<void()> work);

} // namespace zalvor
