// Files, pipes and folders. Paths are UTF-8. A call that fails answers -1, false or nothing, and
// os_error() tells why.
#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <utility>
#include <vector>

namespace zalvor {

int os_error(); // number of the latest failure as APL code sees it (FILE ERROR n)
void os_set_error(int number);
std::string os_error_text(int number);
namespace os_err { // the numbers that os_error() gives: above 34 some are not those of errno
enum number : int {
    not_permitted = 1,
    missing = 2,
    input_output = 5,
    no_such_address = 6,
    try_again = 11,
    no_memory = 12,
    denied = 13,
    exists = 17,
    other_volume = 18,
    no_such_device = 19,
    not_a_folder = 20,
    is_a_folder = 21,
    invalid = 22,
    system_files_used_up = 23,
    process_files_used_up = 24,
    wrong_device = 25,
    too_large = 27,
    no_space = 28,
    read_only_volume = 30,
    too_many_links = 31,
    deadlock = 36,
    name_too_long = 38,
    no_locks = 39,
    not_supported = 95,
    link_loop = 114,
    over_quota = 122,
};
} // namespace os_err

enum class open_for {
    reading,
    writing,
    both,
    new_file,  // both; the file must not exist
    replacing, // both; the file is made or emptied
    emptying,  // writing; the file is made or emptied
    appending, // writing, always at the end; the file is made if need be
};
constexpr unsigned usual_permissions = 0666;
constexpr unsigned owner_only = 0600;
int os_open(const std::string& path, open_for use, unsigned permissions = usual_permissions);
std::string os_path_of_open(int file);        // leads to the file, whatever has become of its names
int os_open_private(const std::string& path); // a new file for its owner alone, in place of any file or link there
// A new file that goes with its descriptor unless it gets a name. -1 also where the file system has no such thing.
int os_open_unnamed(const std::string& folder, unsigned permissions);
bool os_name_file(int unnamed, const std::string& path); // which must be free
bool os_reserve_room(int file, std::int64_t bytes); // the disk has room for that size. Not all can tell: not_supported
bool os_close(int file);        // false: something written earlier has not arrived. The file is closed even so
bool os_is_inherited(int file); // it was open when the program started

// A descriptor that is closed when its owner goes; that leaves os_error() as it was.
class open_file {
  public:
    explicit open_file(int descriptor = -1) : file(descriptor) {}
    open_file(open_file&& other) noexcept : file(other.release()) {}
    open_file& operator=(open_file&& other) noexcept {
        reset(other.release());
        return *this;
    }
    ~open_file() { reset(); }
    operator int() const { return file; }
    explicit operator bool() const { return file >= 0; }
    int release() { return std::exchange(file, -1); }
    void reset(int descriptor = -1);

  private:
    int file;
};

// One transfer; it may move fewer bytes than asked.
std::ptrdiff_t os_read(int file, void* to, std::size_t bytes);
std::ptrdiff_t os_write(int file, const void* from, std::size_t bytes);
bool os_would_succeed_later(int error); // interrupted, or nothing there yet

// Whole transfers at a given place; the file's position stays.
std::int64_t os_read_at(int file, void* to, std::size_t bytes, std::uint64_t offset); // fewer at the end of the file
bool os_write_at(int file, const void* from, std::size_t bytes, std::uint64_t offset);
// Behind what others may be writing to the file at the same moment; all of it or nothing. The position is its end then.
bool os_append(int file, const void* from, std::size_t bytes);

enum class seek_from { start, here, end };
std::int64_t os_seek(int file, std::int64_t offset, seek_from from = seek_from::start);
std::int64_t os_bytes_waiting(int file); // in a pipe, socket or terminal
bool os_set_file_size(int file, std::int64_t bytes);
bool os_flush_file(int file);
bool os_flush_data(int file); // contents and size, but not the times

enum class range_lock { release, shared, exclusive };
enum class lock_answer { granted, held_by_another, failed };
// Locks are advisory and belong to the open file. A length of 0 reaches to the end, however far the file grows.
lock_answer os_lock_range(int file, range_lock kind, std::uint64_t offset, std::uint64_t length);
lock_answer os_lock_file(int file, range_lock kind); // apart from the locks on ranges

enum class file_kind { regular, folder, character_device, block_device, pipe, link };
struct file_status {
    file_kind kind;
    std::uint64_t volume, index; // together they name the file, whatever its paths
    std::int64_t size;
    std::int64_t written; // 100 ns since 1970

    bool operator==(const file_status&) const = default;
    bool same_file(const file_status& other) const { return volume == other.volume && index == other.index; }
};
std::optional<file_status> os_status(int file);
std::optional<file_status> os_status(const std::string& path);

bool os_delete_file(const std::string& path);
std::vector<std::string> os_list_folder(const std::string& path); // names only, without . and ..

bool os_pipe(int& read_end, int& write_end);

} // namespace zalvor
