/*
 * Builds a name that ends in 128 random bits, written as 32 hex digits, and opens the file only if
 * nothing has that name yet.
 */
#include "runtime/files/temporary_file.h"

#include "platform/folders.h"
#include "platform/process.h"

#include <cstdio>

namespace zalvor {

temporary_file::temporary_file(std::string_view name, std::string_view extension) {
    std::uint64_t unique[2] = {};
    char digits[2 * 2 * sizeof unique + 1];
    os_random_bytes(unique, sizeof unique);
    std::snprintf(digits, sizeof digits, "%016lx%016lx", unique[0], unique[1]);
    path_ = os_temporary_folder().append("/").append(name).append("_").append(digits).append(extension);
    opened_.reset(os_open(path_, open_for::new_file, owner_only)); // which follows no link
}

temporary_file::~temporary_file() {
    // Without an open file nothing was made here, and whatever has that name isn't ours to delete.
    if (opened_) os_delete_file(path_);
}

} // namespace zalvor
