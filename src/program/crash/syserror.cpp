#include "runtime/syserror.h"

#include "core/threads/worker.h"
#include "ide/documents/files/kept_texts.h"
#include "ide/frame/broken_process.h"
#include "ide/remote/link_start.h"
#include "memory/heap/wsimage.h"
#include "native/na_state.h"
#include "platform/files.h"
#include "platform/process.h"
#include "platform/terminal.h"
#include "program/crash/crashlines.h"
#include "program/crash/dump_marker.h"
#include "runtime/attention.h"
#include "runtime/core_names.h"
#include "runtime/eventlog.h"
#include "runtime/exits.h"
#include "runtime/files/temporary_file.h"
#include "runtime/files/user_files.h"
#include "runtime/settings/cfgstore.h"
#include "runtime/settings/settings.h"

#include <atomic>
#include <chrono>
#include <cstdio>
#include <thread>
#include <utility>

namespace zalvor {

namespace {

constexpr unsigned exit_code = 3, machine_exception = 991, worker_exception = 996;
constexpr unsigned patience = 20; // seconds, for a part of the report that hangs on what is broken

const std::string usual_name = "dizoduv"; // it holds the workspace: )COPY dizoduv brings functions and data back
bool core_is_due = false;                 // and still to be written

// The report itself has met a fault, or hangs. Often what broke the process is its memory, so this takes none.
void give_up() {
    if (std::exchange(core_is_due, false)) {
        os_alarm(0, give_up);
        if (ws_write_dizoduv(usual_name) >= 0) std::fputs("The workspace is in \"dizoduv\".\n", stderr);
    }
    os_terminal_restore();
    os_end_process(exit_code);
}

broken_by cause_of(const fatal_fault& fault) {
    if (fault.number == unsigned(syserror::external_exception)) return broken_by::native_function;
    return fault.signal != 0 ? broken_by::exception : broken_by::own_check;
}

// The user of a window is asked when all has been written, since that may fail, too. True: the session goes on, and the
// native function that broke it ends with an error.
bool keep_what_is_wanted(const fatal_fault& fault, const std::string& core, const std::string& texts) {
    std::optional<temporary_file> report(std::in_place, "zalvor_report", "");
    if (*report) crash_write_summary(report->file(), fault, {core, texts});
    os_alarm(0, give_up); // he takes his time
    const int wanted = fatal_choose_options(report->path(), cause_of(fault));
    os_alarm(patience, give_up);
    report.reset();
    if (!(wanted & fatal_option::core_file) && !core.empty()) os_delete_file(core);
    if (wanted & fatal_option::process_dump) fatal_process_dump("zalvor.dmp");
    if (wanted & fatal_option::pass_exception) {
        rt_run_exit_handlers();
        os_end_by_signal(fault.signal);
    }
    const bool goes_on = wanted & fatal_option::trappable_error;
    if (goes_on && !texts.empty()) os_delete_file(texts); // they are still open
    return goes_on;
}

std::atomic<bool> worker_reports = false, stands_still = false;
constexpr std::chrono::milliseconds moment(10);

// Where it waits for a key or a thread, the interpreter changes nothing and gives no answer.
void stop_interpreter() {
    constexpr int moments = 200;
    worker_reports = true;
    rt_attention.request = true;
    for (int i = 0; i < moments && !stands_still; ++i) std::this_thread::sleep_for(moment);
}

// Comes back only when the session goes on.
void end_broken(fatal_fault fault, std::int64_t code) {
    static bool reporting = false;
    if (std::exchange(reporting, true)) give_up(); // the report itself met the fault
    os_terminal_restore();
    core_is_due = fatal_may_write_core;
    os_alarm(patience, give_up);
    if (thr_is_worker()) stop_interpreter();
    fault.message = "Syserror: " + std::to_string(fault.number) + " code: " + std::to_string(code);
    std::fprintf(stderr, "\n%s\n", fault.message.c_str());
    vimo_send_sys_error(fault.message);

    std::string outcome = "  Dizoduv was not created.", name = usual_name;
    int core = -1;
    if (cfg_get_int("MAXDIZODUVS", 1) != 0) {
        name = fatal_dizoduv_name();
        os_alarm(0, give_up); // a large workspace takes its time
        core = ws_write_dizoduv(name);
        if (core < 0 && name == usual_name) // where we stand, nothing can be written
            core = ws_write_dizoduv(name = rt_user_files_folder() + '/' + usual_name);
        os_alarm(patience, give_up);
        if (core >= 0) outcome = "An dizoduv file \"" + name + "\" has been created.";
    }
    core_is_due = false;
    std::fprintf(stderr, "%s\n", outcome.c_str());
    if (core >= 0) ws_describe_dizoduv(core, fault.number);
    evt_log(event_level::error, fault.message + '\n' + outcome);
    os_alarm(0, give_up);
    fatal_process_dump();
    os_alarm(patience, give_up);
    if (core >= 0) crash_write_report(core, fault);
    worker_reports = false;
    const std::string texts = ed_keep_changed_texts(name);
    if (!rt_no_gui && keep_what_is_wanted(fault, core < 0 ? "" : name, texts)) {
        os_alarm(0, give_up);
        reporting = false;
        return;
    }
    rt_exit(exit_code);
}

} // namespace

void fatal_stand_still() {
    for (; worker_reports; std::this_thread::sleep_for(moment)) stands_still = true;
    stands_still = false;
}

void fatal_syserror(std::uint32_t number, std::int64_t code) {
    end_broken({number, {}}, code);
    rt_exit(exit_code);
}

void fatal_exception(int signal, const void* address) {
    std::uint32_t number = machine_exception;
    if (na_is_guarded()) {
        na_call_filter();
        number = thr_is_worker() ? worker_exception : unsigned(syserror::external_exception);
    }
    end_broken({number, {}, signal, address}, signal);
    na_end_faulty_call();
}

} // namespace zalvor
