#include "program/maininit.h"

#include "codes/err.h"
#include "codes/event.h"
#include "core/errors/status_output.h"
#include "core/threads/sync.h"
#include "files/bound/bound_start.h"
#include "memory/heap/memory1.h"
#include "memory/heap/region.h"
#include "memory/values/pockutil.h"
#include "platform/files.h"
#include "platform/paths.h"
#include "platform/process.h"
#include "platform/terminal.h"
#include "program/crash/dump_marker.h"
#include "program/rtstart.h"
#include "runtime/clocks.h"
#include "runtime/exits.h"
#include "runtime/settings/cfgstore.h"
#include "runtime/settings/choices.h"
#include "runtime/settings/cmdline.h"
#include "runtime/settings/config_files.h"
#include "runtime/settings/refused_settings.h"
#include "runtime/settings/remote_start.h"
#include "runtime/settings/session_options.h"
#include "runtime/settings/settings.h"
#include "runtime/settings/yywindow.h"
#include "runtime/start_notes.h"
#include "runtime/syserror.h"
#include "runtime/text/utf.h"
#include "runtime/waitwork.h"
#include "session/interrupt.h"
#include "session/io.h"
#include "spaces/sysvars/quadvar.h"
#include "spaces/wsinit.h"

#include <algorithm>
#include <charconv>
#include <cstdio>
#include <string>

namespace zalvor {

namespace {

constexpr std::uint64_t smallest_workspace = 4 << 20;
constexpr int narrowest_line = 42;

// A program that was made from a workspace has a setting of its own.
std::string embedded_maxws_lookup() {
    if (!bind_own_program().has_workspace) return {};
    const std::string program = os_program_path();
    const std::string name = "Embedded\\" + std::string(os_leaf_of(program)) + "\\MAXWS";
    return cfg_get_text(name, cfg::user_store | cfg::machine_store);
}

// Without MAXWS the workspace may take whatever memory there is, so the built-in default doesn't count here.
void read_workspace_limits() {
    const auto given = cfg_get_setting("MAXWS", cfg::command_line | cfg::config_files | cfg::environment);
    const std::string own = given && !given->empty() ? "" : embedded_maxws_lookup();
    if (!own.empty()) rt_arguments.settings.push_back("MAXWS=" + own);
    const bool said =
        (given && !given->empty()) || !own.empty() || !cfg_read_store(settings_store::user, "MAXWS").empty();
    ws_size = said ? rt_startup_size(smallest_workspace, 0, "MAXWS") : 0;
    ws_preferred_base = rt_startup_size(0, 0, "APL_WS_BASEADDR");
}

void read_thread_limits() {
    const int most = static_cast<int>(16 * os_processors());
    exec_environment.most_threads = static_cast<unsigned>(std::clamp(cfg_get_int("APL_MAX_THREADS", 1), 1, most));
    exec_environment.least_parallel = std::max(1, cfg_get_int("APL_MIN_PARALLEL", 32768));
}

// False when the setting isn't wholly a number in the range; the value then stays as it is.
bool read_choice(const char* setting, std::int32_t low, std::int32_t high, std::int32_t& value) {
    const auto text = cfg_get_setting(setting);
    if (!text) return true;
    std::int32_t given;
    const auto [stopped, error] = std::from_chars(text->data(), text->data() + text->size(), given);
    if (error != std::errc() || stopped != text->data() + text->size() || given < low || given > high) return false;
    value = given;
    return true;
}

std::vector<std::string> check_environment() {
    constexpr std::int32_t any = 0x7FFFFFFF;
    environment_choices& e = exec_environment;
    std::vector<std::string> faults;
    const bool checksums = read_choice("APL_FCREATE_PROPS_C", 0, 1, e.file_checksums);
    const bool journal = read_choice("APL_FCREATE_PROPS_J", 0, 3, e.file_journal);
    if (!checksums) faults.push_back("the environment variable APL_FCREATE_PROPS_C contains an illegal value");
    if (!journal) faults.push_back("the environment variable APL_FCREATE_PROPS_J contains an illegal value");
    if (checksums && journal && e.file_journal > 1 && !e.file_checksums)
        faults.push_back("the value in the environment variable APL_FCREATE_PROPS_J requires that APL_FCREATE_PROPS_C "
                         "be set to 1");
    const bool yield = read_choice("APL_FLOCK_YIELD", 0, 2, e.lock_yield);
    const bool pause = read_choice("APL_FLOCK_PAUSE", 0, any, e.lock_pause);
    if (!yield || !pause)
        faults.push_back("the values in the environment variable APL_FLOCK_YIELD and/or APL_FLOCK_PAUSE contain an "
                         "illegal value");
    rt_complex_as_v12 = cfg_get_int("APL_COMPLEX_AS_V12", 0);
    // 1050⌶ changes these under the same numbers. Nothing depends on the last two.
    read_choice("ZALVOR_5977", 0, 2, e.iota_of_empty);
    read_choice("ZALVOR_12021", 0, 1, e.switch_12021);
    read_choice("ZALVOR_18330", 0, 1, e.switch_18330);
    return faults;
}

// Text that still waits goes out, whatever ends the process.
void flush_output() {
    try {
        io_flush();
    } catch (const apl_error&) {
    }
}

void set_up_session() {
    io.quit_on_input_error = rt_switches.quiet != 0;
    if (rt_switches.script && !io_open_script(*rt_switches.script))
        rt_startup_failure(
            {"the script file could not be opened: " + *rt_switches.script + ": " + os_error_text(os_error())});
    rt_on_exit(flush_output);
}

// A script, a program made from a workspace, or `zalvor tool.zws`. A window has a width of its own, and so has an
// editor.
bool runs_program() {
    const bool shows_elsewhere = rt_switches.window || vimo_is_spawned();
    const bool begins_with_file = !rt_switches.first_workspace.empty() || cfg_get_setting("LOAD");
    return io.script || bind_own_program().has_workspace || (begins_with_file && !shows_elsewhere);
}

// Unfolded when a program writes into a file or another one, and a script's output as wide as the terminal, unless the
// caller has said.
void choose_print_width() {
    io.endless_lines = runs_program() && !os_is_terminal(standard_output);
    if (!io.script && !io.endless_lines) return;
    if (cfg_get_setting("DEFAULT_PW", cfg::command_line | cfg::config_files | cfg::environment)) return;
    const int columns = io.endless_lines ? 0 : os_terminal_size().columns;
    reg.right.set(pock_from_int(columns == 0 ? io_widest_line : std::clamp(columns, narrowest_line, io_widest_line)));
    sysfn_sysvar_assign(sysvar::pw);
    reg.right.release();
}

} // namespace

void exec_main_init() {
    rt_read_switches();
    cfg_init();
    rt_setup_std_streams();
    if (const std::string report = cfg_take_config_report(); !report.empty()) {
        std::fputc('\n', stderr);
        rt_tell_without_session(report);
    }
    try {
        read_workspace_limits();
        read_thread_limits();
        fatal_may_write_core = cfg_get_int("MAXDIZODUVS", 1) != 0;
        cfg_load_trace_options();
        if (const auto faults = check_environment(); !faults.empty()) rt_refuse_settings(faults);
        rt_elapsed_ms(); // this clock and the next count from their first call
        rt_thread_cpu_ms();
        rt_sem_create();
        sync_register_own_thread();
        rt_catch_signals();
        set_up_session();
        ws_clear_workspace();
        fatal_build_dump_marker();
        cfg_report_failure = [](std::string_view message) { ide_status_printf(u"%ls", utf16_from_utf8(message)); };
        if (!yy_window_init()) ide_status_printf(u"Invalid YY_WINDOW entry");
        choose_print_width();
        io_follow_terminal_width();
        exec_broadcast_ws_event(ws_event::initialised);
    } catch (const apl_error&) {
        rt_startup_failure({});
    }
}

} // namespace zalvor
