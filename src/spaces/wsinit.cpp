#include "spaces/wsinit.h"

#include "codes/event.h"
#include "memory/heap/compact.h"
#include "memory/values/constants.h"
#include "spaces/space.h"
#include "spaces/stack.h"
#include "spaces/sysvars/quadvar.h"
#include "spaces/thread.h"

#include <utility>

namespace zalvor {

namespace {

void push_bottom_frame() {
    const auto frame = static_cast<si_frame*>(ws_alloc(words_in<si_frame>));
    frame->count = 1;
    frame->type = word(pocket_class::record);
    si_push(frame);
}

} // namespace

void ws_init_workspace() {
    ws_init_heap_constants();
    ns_create_root();
    push_bottom_frame();
    thr_init_table();
    for (unsigned code = sysvar::dmx + 1; code-- > 0;)
        if (code != sysvar::se) {
            reg.right.release();
            sysfn_sysvar_assign(code);
        }
    ws_compact();
}

void ws_clear_workspace() {
    const bool armed = std::exchange(ws_interrupts_armed, false);
    ws_init_workspace();
    reg.right.release();
    sysfn_sysvar_assign(sysvar::se);
    ws_compact();
    ws_interrupts_armed = armed;
    exec_broadcast_ws_event(ws_event::cleared);
    ws_compactions = ws_freed_passes = 0;
}

} // namespace zalvor
