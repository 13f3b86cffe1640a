// A new file in the folder for temporary files, which all users share: for its owner alone, under a name that nobody
// can foresee. It is deleted with this object.
#pragma once

#include "platform/files.h"

namespace zalvor {

class temporary_file {
  public:
    temporary_file(std::string_view name, std::string_view extension); // the name's start
    temporary_file(const temporary_file&) = delete;
    ~temporary_file();

    explicit operator bool() const { return bool(opened_); } // false: it could not be made; os_error() tells why
    int file() const { return opened_; }
    const std::string& path() const { return path_; }

  private:
    std::string path_;
    open_file opened_;
};

} // namespace zalvor
