#include "files/file_wait.h"

#include "memory/heap/memory1.h"
#include "runtime/waitwork.h"
#include "session/io.h"

namespace zalvor {

void lock_wait::pause() {
    if (waited == 0) io_flush();
    waited += rt_delay_seconds(next, ws_interrupt_pending);
    ws_meet_interrupt();
    next = std::min(2 * next, longest);
}

} // namespace zalvor
