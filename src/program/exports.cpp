// The library's entry points; everything behind them is internal.
#include "core/exec.h"
#include "runtime/cmdline.h"
#include "runtime/rtstart.h"
#include "zalvor.h"

int Zalvor_Initialize(int argc, char** argv, unsigned options) { return zalvor::rt_init_once(argc, argv, options); }

void Zalvor_RunLX(void) {
    zalvor::exec.latent_wanted = zalvor::rt_switches.run_latent;
    zalvor::exec_enter_main_loop();
}
