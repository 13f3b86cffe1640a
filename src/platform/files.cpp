#include "platform/files.h"

#include <array>
#include <cerrno>
#include <csignal>
#include <cstring>
#include <dirent.h>
#include <fcntl.h>
#include <spawn.h>
#include <sys/file.h>
#include <sys/ioctl.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

extern char** environ;

namespace zalvor {

namespace {

// Up to 34 the numbers are everywhere the same; APL code expects these for the rest.
struct error_pair {
    int system, apl;
};
constexpr error_pair renumbered[] = {
    {EDEADLK, 36}, {ENAMETOOLONG, 38}, {ENOLCK, 39}, {ENOSYS, 40}, {ENOTEMPTY, 41}, {EILSEQ, 42},
};

file_status status_of(const struct stat& s) {
    const auto kind = S_ISREG(s.st_mode)                           ? file_kind::regular
                      : S_ISDIR(s.st_mode)                         ? file_kind::folder
                      : S_ISCHR(s.st_mode)                         ? file_kind::character_device
                      : S_ISFIFO(s.st_mode) || S_ISSOCK(s.st_mode) ? file_kind::pipe
                                                                   : file_kind::other;
    return {kind, s.st_dev, s.st_ino, s.st_size, s.st_mtim.tv_sec * 10'000'000 + s.st_mtim.tv_nsec / 100};
}

} // namespace

int os_error() {
    for (const auto& pair : renumbered)
        if (pair.system == errno) return pair.apl;
    return errno;
}

void os_set_error(int number) {
    for (const auto& pair : renumbered)
        if (pair.apl == number) number = pair.system;
    errno = number;
}

std::string os_error_text(int number) {
    os_set_error(number);
    return std::strerror(errno);
}

int os_open(const std::string& path, open_for use, unsigned permissions) {
    if (path.find('\0') != path.npos) { // the system would open the part before it
        errno = ENOENT;
        return -1;
    }
    constexpr int flags[] = {O_RDONLY, O_WRONLY, O_RDWR, O_RDWR | O_CREAT | O_EXCL, O_RDWR | O_CREAT | O_TRUNC};
    return open(path.c_str(), flags[static_cast<int>(use)] | O_CLOEXEC, permissions);
}

void os_close(int file) { close(file); }

bool os_is_inherited(int file) {
    const int flags = fcntl(file, F_GETFD);
    return flags >= 0 && !(flags & FD_CLOEXEC); // which all files have that we open
}

std::ptrdiff_t os_read(int file, void* to, std::size_t bytes) { return read(file, to, bytes); }
std::ptrdiff_t os_write(int file, const void* from, std::size_t bytes) { return write(file, from, bytes); }
bool os_would_succeed_later(int error) { return error == EINTR || error == EAGAIN; }

std::int64_t os_seek(int file, std::int64_t offset, seek_from from) {
    constexpr int whence[] = {SEEK_SET, SEEK_CUR, SEEK_END};
    return lseek(file, offset, whence[static_cast<int>(from)]);
}

std::int64_t os_bytes_waiting(int file) {
    int bytes;
    return ioctl(file, FIONREAD, &bytes) == 0 ? bytes : -1;
}

bool os_set_file_size(int file, std::int64_t bytes) { return ftruncate(file, bytes) == 0; }
bool os_flush_file(int file) { return fsync(file) == 0; }

lock_answer os_lock_range(int file, range_lock kind, std::uint64_t offset, std::uint64_t length) {
    struct flock range = {};
    range.l_type = kind == range_lock::release ? F_UNLCK : kind == range_lock::shared ? F_RDLCK : F_WRLCK;
    range.l_whence = SEEK_SET;
    range.l_start = static_cast<off_t>(offset);
    range.l_len = static_cast<off_t>(length);
    // Such a lock belongs to the open file, not to the process: closing another descriptor of the file keeps it.
    if (fcntl(file, F_OFD_SETLK, &range) == 0) return lock_answer::granted;
    return errno == EAGAIN || errno == EACCES ? lock_answer::held_by_another : lock_answer::failed;
}

std::optional<file_status> os_status(int file) {
    struct stat s;
    if (fstat(file, &s) != 0) return {};
    return status_of(s);
}

std::optional<file_status> os_status(const std::string& path) {
    struct stat s;
    if (stat(path.c_str(), &s) != 0) return {};
    return status_of(s);
}

bool os_delete_file(const std::string& path) { return unlink(path.c_str()) == 0; }

std::vector<std::string> os_list_folder(const std::string& path) {
    std::vector<std::string> names;
    if (DIR* folder = opendir(path.c_str())) {
        while (const dirent* entry = readdir(folder))
            if (std::strcmp(entry->d_name, ".") != 0 && std::strcmp(entry->d_name, "..") != 0)
                names.emplace_back(entry->d_name);
        closedir(folder);
    }
    return names;
}

bool os_pipe(int& read_end, int& write_end) {
    int ends[2];
    if (pipe2(ends, O_CLOEXEC) != 0) return false;
    read_end = ends[0];
    write_end = ends[1];
    return true;
}

int os_start_shell(const std::string& command, int input, int output, int errors) {
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    const std::array<int, 3> streams = {input, output, errors};
    for (int target = 0; target < 3; ++target)
        if (streams[target] < 0)
            posix_spawn_file_actions_addopen(&actions, target, "/dev/null", target == 0 ? O_RDONLY : O_WRONLY, 0);
        else
            posix_spawn_file_actions_adddup2(&actions, streams[target], target);

    // The child meets signals as any program does: those that this process handles or ignores are its own affair.
    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    sigset_t restored, none;
    sigemptyset(&none);
    sigemptyset(&restored);
    sigaddset(&restored, SIGPIPE);
    posix_spawnattr_setsigdefault(&attributes, &restored);
    posix_spawnattr_setsigmask(&attributes, &none);
    posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSIGDEF | POSIX_SPAWN_SETSIGMASK);

    std::string shell = "sh", option = "-c", text = command;
    char* const arguments[] = {shell.data(), option.data(), text.data(), nullptr};
    pid_t process;
    const int failed = posix_spawn(&process, "/bin/sh", &actions, &attributes, arguments, environ);
    posix_spawn_file_actions_destroy(&actions);
    posix_spawnattr_destroy(&attributes);
    if (failed == 0) return process;
    errno = failed;
    return -1;
}

int os_wait_process(int process) {
    int status;
    while (waitpid(process, &status, 0) < 0)
        if (errno != EINTR) return -1;
    return WIFEXITED(status) ? WEXITSTATUS(status) : 128 + WTERMSIG(status);
}

} // namespace zalvor
