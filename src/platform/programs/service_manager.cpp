#include "platform/programs/service_manager.h"

#include "platform/folders.h"
#include "platform/process.h"

#include <algorithm>
#include <cerrno>
#include <csignal>
#include <fcntl.h>
#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

namespace zalvor {

namespace {

bool serves_machine() { return geteuid() == 0; }
std::string start_target() { return serves_machine() ? "multi-user.target" : "default.target"; }

std::string unit_folder() {
    const std::string path = os_environment("SYSTEMD_UNIT_PATH").value_or("");
    if (path.starts_with('/')) return path.substr(0, path.find(':'));
    if (serves_machine()) return "/etc/systemd/system";
    const std::string own = os_environment("XDG_CONFIG_HOME").value_or("");
    return (own.starts_with('/') ? own : os_environment("HOME").value_or("") + "/.config") + "/systemd/user";
}

std::string wants_folder() { return unit_folder() + "/" + start_target() + ".wants"; }

std::optional<std::string> unit_file(const std::string& name) { // behind a folder
    constexpr std::string_view marks = ":_.-";
    const auto is_allowed = [&](char c) { return (c > 0 && std::isalnum(c)) || marks.find(c) != marks.npos; };
    if (name.empty() || !std::ranges::all_of(name, is_allowed)) {
        errno = EINVAL;
        return {};
    }
    return "/" + name + ".service";
}

bool make_folders(const std::string& path) {
    for (std::size_t end = 0; end != path.npos;) {
        end = path.find('/', end + 1);
        if (const std::string step = path.substr(0, end); !os_status(step) && !os_make_folder(step)) return false;
    }
    return true;
}

std::string with_doubled(std::string_view marks, std::string_view text) {
    std::string made;
    for (const char c : text) made.append(marks.find(c) == marks.npos ? 1 : 2, c);
    return made;
}

// So that the manager sees in it neither a specifier, a variable, another word nor another line.
std::string quoted(const std::string& word, bool is_program) {
    std::string made = "\"";
    for (const char c : with_doubled(is_program ? "%\\" : "%\\$", word)) switch (c) {
        case '"': made += "\\\""; break;
        case '\n': made += "\\n"; break;
        case '\r': made += "\\r"; break;
        default: made += c;
        }
    return made + '"';
}

std::string unit_text(const std::string& name, const std::vector<std::string>& words, const std::string& folder) {
    std::string command;
    for (const std::string& word : words) command += command.empty() ? quoted(word, true) : " " + quoted(word, false);
    return "[Unit]\nDescription=" + name + "\n\n[Service]\nType=notify\nWorkingDirectory=" + with_doubled("%", folder) +
           "\nExecStart=" + command + "\nExecReload=kill -HUP $MAINPID\n\n[Install]\nWantedBy=" + start_target() + "\n";
}

int requests[2] = {-1, -1};
struct sigaction usual_stop;

void on_signal(int signal) {
    const int error = errno;
    const service_request request = signal == SIGTERM ? service_request::stop : service_request::reload;
    [[maybe_unused]] const auto written = write(requests[1], &request, sizeof request);
    errno = error;
}

} // namespace

bool os_install_service(const std::string& name, const std::vector<std::string>& words) {
    const auto file = unit_file(name), folder = os_current_folder();
    if (!file || !folder) return false;
    if (folder->find_first_of("\r\n\\") != folder->npos) { // that line has no escapes
        errno = EINVAL;
        return false;
    }
    if (!make_folders(wants_folder())) return false;
    const std::string path = unit_folder() + *file, text = unit_text(name, words, *folder);
    constexpr unsigned only_owner_writes = 0644;
    const open_file unit(os_open(path, open_for::new_file, only_owner_writes));
    if (!unit) return false;
    os_delete_file(wants_folder() + *file);
    if (os_write_at(unit, text.data(), text.size(), 0) && os_flush_file(unit) &&
        os_make_link(wants_folder() + *file, path))
        return true;
    const int error = os_error();
    os_delete_file(path);
    os_set_error(error);
    return false;
}

bool os_remove_service(const std::string& name) {
    const auto file = unit_file(name);
    if (!file || !os_delete_file(unit_folder() + *file)) return false;
    os_delete_file(wants_folder() + *file);
    return true;
}

int os_catch_service_requests() {
    if (pipe2(requests, O_CLOEXEC | O_NONBLOCK) != 0) return -1;
    struct sigaction action = {};
    action.sa_handler = on_signal;
    action.sa_flags = SA_RESTART;
    sigaction(SIGTERM, &action, &usual_stop);
    sigaction(SIGHUP, &action, nullptr);
    return requests[0];
}

std::optional<service_request> os_take_service_request() {
    service_request request;
    return read(requests[0], &request, sizeof request) > 0 ? std::optional(request) : std::nullopt;
}

void os_stop_like_any_process() {
    sigaction(SIGTERM, &usual_stop, nullptr);
    raise(SIGTERM);
}

bool os_report_service(service_phase phase, const std::string& text) {
    std::string name = os_environment("NOTIFY_SOCKET").value_or("");
    if (name.empty()) return true;
    sockaddr_un address{AF_UNIX, {}};
    if (name.size() >= sizeof address.sun_path) {
        errno = ENAMETOOLONG;
        return false;
    }
    if (name[0] == '@') name[0] = '\0'; // no file has this one
    name.copy(address.sun_path, name.size());
    std::string report = "STATUS=" + text + "\n";
    if (phase != service_phase::changing) report += phase == service_phase::ready ? "READY=1\n" : "STOPPING=1\n";
    const open_file sender(socket(AF_UNIX, SOCK_DGRAM | SOCK_CLOEXEC, 0));
    return sendto(sender, report.data(), report.size(), MSG_NOSIGNAL, reinterpret_cast<const sockaddr*>(&address),
                  offsetof(sockaddr_un, sun_path) + name.size()) >= 0;
}

} // namespace zalvor
