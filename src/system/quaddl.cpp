// ⎕DL: the session waits.
#include "codes/err.h"
#include "core/exec.h"
#include "memory/heap/memory1.h"
#include "memory/values/acc.h"
#include "memory/values/pockutil.h"
#include "runtime/waitwork.h"
#include "session/io.h"
#include "system/sysfns.h"

namespace zalvor {

action sysfn_quad_dl() {
    constexpr double longest = 2147483;
    pock_acc_open_array(acc_right, reg.right, value_type::float64);
    if (acc_right.count != 1) err_signal(err::length);
    const double seconds = acc_right.float64;
    if (!(seconds >= 0)) err_signal(err::domain);
    if (seconds > longest) err_signal(err::limit);
    io_flush();
    const double waited = seconds == 0 ? 0 : rt_delay_seconds(seconds, ws_interrupt_pending);
    ws_meet_interrupt();
    if (exec.modes.result_expected) reg.result.set(pock_from_float(waited));
    return action::act_none;
}

} // namespace zalvor
