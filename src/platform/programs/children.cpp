#include "platform/programs/children.h"

#include "platform/folders.h"
#include "platform/paths.h"
#include "platform/process.h"

#include <algorithm>
#include <array>
#include <cerrno>
#include <charconv>
#include <csignal>
#include <cstdlib>
#include <fcntl.h>
#include <fstream>
#include <iterator>
#include <map>
#include <poll.h>
#include <spawn.h>
#include <sstream>
#include <sys/socket.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>
#include <utility>

namespace zalvor {

namespace {

int spawn(std::vector<std::string> words, child_streams streams, short kinship,
          const environment_variables& told = {}) {
    if (words.empty()) words.emplace_back();
    std::vector<char*> arguments;
    for (std::string& word : words) {
        if (word.find('\0') != word.npos) { // half a command must not run
            errno = EINVAL;
            return -1;
        }
        arguments.push_back(word.data());
    }
    arguments.push_back(nullptr);

    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    int target = STDIN_FILENO;
    for (const int stream : {streams.input, streams.output, streams.errors})
        if (stream == null_stream)
            posix_spawn_file_actions_addopen(&actions, target++, "/dev/null", O_RDWR, 0);
        else
            posix_spawn_file_actions_adddup2(&actions, stream, target++);
    if (streams.link != null_stream) posix_spawn_file_actions_adddup2(&actions, streams.link, target++);
    posix_spawn_file_actions_addclosefrom_np(&actions, target);

    // The child meets signals as any program does: those that this process handles or ignores are its own affair.
    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    sigset_t restored, none;
    sigemptyset(&none);
    sigemptyset(&restored);
    sigaddset(&restored, SIGPIPE);
    sigaddset(&restored, SIGXFSZ);
    posix_spawnattr_setsigdefault(&attributes, &restored);
    posix_spawnattr_setsigmask(&attributes, &none);
    posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSIGDEF | POSIX_SPAWN_SETSIGMASK | kinship);

    changed_environment environment(told);
    pid_t process;
    const int failed =
        posix_spawnp(&process, arguments[0], &actions, &attributes, arguments.data(), environment.entries());
    posix_spawn_file_actions_destroy(&actions);
    posix_spawnattr_destroy(&attributes);
    return failed == 0 ? process : (errno = failed, -1);
}

bool has_ended(int process) {
    siginfo_t info = {};
    return waitid(P_PID, id_t(process), &info, WEXITED | WNOHANG | WNOWAIT) != 0 || info.si_pid != 0;
}

bool has_succeeded(int process) {
    siginfo_t info = {};
    const bool ended = waitid(P_PID, id_t(process), &info, WEXITED | WNOHANG | WNOWAIT) == 0 && info.si_pid != 0;
    return ended && info.si_code == CLD_EXITED && info.si_status == 0;
}

// False when the event is raised or the time is over first.
bool await_end(int process, int event, double seconds) {
    constexpr double glance = 0.01; // where the system has no descriptors for processes
    if (const open_file watched = os_watch_process(process); watched)
        return os_wait_readable(std::array<int, 2>{watched, event}, seconds) == 0;
    for (double waited = 0; !has_ended(process); waited += glance)
        if ((seconds >= 0 && waited >= seconds) || os_wait_readable(std::array{event}, glance) == 0) return false;
    return true;
}

struct running_process {
    int parent, group, session;
    std::string started; // tells it from a later one with its number
};
using processes = std::map<int, running_process>;

processes all_that_run() {
    enum field { parent = 1, group, session, started = 19, enough }; // behind the name, which may hold anything
    processes all;
    if (os_read_link("/proc/self") != std::to_string(getpid())) return all; // its numbers are others than ours
    for (const std::string& name : os_read_folder("/proc").value_or(std::vector<std::string>())) {
        std::ifstream file("/proc/" + name + "/stat");
        std::string text;
        std::getline(file, text, '\0'); // none if it has just ended
        std::istringstream rest(text.substr(text.rfind(')') + 1));
        const std::vector<std::string> fields(std::istream_iterator<std::string>(rest), {});
        const auto number = [&](field at) { return std::atoi(fields[at].c_str()); };
        if (const int process = std::atoi(name.c_str()); process != 0 && fields.size() >= enough)
            all[process] = {number(parent), number(group), number(session), fields[started]};
    }
    return all;
}

bool writes_to(int process, const std::string& pipe) {
    const std::string folder = "/proc/" + std::to_string(process) + "/fd/";
    return std::ranges::any_of(os_read_folder(folder).value_or(std::vector<std::string>()), [&](const auto& name) {
        if (os_read_link(folder + name) != pipe) return false;
        const auto link = os_describe(folder + name, links::keep);
        return link && link->permissions & S_IWUSR;
    });
}

bool ignores_hangup(int process) {
    constexpr std::string_view ignored = "SigIgn:";
    std::ifstream file("/proc/" + std::to_string(process) + "/status");
    for (std::string line; std::getline(file, line);)
        if (line.starts_with(ignored)) return std::stoull(line.substr(ignored.size()), nullptr, 16) >> (SIGHUP - 1) & 1;
    return false;
}

// The child and all that it has started: what was known, what is below it or in its group, and where a parent has
// ended, what still writes to the pipe. What has begun a session of its own is meant to stay, and so is what a command
// has started by nohup.
processes family_of(int child, int output, const processes& known) {
    constexpr int first_process = 1; // takes in who has lost a parent, and may be of our session
    const int session = getsid(child);
    const auto pipe = os_read_link(os_path_of_open(output));
    const processes all = all_that_run();
    processes family = {{child, {}}};
    for (const auto& [number, each] : all) {
        const auto before = known.find(number), parent = all.find(each.parent);
        const bool is_known = before != known.end() && before->second.started == each.started;
        const bool has_lost_parent =
            each.parent == first_process || parent == all.end() || parent->second.session != session;
        const bool may_be_left_behind = each.session == session && has_lost_parent && number != getpid();
        const bool is_left_behind = may_be_left_behind && pipe && writes_to(number, *pipe);
        if (is_known || each.group == child || is_left_behind) family.emplace(number, each);
    }
    for (std::size_t size = 0; std::exchange(size, family.size()) != family.size();)
        for (const auto& [number, each] : all)
            if (each.session == session && family.contains(each.parent)) family.emplace(number, each);
    const auto is_spared = [&](const auto& each) { return !known.contains(each.first) && ignores_hangup(each.first); };
    if (output != null_stream && !ignores_hangup(getpid())) std::erase_if(family, is_spared);
    return family;
}

// Each is stopped, so that none can start another one unseen.
processes stop_family(int child, int output, const processes& known) {
    processes stopped;
    for (bool is_whole = false; !std::exchange(is_whole, true);)
        for (const auto& [number, each] : family_of(child, output, known))
            if (stopped.emplace(number, each).second) {
                is_whole = false;
                kill(number, SIGSTOP);
            }
    return stopped;
}

// With the pipe closed, the next word of who goes on would end it. He may outlive us.
void let_others_write_on(int pipe) {
    pollfd writers = {pipe, 0, 0};
    const bool is_in_use = pipe != null_stream && poll(&writers, 1, 0) == 0;
    if (is_in_use) os_let_child_go(spawn({"cat"}, {.input = pipe}, POSIX_SPAWN_SETSID));
}

} // namespace

// On a terminal the child stays in our group: it may ask for a password there, and Ctrl+C reaches all that it starts.
// Elsewhere a group of its own lets us reach them.
int os_start_child(const std::vector<std::string>& words, child_streams streams, const environment_variables& told) {
    const bool on_terminal = bool(open_file(open("/dev/tty", O_RDONLY | O_NONBLOCK | O_CLOEXEC)));
    return spawn(words, streams, on_terminal ? 0 : POSIX_SPAWN_SETPGROUP, told);
}

int os_start_detached(const std::vector<std::string>& words, const std::function<void(int)>& ended) {
    const int process = spawn(words, {}, POSIX_SPAWN_SETSID);
    if (process >= 0) os_let_child_go(process, ended);
    return process;
}

int os_start_linked(const std::vector<std::string>& words, const std::string& variable, open_file& link) {
    int ends[2];
    if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends) != 0) return -1;
    link.reset(ends[0]);
    const open_file theirs(ends[1]);
    return spawn(words, {null_stream, STDOUT_FILENO, STDERR_FILENO, theirs}, POSIX_SPAWN_SETSID,
                 {{variable, std::to_string(STDERR_FILENO + 1)}});
}

open_file os_take_link(const std::string& variable) {
    const std::string text = os_environment(variable).value_or("");
    os_change_environment({{variable, {}}});
    int descriptor = null_stream, kind;
    socklen_t length = sizeof kind;
    const char* const end = text.data() + text.size();
    const bool is_number = !text.empty() && std::from_chars(text.data(), end, descriptor).ptr == end;
    const bool is_stream = is_number && getsockopt(descriptor, SOL_SOCKET, SO_TYPE, &kind, &length) == 0 &&
                           kind == SOCK_STREAM && fcntl(descriptor, F_SETFD, FD_CLOEXEC) == 0;
    return open_file(is_stream ? descriptor : -1);
}

std::optional<std::string> os_find_program(const std::string& name) {
    const auto runs = [](const std::string& path) {
        const auto status = os_status(path);
        return status && status->kind == file_kind::regular && access(path.c_str(), X_OK) == 0;
    };
    if (name.find('\0') != name.npos) {
        errno = EINVAL;
        return {};
    }
    if (name.find('/') != name.npos) return access(name.c_str(), X_OK) == 0 ? os_full_path(name) : std::nullopt;
    const std::string own = os_program_path();
    std::istringstream folders(os_environment("PATH").value_or(""));
    for (std::string folder; std::getline(folders, folder, ':');)
        if (!folder.empty() && runs(folder + "/" + name)) return os_full_path(folder + "/" + name);
    if (const std::string beside = os_folder_of(own) + name; runs(beside)) return beside;
    errno = ENOENT;
    return {};
}

void os_let_child_go(int process, const std::function<void(int)>& ended) {
    constexpr std::uint64_t stack_bytes = 256 * 1024;
    os_start_thread(stack_bytes, [process, ended] {
        const int exit_code = os_wait_process(process);
        if (ended) ended(exit_code);
    });
}

int os_wait_process(int process) {
    constexpr int by_signal = 128;
    int status;
    if (process < 0) return -1;
    while (waitpid(process, &status, 0) < 0)
        if (errno != EINTR) return -1;
    return WIFEXITED(status) ? WEXITSTATUS(status) : by_signal + WTERMSIG(status);
}

open_file os_watch_process(int process) { return open_file(int(syscall(SYS_pidfd_open, process, 0))); }

bool os_await_process(int process) {
    if (await_end(process, os_interrupt_event(), -1)) return true;
    os_event_clear(os_interrupt_event());
    return false;
}

void os_end_child(int process, int output, bool had_ended) {
    constexpr double time_to_tidy_up = 1, second = 1e7;
    if (had_ended && has_succeeded(process)) {
        os_wait_process(process);
        return let_others_write_on(output);
    }
    const double latest = double(os_steady_time()) + time_to_tidy_up * second;
    const processes family = stop_family(process, output, {});
    for (const int signal : {SIGTERM, SIGCONT})
        for (const auto& [number, each] : family) kill(number, signal);
    for (const auto& [number, each] : family)
        await_end(number, -1, std::max(0.0, (latest - double(os_steady_time())) / second));
    for (const auto& [number, each] : stop_family(process, output, family)) kill(number, SIGKILL);
    if (all_that_run().empty() && getpgid(process) == process) kill(-process, SIGKILL);
    if (family.contains(process))
        os_wait_process(process);
    else
        os_let_child_go(process);
    let_others_write_on(output);
}

} // namespace zalvor
