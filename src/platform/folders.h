// Files and folders by name: what is known of them, and changes that need no open file. Paths are bytes without a zero.
// A call that fails answers false or nothing, and os_error() tells why.
#pragma once

#include "platform/files.h"

namespace zalvor {

enum class links { follow, keep };

struct file_details : file_status {
    std::int64_t accessed, created; // like `written`; `created` is 0 where the file system doesn't record it
    unsigned owner, group, permissions;
    unsigned names; // hard links
};
std::optional<file_details> os_describe(const std::string& path, links last_step = links::follow);
std::optional<file_details> os_describe(int file);
std::string os_owner_name(unsigned owner); // empty when it cannot be told
bool os_may_read(const std::string& path);
bool os_may_write(const std::string& path);

bool os_copy_permissions(int file, const file_details& from); // and owner and group, as far as that is allowed
void os_copy_attributes(const std::string& from, int file);   // extended ones, such as its access control list
bool os_copy_times(int file, const file_details& from);
// Copies from from_offset up to the end of `from`.
bool os_copy_contents(int from, int to, std::uint64_t to_offset = 0, std::uint64_t from_offset = 0);
bool os_let_run(int file); // as a program, by all who may read it

std::optional<std::vector<std::string>> os_read_folder(const std::string& path); // names only, without . and ..
bool os_make_folder(const std::string& path);
bool os_remove_folder(const std::string& path);
bool os_flush_folder_of(const std::string& path); // a new or changed name is on the disk only after this

enum class if_exists { fail, replace };
bool os_rename(const std::string& from, const std::string& to, if_exists rule);
bool os_exchange(const std::string& one, const std::string& other); // each gets the other's name

std::optional<std::string> os_read_link(const std::string& path);
bool os_make_link(const std::string& path, const std::string& target);
std::optional<std::string> os_follow_links(const std::string& path); // of the last step; the end need not exist

std::optional<std::string> os_current_folder();
// From the root, without "." and ".."; links stay. A final "/" stays too.
std::optional<std::string> os_full_path(const std::string& path);
std::string os_temporary_folder();

} // namespace zalvor
