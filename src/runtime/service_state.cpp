/*
 * Passes the state in svc on to the service manager, and words failures for the log and standard
 * error. svc_report_status() translates the state into a phase; if that fails,
 * svc_report_failure() makes a line out of os_error() and answers the number.
 */
#include "runtime/service_state.h"

#include "platform/files.h"
#include "platform/process.h"
#include "platform/programs/service_manager.h"
#include "runtime/eventlog.h"

#include <cstdio>

namespace zalvor {

svc_process svc;

namespace {

void report(event_level level, const std::string& text) {
    evt_log(level, text);
    std::fprintf(stderr, "%s\n", text.c_str());
}

// Seven states share three phases, and the text tells them apart: paused is ready, just as running
// is. Other numbers, such as the 0 that the status starts with, are refused.
bool tell_manager(std::uint32_t state) {
    using enum service_phase;
    switch (state) {
    case svc_state::stopped: return os_report_service(stopping, "stopped");
    case svc_state::stop_pending: return os_report_service(stopping, "stopping");
    case svc_state::start_pending: return os_report_service(changing, "starting");
    case svc_state::running: return os_report_service(ready, "running");
    case svc_state::continue_pending: return os_report_service(changing, "continuing");
    case svc_state::pause_pending: return os_report_service(changing, "pausing");
    case svc_state::paused: return os_report_service(ready, "paused");
    default: os_set_error(os_err::invalid); return false;
    }
}

} // namespace

int svc_report_status(const char* call) {
    // No call has failed at this point, so the error that svc_report_failure() reads has to be set
    // here.
    if (!svc.is_running) os_set_error(os_err::no_such_address);
    return svc.is_running && tell_manager(svc.status[svc_field::state]) ? 0 : svc_report_failure(call);
}

void svc_report_info(const std::string& text) { report(event_level::information, text); }
void svc_report_error(const std::string& text) { report(event_level::error, text); }

int svc_report_failure(const char* call) {
    // Read first, since logging and printing may change it.
    const int error = os_error();
    svc_report_error("Service " + svc.name + " " + svc.operation + " failed: (" + call +
                     " failed, error code = " + std::to_string(error) + ")");
    return error;
}

} // namespace zalvor
