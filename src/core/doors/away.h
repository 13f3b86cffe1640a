// While the interpreter's thread runs code of .NET, a library or a component, it serves nobody. Such code may wait for
// threads that ask for something here: see core/threads/interrupt_watch.h.
#pragma once

#include <atomic>

namespace zalvor {

inline std::atomic<bool> exec_is_away = false; // only that thread sets it

template <bool away> class exec_goes { // until the end of the scope
    const bool before_ = exec_is_away.load(std::memory_order_relaxed);

  public:
    exec_goes() { exec_is_away.store(away, std::memory_order_relaxed); }
    ~exec_goes() { exec_is_away.store(before_, std::memory_order_relaxed); }
    exec_goes(const exec_goes&) = delete;
};
using exec_away = exec_goes<true>;  // it calls such code
using exec_back = exec_goes<false>; // called from there, it is in APL again

} // namespace zalvor
