// Writes a file so that a kill or a full disk leaves the old one or the new one, never a mixture: the new one is made
// beside the old, synced, and renamed. Links are followed and the permissions stay. A device or a pipe is written as it
// is. Where a step answers false, os_error() tells why; a replacement that is not committed leaves nothing behind.
#pragma once

#include "platform/folders.h"

#include <string>

namespace zalvor {

class file_replacement {
  public:
    file_replacement() = default;
    file_replacement(const file_replacement&) = delete;
    ~file_replacement();

    bool begin(const std::string& path, if_exists rule = if_exists::replace); // refuses a read-only file
    int file() const { return opened; }
    bool commit();

  private:
    bool create_beside(unsigned permissions);

    std::string target, temporary;
    if_exists rule = if_exists::replace;
    open_file opened;
};

} // namespace zalvor
