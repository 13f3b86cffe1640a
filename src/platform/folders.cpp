/*
 * Describes files by name or descriptor and changes names, folders, permissions and times. Paths
 * for system calls go through whole, which turns one with a zero byte into the empty name, so the
 * system refuses it instead of acting on its first part. The copying functions work on an open
 * target, with details that os_describe has gathered or straight from the source. Where the file
 * system lacks an atomic rename or exchange, os_rename and os_exchange fall back on several steps.
 */
#include "platform/folders.h"

#include "platform/fault.h"

#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <dirent.h>
#include <fcntl.h>
#include <filesystem>
#include <pwd.h>
#include <sys/stat.h>
#include <sys/sysmacros.h>
#include <sys/xattr.h>
#include <unistd.h>

namespace zalvor {

namespace {

namespace fs = std::filesystem;

constexpr std::int64_t ticks_per_second = 10'000'000, nanoseconds_per_tick = 100;

// Rounds down even before 1970, since tv_nsec counts forward: -1 s and 500,000,000 ns give
// -5,000,000.
std::int64_t ticks(const statx_timestamp& time) {
    return time.tv_sec * ticks_per_second + time.tv_nsec / nanoseconds_per_tick;
}

// The rest is brought into 0 to 9,999,999, as tv_nsec may not be negative: -5,000,000 has a rest
// of 5,000,000 and gives -1 s and 500,000,000 ns.
timespec from_ticks(std::int64_t time) {
    const std::int64_t rest = (time % ticks_per_second + ticks_per_second) % ticks_per_second;
    return {(time - rest) / ticks_per_second, rest * nanoseconds_per_tick};
}

file_kind kind_of(unsigned mode) {
    switch (mode & S_IFMT) {
    case S_IFREG: return file_kind::regular;
    case S_IFDIR: return file_kind::folder;
    case S_IFCHR: return file_kind::character_device;
    case S_IFBLK: return file_kind::block_device;
    case S_IFLNK: return file_kind::link;
    // Sockets end up here too.
    default: return file_kind::pipe;
    }
}

std::optional<file_details> describe(int base, const char* path, int flags) {
    struct statx s;
    if (statx(base, path, flags, STATX_BASIC_STATS | STATX_BTIME, &s) != 0) return {};
    return file_details{{kind_of(s.stx_mode), makedev(s.stx_dev_major, s.stx_dev_minor), s.stx_ino,
                         std::int64_t(s.stx_size), ticks(s.stx_mtime)},
                        ticks(s.stx_atime),
                        s.stx_mask & STATX_BTIME ? ticks(s.stx_btime) : 0,
                        s.stx_uid,
                        s.stx_gid,
                        s.stx_mode & unsigned(ALLPERMS),
                        s.stx_nlink};
}

// The system would take the part before a zero byte for the whole. No file has the empty name.
const char* whole(const std::string& path) { return path.find('\0') == path.npos ? path.c_str() : ""; }

// std::filesystem reports through its error_code but os_error reads errno, so the number is
// carried over.
std::optional<std::string> unless_failed(const fs::path& path, const std::error_code& error) {
    if (!error) return path.string();
    errno = error.value();
    return {};
}

} // namespace

std::optional<file_details> os_describe(const std::string& path, links last_step) {
    return describe(AT_FDCWD, whole(path), last_step == links::keep ? AT_SYMLINK_NOFOLLOW : 0);
}

// With AT_EMPTY_PATH the empty path means the descriptor itself.
std::optional<file_details> os_describe(int file) { return describe(file, "", AT_EMPTY_PATH); }

std::string os_owner_name(unsigned owner) {
    passwd entry, *found = nullptr;
    char texts[16 * 1024];
    getpwuid_r(owner, &entry, texts, sizeof texts, &found);
    return found ? found->pw_name : "";
}

// AT_EACCESS asks about the effective user, whose rights an open would use, and not the real one.
bool os_may_read(const std::string& path) { return faccessat(AT_FDCWD, whole(path), R_OK, AT_EACCESS) == 0; }
bool os_may_write(const std::string& path) { return faccessat(AT_FDCWD, whole(path), W_OK, AT_EACCESS) == 0; }

bool os_copy_permissions(int file, const file_details& from) {
    constexpr uid_t unchanged = -1;
    unsigned permissions = from.permissions;
    if (fchown(file, from.owner, from.group) != 0) { // nobody is to run it with our rights in place of the owner's
        permissions &= ~S_ISUID;
        if (fchown(file, unchanged, from.group) != 0) permissions &= ~S_ISGID;
    }
    // Comes last, because a change of owner may clear the set-user and set-group bits.
    return fchmod(file, permissions) == 0;
}

void os_copy_attributes(const std::string& from, int file) {
    // Asked twice: first for the length, then for the names, each ended by a zero byte. If the
    // list has grown meanwhile, the second call fails and nothing is copied.
    std::string names(std::size_t(std::max<ssize_t>(listxattr(whole(from), nullptr, 0), 0)), '\0');
    names.resize(std::size_t(std::max<ssize_t>(listxattr(whole(from), names.data(), names.size()), 0)));
    for (const char* name = names.data(); name < names.data() + names.size(); name += std::strlen(name) + 1) {
        const ssize_t size = getxattr(whole(from), name, nullptr, 0);
        if (size < 0 || std::string_view(name).starts_with("security.")) continue; // rights of the old contents
        std::string value(std::size_t(size), '\0');
        // A value whose size has changed since it was asked is left out.
        if (getxattr(whole(from), name, value.data(), value.size()) == size)
            fsetxattr(file, name, value.data(), value.size(), 0);
    }
}

bool os_copy_times(int file, const file_details& from) {
    const timespec times[] = {from_ticks(from.accessed), from_ticks(from.written)};
    return futimens(file, times) == 0;
}

bool os_copy_contents(int from, int to, std::uint64_t to_offset, std::uint64_t from_offset) {
    constexpr std::size_t piece_bytes = 1 << 20;
    std::vector<char> piece(piece_bytes);
    for (std::uint64_t done = 0;;) {
        const std::int64_t bytes = os_read_at(from, piece.data(), piece.size(), from_offset + done);
        // 0 is the end of the source and a success: 2.5 MiB usually take three pieces and then
        // this empty read.
        if (bytes <= 0) return bytes == 0;
        if (!os_write_at(to, piece.data(), bytes, to_offset + done)) return false;
        done += bytes;
    }
}

// Moves each read bit down to the run bit of the same class: 0640 has 0440 for reading, which
// becomes 0110, so the result is 0750.
bool os_let_run(int file) {
    constexpr mode_t reading = S_IRUSR | S_IRGRP | S_IROTH;
    constexpr int from_reading_to_running = 2;
    struct stat now;
    return fstat(file, &now) == 0 &&
           fchmod(file, now.st_mode | (now.st_mode & reading) >> from_reading_to_running) == 0;
}

std::optional<std::vector<std::string>> os_read_folder(const std::string& path) {
    DIR* folder = opendir(whole(path));
    if (!folder) return {};
    std::vector<std::string> names;
    // readdir answers null both at the end and on failure, and only errno tells which, so it is
    // cleared before each call.
    for (const dirent* entry; errno = 0, entry = readdir(folder);)
        if (const std::string_view name = entry->d_name; name != "." && name != "..") names.emplace_back(name);
    const int error = errno;
    closedir(folder);
    errno = error;
    if (error) return {};
    return names;
}

bool os_make_folder(const std::string& path) { return mkdir(whole(path), ACCESSPERMS) == 0; }
bool os_remove_folder(const std::string& path) { return rmdir(whole(path)) == 0; }

bool os_flush_folder_of(const std::string& path) {
    const fs::path folder = fs::path(path).parent_path();
    const open_file opened(os_open(folder.empty() ? "." : folder, open_for::reading));
    if (!opened) return errno == EACCES;             // one that may only be written to cannot be synced
    return os_flush_file(opened) || errno == EINVAL; // some file systems have no such thing
}

bool os_rename(const std::string& from, const std::string& to, if_exists rule) {
    if (os_fault_at(disk_step::rename) == fault::fail) return false;
    if (rule == if_exists::replace) return rename(whole(from), whole(to)) == 0;
    if (renameat2(AT_FDCWD, whole(from), AT_FDCWD, whole(to), RENAME_NOREPLACE) == 0) return true;
    // EINVAL is the answer of a file system that doesn't know the flag; other errors, EEXIST among
    // them, are final.
    if (errno != EINVAL) return false;
    // The file system cannot test and rename in one step. A second name for the file does as well.
    if (link(whole(from), whole(to)) == 0) return unlink(whole(from)) == 0;
    // Reached also where hard links aren't supported. Links are kept, so that one leading nowhere
    // still counts as a name that is taken.
    if (!os_describe(to, links::keep)) return rename(whole(from), whole(to)) == 0;
    errno = EEXIST;
    return false;
}

bool os_exchange(const std::string& one, const std::string& other) {
    if (renameat2(AT_FDCWD, whole(one), AT_FDCWD, whole(other), RENAME_EXCHANGE) == 0) return true;
    if (errno != EINVAL) return false;
    const std::string meanwhile = one + '~'; // the file system cannot do it in one step
    if (!os_rename(other, meanwhile, if_exists::fail)) return false;
    const bool taken = os_rename(one, other, if_exists::fail);
    // Finishes the exchange or undoes it. With A and B, B has become A~ and A has become B, so A~
    // becomes A; if the second rename failed, A~ goes back to B.
    os_rename(meanwhile, taken ? one : other, if_exists::fail);
    return taken;
}

std::optional<std::string> os_read_link(const std::string& path) {
    std::error_code error;
    return unless_failed(fs::read_symlink(whole(path), error), error);
}

bool os_make_link(const std::string& path, const std::string& target) {
    return symlink(whole(target), whole(path)) == 0;
}

std::optional<std::string> os_follow_links(const std::string& path) {
    constexpr int longest_chain = 40;
    fs::path end = path;
    for (int followed = 0; followed < longest_chain; ++followed) {
        const auto target = os_read_link(end);
        // Not a link, or nothing there: the chain ends.
        if (!target) return end.string();
        // A relative target counts from the folder of the link: /a/b with ../c leads to /a/../c.
        // An absolute one replaces the path.
        end = end.parent_path() / *target;
    }
    errno = ELOOP;
    return {};
}

std::optional<std::string> os_current_folder() {
    std::error_code error;
    return unless_failed(fs::current_path(error), error);
}

std::optional<std::string> os_full_path(const std::string& path) {
    const auto base = path.starts_with('/') ? "/" : os_current_folder();
    if (!base) return {};
    std::string full = (fs::path(*base) / path).lexically_normal();
    // Normalizing /a/b/.. leaves /a/, with a slash that the caller didn't write. The root keeps
    // its own.
    if (full.size() > 1 && full.ends_with('/') && !path.empty() && !path.ends_with('/')) full.pop_back();
    return full;
}

std::string os_temporary_folder() {
    const char* chosen = std::getenv("TMPDIR");
    // An empty TMPDIR counts as unset.
    return chosen && *chosen ? chosen : P_tmpdir;
}

} // namespace zalvor
