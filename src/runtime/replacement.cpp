/*
 * Takes a file from begin() through writes to file() up to commit(). For a regular file, begin()
 * opens a new one beside the target, which commit() syncs, closes and renames; a device is opened
 * itself and only closed. The member temporary tells the two ways apart, and what it still names
 * is deleted by the destructor.
 */
#include "runtime/replacement.h"

#include "platform/process.h"

namespace zalvor {

file_replacement::~file_replacement() {
    // Deleting may change the error, and the caller may yet ask why a step failed.
    const int error = os_error();
    if (!temporary.empty()) os_delete_file(temporary);
    os_set_error(error);
}

bool file_replacement::begin(const std::string& path, if_exists existing) {
    rule = existing;
    const auto old = os_describe(path);
    if (old && rule == if_exists::fail) {
        os_set_error(os_err::exists);
        return false;
    }
    if (old && old->kind != file_kind::regular) {
        opened.reset(os_open(path, open_for::writing));
        return bool(opened);
    }
    // No old file is fine only if it is missing, not if it can't be examined.
    if (old ? !os_may_write(path) : os_error() != os_err::missing || path.empty() || path.find('\0') != path.npos)
        return false;
    const auto end = os_follow_links(path);
    if (!end) return false;
    target = *end;
    constexpr unsigned owner_only = 0600;
    if (!create_beside(old ? owner_only : usual_permissions)) return false;
    if (old) os_copy_permissions(opened, *old); // not every file system has any
    return true;
}

bool file_replacement::create_beside(unsigned permissions) {
    const std::string stem = target.substr(0, target.rfind('/') + 1) + ".zalvor-" + std::to_string(os_process_id());
    // Only a name that is taken leads to another attempt; other errors end the search.
    for (unsigned attempt = 0;; ++attempt) {
        const std::string name = stem + '-' + std::to_string(attempt) + ".tmp";
        opened.reset(os_open(name, open_for::new_file, permissions));
        if (opened) temporary = name;
        if (opened || os_error() != os_err::exists) return bool(opened);
    }
}

bool file_replacement::commit() {
    if (temporary.empty()) return os_close(opened.release());
    if (!os_flush_file(opened) || !os_close(opened.release()) || !os_rename(temporary, target, rule)) return false;
    // The name is gone once renamed, so the destructor has nothing to delete even if the folder's
    // sync fails.
    temporary.clear();
    return os_flush_folder_of(target);
}

} // namespace zalvor
