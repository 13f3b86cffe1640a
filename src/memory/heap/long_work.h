// For loops that may take seconds without an allocation. The interpreter serves no window meanwhile; this keeps that of
// the session in sight.
#pragma once

#include "memory/heap/memory1.h"
#include "platform/windows/meanwhile.h"

namespace zalvor {

inline void ws_work_on() { // it meets interrupts, too
    ws_meet_interrupt();
    if (rt_attention.turn) [[unlikely]]
        os_show_meanwhile();
}

} // namespace zalvor
