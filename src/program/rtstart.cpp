#include "program/rtstart.h"

#include "platform/process.h"
#include "platform/terminal.h"
#include "program/maininit.h"
#include "runtime/exits.h"
#include "runtime/settings/cmdline.h"
#include "runtime/settings/settings.h"

namespace zalvor {

namespace {

bool initialised = false;

} // namespace

bool rt_init_once(int argc, char** argv, unsigned options) {
    if (initialised) return true;
    rt_host_options = options;
    rt_keep_arguments(argc, argv);
    os_allow_stack(interpreter_stack);
    if (const int seconds = cfg_get_int("ZALVOR_START_SLEEP", 0, cfg_usual_sources | cfg::despite_script); seconds > 0)
        os_wait_readable({}, seconds); // time to attach a debugger
    rt_on_exit(os_terminal_restore);
    os_terminal_prepare();
    exec_main_init();
    return initialised = true;
}

} // namespace zalvor
