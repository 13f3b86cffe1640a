// Writes a file so that a kill or a full disk leaves the old one or the new one, never a mixture: the new one is made
// beside the old, synced, and renamed. Links are followed, and owner and permissions stay. Where a rename would not do,
// since the file has other names, is in use here, or lies in a folder or belongs to a user that is not ours to change,
// the finished contents are copied over the old, for which there is then room. Meanwhile they have a name of their own,
// the file's with .rescued behind it, which only a kill leaves; the file then begins with zeros, so that nobody takes
// it for whole. A device or a pipe is written as it is. Where a step answers false, os_error() tells why; a replacement
// that is not committed leaves nothing behind.
#pragma once

#include "platform/folders.h"

#include <string>

namespace zalvor {

// Processes that read a file, change it and replace it take turns by a lock on its folder, since a lock on the file
// itself goes with the old one. One that hangs is not waited for long.
open_file lock_folder_of(const std::string& path);

// Somebody may still find something in a file that we can't read. Answers its new name, one that ends in .damaged;
// empty: it stays where it is.
std::string set_damaged_aside(const std::string& path);

// Whether arrays here write straight into the file. Set as soon as there may be any.
inline bool (*file_is_mapped_for_writing)(const file_status& file) = nullptr;

class file_replacement {
  public:
    file_replacement() = default;
    file_replacement(const file_replacement&) = delete;
    ~file_replacement();

    bool begin(const std::string& path, if_exists rule = if_exists::replace); // refuses a read-only file
    bool begin_private(const std::string& path); // for its owner alone; a link there is replaced, not followed
    int file() const { return opened; }
    bool commit();

  private:
    bool create_beside(const std::string& neighbour, unsigned permissions);
    bool create_for(const file_details& old);
    bool name_new_file(const std::string& name);
    bool name_beside_target();
    bool name_for_rescue();
    bool copy_over_target();

    std::string target, temporary; // the new file's own name; empty while it has none
    std::string new_folder;        // which isn't always the target's
    if_exists rule = if_exists::replace;
    bool copied_over = false;
    open_file opened;
};

} // namespace zalvor
