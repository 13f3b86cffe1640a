#include "platform/programs/children.h"

#include "platform/folders.h"
#include "platform/paths.h"
#include "platform/process.h"

#include <array>
#include <cerrno>
#include <charconv>
#include <csignal>
#include <fcntl.h>
#include <spawn.h>
#include <sstream>
#include <sys/socket.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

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

// False when the event is raised or the time is over first.
bool await_end(int process, int event, double seconds) {
    constexpr double glance = 0.01; // where the system has no descriptors for processes
    if (const open_file watched = os_watch_process(process); watched)
        return os_wait_readable(std::array<int, 2>{watched, event}, seconds) == 0;
    for (double waited = 0; !has_ended(process); waited += glance)
        if ((seconds >= 0 && waited >= seconds) || os_wait_readable(std::array{event}, glance) == 0) return false;
    return true;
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

void os_end_child(int process) {
    constexpr double time_to_tidy_up = 1;
    const int all = getpgid(process) == process ? -process : process;
    kill(all, SIGTERM);
    await_end(process, -1, time_to_tidy_up);
    kill(all, SIGKILL);
    os_wait_process(process);
}

} // namespace zalvor
