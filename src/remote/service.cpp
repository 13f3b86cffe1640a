#include "remote/service.h"

#include "core/threads/scheduler.h"
#include "gui/classes/codes/session_codes.h"
#include "gui/events/signalling.h"
#include "gui/events/sync_callbacks.h"
#include "gui/methods/service_methods.h"
#include "memory/heap/memory1.h"
#include "platform/process.h"
#include "platform/programs/service_manager.h"
#include "platform/windows/pump.h"
#include "platform/windows/window.h"
#include "runtime/exits.h"
#include "runtime/service_state.h"
#include "runtime/settings/cmdline.h"
#include "runtime/settings/settings.h"

namespace zalvor {

namespace {

enum class svc_code : std::int32_t { started = -1, stop = 1, settings_changed = 6 };
constexpr std::string_view install_setting = "APL_ServiceInstall", run_setting = "APL_ServiceRun";

bool is_asked(std::string_view setting, const char* operation, unsigned sources = cfg_usual_sources) {
    constexpr std::size_t longest_name = 499;
    const std::optional<std::string> name = cfg_get_setting(setting, sources);
    if (!name) return false;
    svc.name = name->size() <= longest_name ? *name : "";
    svc.operation = operation;
    return true;
}

// The command line of this process, with the setting that runs the service in place of the one that installs it.
// Settings come first: behind a script they would be the script's.
std::vector<std::string> service_command() {
    std::vector<std::string> words{os_program_path()};
    for (const std::string& setting : rt_arguments.settings)
        if (cfg_fold_name(setting.substr(0, setting.find('='))) != cfg_fold_name(install_setting))
            words.push_back(setting);
    words.push_back(std::string(run_setting) + "=" + svc.name);
    words.push_back("RunAsService=1");
    constexpr std::size_t first_given = 2; // behind the program and the -C that rt_keep_arguments adds
    words.insert(words.end(), rt_arguments.words.begin() + first_given, rt_arguments.words.end());
    return words;
}

[[noreturn]] void end_with_report(bool succeeded, const char* call, const char* outcome) {
    if (succeeded)
        svc_report_info("Service " + svc.name + " successfully " + outcome);
    else
        svc_report_failure(call);
    rt_exit(succeeded ? EXIT_SUCCESS : EXIT_FAILURE);
}

bool has_callback() { return evt_is_queued_for(pock_event_action(root_object, gui_event::service_notification)); }

bool svc_notify_event(svc_code code) { // false: nobody listens, or the callback has failed
    if (!has_callback()) {
        svc_report_error("Service " + svc.name +
                         " failed to respond service notification: callback function not registered");
        return false;
    }
    const ws_uninterrupted whole;
    callback_outcome outcome{};
    const std::uint32_t error = err_guard([&] {
        const temp_entry status{svc_status_vector()};
        outcome = evt_tell_now({gui_event::service_notification, root_object, {code}, 0, &status});
    });
    return error == 0 && outcome != callback_outcome::failed;
}

void svc_control(svc_code code) {
    if (code == svc_code::started) svc.status[svc_field::state] = svc_state::running;
    if (code == svc_code::stop) svc.status[svc_field::state] = svc_state::stop_pending;
    svc_report_status("SetServiceStatus"); // the callback may tell of another one, and end the session
    const bool is_heard = svc_notify_event(code);
    if (code == svc_code::stop && !is_heard) os_stop_like_any_process();
}

void take_requests() {
    while (const auto request = os_take_service_request())
        svc_control(*request == service_request::stop ? svc_code::stop : svc_code::settings_changed);
}

// Messages are served while the application still reads its settings, too: it counts as started when it has its
// callback, or waits without one.
void tell_start(window_id mailbox, int timer) {
    const apl_thread* const application = thr_find(0);
    if (!has_callback() && application && application->ready) return;
    os_kill_timer(mailbox, timer);
    svc_control(svc_code::started);
}

void svc_main() {
    constexpr std::uint32_t own_or_shared_process = 0x30, stop_pause_and_shutdown = 7;
    const int requests = os_catch_service_requests();
    if (requests < 0) end_with_report(false, "RegisterServiceCtrlHandler", "");
    svc.is_running = true;
    svc.status = {own_or_shared_process, svc_state::start_pending, stop_pause_and_shutdown};
    const window_id mailbox = os_create_window({}, [](message& m) {
        return m.handle([&](msg::timer& looks) { tell_start(m.to, looks.id); },
                        [](msg::descriptor_ready&) { take_requests(); });
    });
    constexpr double look_again = 0.005;
    os_set_timer(mailbox, 0, look_again);
    os_watch_descriptor(mailbox, requests, {.readable = true});
}

} // namespace

void rt_service_start() {
    if (is_asked(run_setting, "execution", cfg::command_line)) // though a configuration file may still say "install"
        return svc_main();
    if (is_asked(install_setting, "installation"))
        end_with_report(os_install_service(svc.name, service_command()), "CreateService", "installed");
    if (is_asked("APL_ServiceUninstall", "removal"))
        end_with_report(os_remove_service(svc.name), "DeleteService", "removed");
    if (is_asked(run_setting, "execution")) svc_main();
}

} // namespace zalvor
