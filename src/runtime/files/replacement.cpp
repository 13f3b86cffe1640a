/*
 * Writes a new version of a file beside the old one and puts it in place only on commit, so that a
 * failure before that leaves the old one as it was. begin or begin_private opens the new file, the
 * caller fills it, and commit renames it over the target. Where a rename would lose something,
 * such as other names or the owner, commit copies the contents into the old file instead.
 * `temporary` names what the destructor has to delete; it is empty while the new file has no name
 * or must stay.
 */
#include "runtime/files/replacement.h"

#include "platform/process.h"
#include "platform/stream.h"
#include "runtime/files/native_ties.h"

#include <algorithm>

namespace zalvor {

namespace {

// Without a slash npos + 1 is 0, so the whole path is the leaf and the folder is empty; "a/b"
// gives 2 and "a/".
std::size_t leaf_of(const std::string& path) { return path.rfind('/') + 1; }
std::string folder_of(const std::string& path) { return path.substr(0, leaf_of(path)); }

// Whoever makes a file holds a lock on it. One that nobody holds was left behind by a kill. In a folder for all users
// something else may lie there, on which one would wait for ever.
bool remove_if_left_behind(const std::string& name) {
    if (const auto found = os_describe(name, links::keep); !found || found->kind != file_kind::regular) return false;
    const open_file file(os_open(name, open_for::reading));
    // Between opening and locking, the maker may have renamed the file and another may have taken
    // the name, so the name is checked again under the lock.
    return file && os_lock_file(file, range_lock::exclusive) == lock_answer::granted && nf_still_named(file, name) &&
           os_delete_file(name);
}

// Calls `make` with names in the folder until one is free.
std::string first_free_name(const std::string& folder, auto make) {
    for (unsigned number = 0;;) {
        const std::string name = folder + ".zalvor-" + std::to_string(number) + ".tmp";
        if (make(name)) return name;
        if (os_error() != os_err::exists) return {};
        // After a removal the same number is tried again, since its name is now free.
        if (!remove_if_left_behind(name)) ++number;
    }
}

// Ties, mapped arrays and redirected output would go on in the old file.
bool is_in_use_here(const file_status& file) {
    const auto is_it = [&](int descriptor) {
        const auto status = descriptor >= 0 ? os_status(descriptor) : std::nullopt;
        return status && status->same_file(file);
    };
    return is_it(standard_output) || is_it(standard_error) ||
           (file_is_mapped_for_writing && file_is_mapped_for_writing(file)) ||
           std::ranges::any_of(nf_tie_table, is_it, &nf_tie_record::file);
}

} // namespace

open_file lock_folder_of(const std::string& path) {
    constexpr int attempts = 1000;
    constexpr double pause = 0.005;
    open_file folder(os_open(folder_of(path) + '.', open_for::reading));
    // Waits at most 1000 times 0.005 s, about 5 s, and then returns the folder without the lock.
    for (int i = 0; i < attempts && os_lock_file(folder, range_lock::exclusive) == lock_answer::held_by_another; ++i)
        os_wait_readable({}, pause);
    return folder;
}

std::string set_damaged_aside(const std::string& path) {
    std::string kept = path + ".damaged";
    for (int number = 2; os_status(kept); ++number) kept = path + ".damaged" + std::to_string(number);
    // The rename refuses an existing name, so a file that appeared since the loop is not
    // overwritten; the answer is then empty.
    return os_rename(path, kept, if_exists::fail) ? kept : std::string();
}

file_replacement::~file_replacement() {
    // Deleting may change os_error(), which the caller may still want to report after a failed
    // commit.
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
        // A device or pipe cannot be replaced, so it is written directly. `target` stays empty, by
        // which commit knows that it has only to close.
        opened.reset(os_open(path, open_for::writing));
        return bool(opened);
    }
    // A rename needs rights to the folder only, so the right to write the old file is asked for
    // here. Without an old file, `missing` is the only error that lets a new one be made.
    if (old ? !os_may_write(path) : os_error() != os_err::missing || path.empty() || path.find('\0') != path.npos)
        return false;
    // The end of the links becomes the target; a rename over the link itself would replace the
    // link and leave its file unchanged.
    const auto end = os_follow_links(path);
    if (!end) return false;
    target = *end;
    return old ? create_for(*old) : create_beside(target, usual_permissions);
}

bool file_replacement::begin_private(const std::string& path) {
    // Here links are not followed: a link at `path` is itself replaced, and the file it leads to
    // stays untouched.
    const auto old = os_describe(path, links::keep);
    if (old && old->kind != file_kind::regular && old->kind != file_kind::link) {
        os_set_error(os_err::exists);
        return false;
    }
    target = path;
    return create_beside(target, owner_only);
}

bool file_replacement::create_for(const file_details& old) {
    // A rename would leave the file's other names, and whoever has it open here, with the old
    // contents.
    copied_over = old.names > 1 || is_in_use_here(old);
    if (!create_beside(target, owner_only)) {
        if (os_error() != os_err::denied) return false;
        copied_over = true;
        // The slash makes folder_of keep the whole path. From the temporary folder the contents
        // are always copied, as a folder that lets nobody create files allows no rename into it
        // either.
        return create_beside(os_temporary_folder() + '/', owner_only);
    }
    os_copy_permissions(opened, old); // not every file system has any
    os_copy_attributes(target, opened);
    const auto made = os_describe(opened);
    // If the new file could not get the old owner and group, copying into the old file keeps them.
    copied_over = copied_over || !made || made->owner != old.owner || made->group != old.group;
    return true;
}

// Without a name nothing of it stays after a kill, but not every file system has such files.
bool file_replacement::create_beside(const std::string& neighbour, unsigned permissions) {
    new_folder = folder_of(neighbour);
    opened.reset(os_open_unnamed(new_folder.empty() ? "." : new_folder, permissions));
    if (!opened)
        temporary = first_free_name(new_folder, [&](const std::string& name) {
            opened.reset(os_open(name, open_for::new_file, permissions));
            if (!opened) return false;
            // The lock tells other processes that the file is in use. One of them may have deleted
            // it just before, hence the check of the name; `exists` then makes first_free_name go
            // on.
            os_lock_file(opened, range_lock::exclusive);
            if (nf_still_named(opened, name)) return true;
            os_set_error(os_err::exists); // somebody took it for left behind
            return false;
        });
    else
        os_lock_file(opened, range_lock::exclusive);
    return bool(opened);
}

bool file_replacement::name_new_file(const std::string& name) {
    return temporary.empty() ? os_name_file(opened, name) : os_rename(temporary, name, if_exists::fail);
}

bool file_replacement::name_beside_target() {
    if (temporary.empty())
        temporary = first_free_name(new_folder, [this](const std::string& name) { return name_new_file(name); });
    return !temporary.empty();
}

bool file_replacement::name_for_rescue() {
    const std::string wanted = new_folder + target.substr(leaf_of(target)) + ".rescued";
    std::string name = wanted;
    // Tries "x.rescued", then "x.rescued2" and so on, while the names are taken. They lie in the
    // folder of the new file, which may be the temporary one.
    for (int number = 2; !name_new_file(name); name = wanted + std::to_string(number++))
        if (os_error() != os_err::exists) return false;
    temporary = name;
    return os_flush_file(opened) && os_flush_folder_of(name);
}

bool file_replacement::copy_over_target() {
    const auto made = os_status(opened);
    const open_file old(os_open(target, open_for::writing));
    const auto before = os_status(old);
    if (!made || !before) return false;
    const auto make_room = [&] { // where none can be reserved, by writing what makes the file longer
        return os_reserve_room(old, made->size) ||
               (os_error() == os_err::not_supported && os_copy_contents(opened, old, before->size, before->size) &&
                os_flush_data(old));
    };
    // Both the complete copy and the room for it must be there before old contents are
    // overwritten. If not, the old file gets its former length back.
    if (!name_for_rescue() || !make_room()) {
        const int reason = os_error();
        os_set_file_size(old, before->size);
        os_set_error(reason);
        return false;
    }
    char start[64];
    constexpr char nothing_yet[sizeof start] = {};
    const std::int64_t bytes = os_read_at(opened, start, sizeof start, 0);
    if (bytes < 0) return false;
    // With the name cleared, the destructor leaves the rescued copy alone, the one complete
    // version while the target is half written.
    std::string rescued = std::exchange(temporary, {}); // stays if anything fails from here on
    // For 1000 bytes, 0 to 63 are zeroed, 64 to 999 copied, the length set, and 0 to 63 written
    // last. The flushes keep this order on disk, so a target that was cut off midway begins with
    // zeros and does not pass for a whole file.
    if (!os_write_at(old, nothing_yet, bytes, 0) || !os_flush_data(old) ||
        !os_copy_contents(opened, old, bytes, bytes) || !os_set_file_size(old, made->size) || !os_flush_data(old) ||
        !os_write_at(old, start, bytes, 0) || !os_flush_file(old))
        return false;
    // The target is complete, so the destructor may delete the copy.
    temporary = std::move(rescued);
    return true;
}

bool file_replacement::commit() {
    if (target.empty()) return os_close(opened.release());
    if (copied_over) return copy_over_target();
    // The contents must be on disk before the rename, or a crash could leave the target's name on
    // an incomplete file.
    if (!os_flush_file(opened) || !name_beside_target()) return false;
    if (!os_rename(temporary, target, rule)) return false;
    // The name is no longer ours: another process may use it next, and the destructor would delete
    // that file.
    temporary.clear();
    return os_close(opened.release()) && os_flush_folder_of(target);
}

} // namespace zalvor
