// What a process that runs as a service tells its manager and the system's log. APL code reads and sets the status.
#pragma once

#include <array>
#include <cstdint>
#include <string>

namespace zalvor {

namespace svc_field {
enum : unsigned { type, state, controls_accepted, exit_code, own_exit_code, checkpoint, wait_hint, count };
}
namespace svc_state {
enum : std::uint32_t { stopped = 1, start_pending, stop_pending, running, continue_pending, pause_pending, paused };
}
using svc_status = std::array<std::uint32_t, svc_field::count>;

struct svc_process {
    std::string name, operation = "execution"; // for reports
    bool is_running = false;                   // as a service
    svc_status status{};
};
extern svc_process svc;

int svc_report_status(const char* call); // 0, or the error that has been reported under that name

// To the system's log, and to standard error.
void svc_report_info(const std::string& text);
void svc_report_error(const std::string& text);
int svc_report_failure(const char* call); // with os_error(), which it answers

} // namespace zalvor
