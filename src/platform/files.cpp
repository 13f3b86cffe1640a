/*
 * Wraps the Linux calls on descriptors, pipes and locks so that a failure arrives as a plain
 * answer with its reason in errno. os_error translates that errno for APL code, so cleanup between
 * a failure and its report has to put errno back. Writes, resizes and flushes first ask
 * os_fault_at, which lets a test break a chosen step. The loops in os_read_at, os_write_at and
 * os_append make whole transfers of partial ones.
 */
#include "platform/files.h"

#include "platform/fault.h"
#include "platform/folders.h"

#include <array>
#include <cerrno>
#include <csignal>
#include <cstring>
#include <fcntl.h>
#include <sys/file.h>
#include <sys/ioctl.h>
#include <unistd.h>

extern char** environ;

namespace zalvor {

namespace {

// Up to 34 the numbers are everywhere the same; APL code expects these for the rest.
struct error_pair {
    int system, apl;
};
// Read both ways: os_error goes from system to apl, os_set_error back. Other numbers pass
// unchanged.
constexpr error_pair renumbered[] = {
    {EDEADLK, 36}, {ENAMETOOLONG, 38}, {ENOLCK, 39}, {ENOSYS, 40}, {ENOTEMPTY, 41}, {EILSEQ, 42}, {ELOOP, 114},
};

// True when a test wants this write to fail; `put` writes so many of its bytes.
bool write_fails(std::size_t bytes, auto put) {
    // A tear never returns from here: of 9 bytes, 4 are offered to the file and then the process
    // is killed.
    const fault planned = os_fault_at(disk_step::write);
    if (planned != fault::tear) return planned == fault::fail;
    put(bytes / 2);
    os_fault_stop();
}

lock_answer answer_of(int status) {
    if (status == 0) return lock_answer::granted;
    return errno == EAGAIN || errno == EACCES ? lock_answer::held_by_another : lock_answer::failed;
}

} // namespace

int os_error() {
    for (const auto& pair : renumbered)
        if (pair.system == errno) return pair.apl;
    return errno;
}

void os_set_error(int number) {
    for (const auto& pair : renumbered)
        if (pair.apl == number) return void(errno = pair.system);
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
    // In the order of open_for, whose value is the index: a new purpose needs its entry at the
    // same place.
    constexpr int flags[] = {O_RDONLY,
                             O_WRONLY,
                             O_RDWR,
                             O_RDWR | O_CREAT | O_EXCL,
                             O_RDWR | O_CREAT | O_TRUNC,
                             O_WRONLY | O_CREAT | O_TRUNC,
                             O_WRONLY | O_CREAT | O_APPEND};
    return open(path.c_str(), flags[static_cast<int>(use)] | O_CLOEXEC, permissions);
}

std::string os_path_of_open(int file) { return "/proc/self/fd/" + std::to_string(file); }

// Deletes first because new_file demands a free name. Only a regular file or a link is removed; a
// folder, pipe or device stays, and the open then fails with EEXIST, as it does if someone takes
// the name in between.
int os_open_private(const std::string& path) {
    const auto old = os_describe(path, links::keep);
    if (old && (old->kind == file_kind::regular || old->kind == file_kind::link)) os_delete_file(path);
    return os_open(path, open_for::new_file, owner_only); // which follows no link
}

int os_open_unnamed(const std::string& folder, unsigned permissions) {
    open_file file(open(folder.c_str(), O_TMPFILE | O_RDWR | O_CLOEXEC, permissions));
    // os_name_file can reach a nameless file only through its entry in /proc, so without /proc
    // such files count as unavailable. open_file then closes the descriptor and keeps errno.
    return file && access(os_path_of_open(file).c_str(), F_OK) == 0 ? file.release() : -1;
}

bool os_name_file(int unnamed, const std::string& path) {
    // AT_SYMLINK_FOLLOW leads on to the file itself; without it the call would try to link the
    // entry in /proc.
    return linkat(AT_FDCWD, os_path_of_open(unnamed).c_str(), AT_FDCWD, path.c_str(), AT_SYMLINK_FOLLOW) == 0;
}

bool os_reserve_room(int file, std::int64_t bytes) {
    if (bytes == 0) return true;
    if (os_fault_at(disk_step::resize) != fault::none) return false;
    return fallocate(file, 0, 0, bytes) == 0;
}

// On Linux the descriptor is gone even after EINTR. Closing again could hit a file that another
// thread has just opened under the same number.
bool os_close(int file) { return close(file) == 0 || errno == EINTR; }

void open_file::reset(int descriptor) {
    const int error = errno;
    if (file >= 0) close(file);
    file = descriptor;
    errno = error;
}

bool os_is_inherited(int file) {
    const int flags = fcntl(file, F_GETFD);
    return flags >= 0 && !(flags & FD_CLOEXEC); // which all files have that we open
}

std::ptrdiff_t os_read(int file, void* to, std::size_t bytes) { return read(file, to, bytes); }

std::ptrdiff_t os_write(int file, const void* from, std::size_t bytes) {
    const auto put = [=](std::size_t count) { return write(file, from, count); };
    // Inherited descriptors, such as standard output, are left out of the count, so that messages
    // don't shift the step a test has chosen.
    if (os_faults_wanted() && !os_is_inherited(file) && write_fails(bytes, put)) return -1;
    return put(bytes);
}

bool os_would_succeed_later(int error) { return error == EINTR || error == EAGAIN; }

// Stops short only at the end of the file: 100 bytes asked at offset 50 of a 120-byte file give
// 70.
std::int64_t os_read_at(int file, void* to, std::size_t bytes, std::uint64_t offset) {
    std::size_t done = 0;
    while (done < bytes) {
        const auto count = pread(file, static_cast<char*>(to) + done, bytes - done, off_t(offset + done));
        if (count == 0) break;
        if (count < 0 && errno != EINTR) return -1;
        if (count > 0) done += std::size_t(count);
    }
    return std::int64_t(done);
}

bool os_write_at(int file, const void* from, std::size_t bytes, std::uint64_t offset) {
    std::size_t done = 0;
    const auto put = [&](std::size_t count) {
        return pwrite(file, static_cast<const char*>(from) + done, count, off_t(offset + done));
    };
    // Asked once, while done is still 0, so a large write is one step however many calls it takes.
    if (write_fails(bytes, put)) return false;
    while (done < bytes) {
        const auto count = put(bytes - done);
        // A write that moves nothing sets no errno, and an old EINTR left there would keep the
        // loop going.
        if (count == 0) errno = ENOSPC;
        if (count <= 0 && errno != EINTR) return false;
        if (count > 0) done += std::size_t(count);
    }
    return true;
}

// O_APPEND makes the system put each piece at the current end, whatever others write. The flag
// belongs to the open file, so duplicates of the descriptor share it until the old flags return.
bool os_append(int file, const void* from, std::size_t bytes) {
    const int flags = fcntl(file, F_GETFL);
    if (flags < 0 || fcntl(file, F_SETFL, flags | O_APPEND) != 0) return false;
    std::size_t done = 0;
    const auto put = [&](std::size_t count) { return write(file, static_cast<const char*>(from) + done, count); };
    bool failed = write_fails(bytes, put);
    while (!failed && done < bytes) {
        const auto count = put(bytes - done);
        if (count == 0) errno = ENOSPC;
        if (count > 0) done += std::size_t(count);
        failed = count <= 0 && errno != EINTR;
    }
    const int reason = errno;
    // Takes back a partial write. If 10 of 30 bytes went in behind byte 100, the position is 110;
    // when the file ends at 110 too, nothing came after and the size returns to 100. Otherwise
    // cutting would destroy another's data.
    if (failed && done != 0) { // unless others have gone on behind it
        const off_t end = lseek(file, 0, SEEK_CUR);
        if (lseek(file, 0, SEEK_END) == end) os_set_file_size(file, end - off_t(done));
    }
    fcntl(file, F_SETFL, flags);
    errno = reason;
    return !failed;
}

std::int64_t os_seek(int file, std::int64_t offset, seek_from from) {
    constexpr int whence[] = {SEEK_SET, SEEK_CUR, SEEK_END};
    return lseek(file, offset, whence[static_cast<int>(from)]);
}

std::int64_t os_bytes_waiting(int file) {
    int bytes;
    return ioctl(file, FIONREAD, &bytes) == 0 ? bytes : -1;
}

bool os_set_file_size(int file, std::int64_t bytes) {
    return os_fault_at(disk_step::resize) == fault::none && ftruncate(file, bytes) == 0;
}

bool os_flush_file(int file) { return os_fault_at(disk_step::sync) == fault::none && fsync(file) == 0; }
bool os_flush_data(int file) { return os_fault_at(disk_step::sync) == fault::none && fdatasync(file) == 0; }

lock_answer os_lock_range(int file, range_lock kind, std::uint64_t offset, std::uint64_t length) {
    // Zeroed as a whole because F_OFD_SETLK demands that l_pid be 0.
    struct flock range = {};
    switch (kind) {
    case range_lock::release: range.l_type = F_UNLCK; break;
    case range_lock::shared: range.l_type = F_RDLCK; break;
    case range_lock::exclusive: range.l_type = F_WRLCK; break;
    }
    range.l_whence = SEEK_SET;
    range.l_start = static_cast<off_t>(offset);
    range.l_len = static_cast<off_t>(length);
    // Such a lock belongs to the open file, not to the process: closing another descriptor of the file keeps it.
    return answer_of(fcntl(file, F_OFD_SETLK, &range));
}

lock_answer os_lock_file(int file, range_lock kind) {
    constexpr int operation[] = {LOCK_UN, LOCK_SH, LOCK_EX};
    return answer_of(flock(file, operation[static_cast<int>(kind)] | LOCK_NB));
}

std::optional<file_status> os_status(int file) { return os_describe(file); }
std::optional<file_status> os_status(const std::string& path) { return os_describe(path); }

bool os_delete_file(const std::string& path) { return unlink(path.c_str()) == 0; }

// A folder that can't be read looks like an empty one here; os_read_folder tells them apart.
std::vector<std::string> os_list_folder(const std::string& path) {
    return os_read_folder(path).value_or(std::vector<std::string>());
}

bool os_pipe(int& read_end, int& write_end) {
    int ends[2];
    if (pipe2(ends, O_CLOEXEC) != 0) return false;
    read_end = ends[0];
    write_end = ends[1];
    return true;
}

} // namespace zalvor
