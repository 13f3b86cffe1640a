// Work that waits again and again, for another program above all, and keeps something outside the workspace meanwhile.
// Windows, threads and other programs have their turns.
#pragma once

#include "core/threads/scheduler.h"

#include <functional>
#include <optional>

namespace zalvor {

// `go_on` does what it can without waiting, and says what to wait for next, or that it has ended. Then `finish` gives
// the answer. An interrupt drops both.
struct thr_steps {
    std::function<std::optional<wait_for>()> go_on;
    std::function<action()> finish;
};
action thr_go_in_steps(thr_steps steps);
void thr_forget_steps(); // the workspace has gone, with all threads

} // namespace zalvor
