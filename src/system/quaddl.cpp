// ⎕DL: the thread waits, and the others run.
#include "codes/err.h"
#include "core/exec.h"
#include "core/threads/scheduler.h"
#include "memory/values/acc.h"
#include "memory/values/pockutil.h"
#include "system/sysfns.h"

namespace zalvor {

namespace {

action give_seconds(double waited) {
    return exec.modes.result_expected ? give(pock_from_float(waited)) : action::act_none;
}

} // namespace

action sysfn_quad_dl() {
    constexpr double longest = 2147483; // the whole seconds in 2³¹ milliseconds
    pock_acc_open_array(acc_right, reg.right, value_type::float64);
    if (acc_right.count != 1) err_signal(err::length);
    const double seconds = acc_right.float64;
    if (!(seconds >= 0)) err_signal(err::domain);
    if (seconds > longest) err_signal(err::limit);
    if (seconds == 0) return give_seconds(0);
    return thr_wait(thread_state::delay, [] { return give_seconds(thr_seconds_waited()); }, {.seconds = seconds});
}

} // namespace zalvor
