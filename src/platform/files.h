// Files, pipes, folders and child processes. Paths are UTF-8. A call that fails answers -1, false or nothing, and
// os_error() tells why.
#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace zalvor {

int os_error(); // number of the latest failure as APL code sees it (FILE ERROR n)
void os_set_error(int number);
std::string os_error_text(int number);

enum class open_for { reading, writing, both, new_file, replacing }; // the last two write; replacing empties the file
int os_open(const std::string& path, open_for use, unsigned permissions = 0666);
void os_close(int file);
bool os_is_inherited(int file); // it was open when the program started

// One transfer; it may move fewer bytes than asked.
std::ptrdiff_t os_read(int file, void* to, std::size_t bytes);
std::ptrdiff_t os_write(int file, const void* from, std::size_t bytes);
bool os_would_succeed_later(int error); // interrupted, or nothing there yet

enum class seek_from { start, here, end };
std::int64_t os_seek(int file, std::int64_t offset, seek_from from = seek_from::start);
std::int64_t os_bytes_waiting(int file); // in a pipe, socket or terminal
bool os_set_file_size(int file, std::int64_t bytes);
bool os_flush_file(int file);

enum class range_lock { release, shared, exclusive };
enum class lock_answer { granted, held_by_another, failed };
lock_answer os_lock_range(int file, range_lock kind, std::uint64_t offset, std::uint64_t length);

enum class file_kind { regular, folder, character_device, pipe, other };
struct file_status {
    file_kind kind;
    std::uint64_t volume, index; // together they name the file, whatever its paths
    std::int64_t size;
    std::int64_t written; // 100 ns since 1970
};
std::optional<file_status> os_status(int file);
std::optional<file_status> os_status(const std::string& path);

bool os_delete_file(const std::string& path);
std::vector<std::string> os_list_folder(const std::string& path); // names only, without . and ..

bool os_pipe(int& read_end, int& write_end);

// A shell runs the command; descriptors of -1 are the null device. Answers the process, to be waited for.
int os_start_shell(const std::string& command, int input, int output, int errors);
int os_wait_process(int process); // its exit code; 128 + the signal that ended it

} // namespace zalvor
