/*
 * Sleeps between two tries for a lock, twice as long each time, up to 20 milliseconds.
 */
#include "files/component/lock_wait.h"

#include "memory/heap/long_work.h"
#include "runtime/waitwork.h"
#include "session/io.h"

namespace zalvor {

void lock_wait::pause() {
    if (next == shortest) io_flush();
    rt_delay_seconds(next, ws_interrupt_pending);
    ws_work_on();
    next = std::min(2 * next, longest);
}

} // namespace zalvor
