#include "program/rtstart.h"

#include "core/doors/callin.h"
#include "data/source/source_load.h"
#include "files/workspace/wsload.h"
#include "ide/frame/session_start.h"
#include "platform/process.h"
#include "platform/terminal.h"
#include "program/maininit.h"
#include "remote/service.h"
#include "runtime/exits.h"
#include "runtime/file_names.h"
#include "runtime/settings/cmdline.h"
#include "runtime/settings/settings.h"
#include "session/commands/command.h"
#include "session/io.h"
#include "zalvor.h"

#include <cstdio>

namespace zalvor {

namespace {

bool initialised = false;

bool open_window() {
    constexpr unsigned terminal_only = ZALVOR_NO_GUI | ZALVOR_NO_POPUPS;
    rt_host_options &= ~terminal_only;
    if (ide_open_session()) return true;
    rt_host_options |= terminal_only;
    std::fputs("There is no display for the session's window: it stays on this terminal.\n", stderr);
    return false;
}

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
    rt_service_start();
    const bool in_window = rt_switches.window && !rt_switches.script && open_window();
    if (!in_window) wsfile_load_session_at_start();
    return initialised = true;
}

bool rt_load_workspace(const std::string& path, bool announce) {
    bool loaded = false;
    if (exec_native_call() || exec.running) return false;
    err_guard([&] { loaded = cmd_load_workspace(nf_apl_name(path), rt_switches.run_latent, announce); });
    return loaded;
}

void rt_load_first_workspace() {
    const std::string first = cfg_get_setting("LOAD").value_or(rt_switches.first_workspace);
    if (io_is_source_file(nf_apl_name(first)))
        io_first_expression = io_load_source_file(nf_apl_name(first), rt_switches.run_latent);
    else if (!first.empty())
        rt_load_workspace(first, true);
}

} // namespace zalvor
