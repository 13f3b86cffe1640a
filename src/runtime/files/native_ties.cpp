/*
 * Keeps the tied files in a fixed table and moves data between them and the caller. Seekable files
 * are read and written at the position in their record, others as streams that can be interrupted.
 * Before a write the access is checked, then whether earlier data was lost, and then the file is
 * marked for flushing. Failures set or keep os_error(), from which nf_signal chooses the APL
 * error.
 */
#include "runtime/files/native_ties.h"

#include "codes/messages/file_messages.h"
#include "platform/process.h"
#include "runtime/files/file_io.h"

#include <algorithm>

namespace zalvor {

namespace {

std::int64_t read_stream(int file, char* to, std::size_t bytes, void (*meet_interrupt)()) {
    std::size_t done = 0;
    while (done < bytes) {
        meet_interrupt();
        // Any answer but 0, the place of `file` in the list, leads back to meet_interrupt. The
        // event is cleared before that, so an interrupt that comes later sets it anew and is not
        // lost.
        if (os_wait_readable(std::array{file, os_interrupt_event()}) != 0) {
            os_event_clear(os_interrupt_event());
            continue;
        }
        const auto count = os_read(file, to + done, bytes - done);
        if (count == 0) break;
        if (count < 0 && !os_would_succeed_later(os_error())) return -1;
        if (count > 0) done += std::size_t(count);
    }
    return std::int64_t(done);
}

void begin_to_write(const nf_tie_record& tie) {
    nf_require_more_than(open_for::reading, tie, why::unable_to_write_to_file);
    nf_require_arrived(tie);
    // Marked before the transfer, so that what a failing write did get through is flushed, too.
    nf_mark_dirty(tie.file);
}

// What a failed write has added to the end of the file is taken away again.
std::int64_t write_or_undo(const nf_tie_record& tie, const void* from, std::int64_t bytes) {
    // With a size of 100, 50 bytes at position 90 may fail when the file has grown to 120, and it
    // is cut back to 100. Beyond 140 the growth cannot be this write's alone, and the file is left
    // as it is. Bytes overwritten below the old end are not restored.
    const std::int64_t old_size = nf_size(tie.file);
    if (os_write_at(tie.file, from, std::size_t(bytes), tie.position)) return bytes;
    // The calls that follow may set an error of their own, but the caller is to report the
    // write's.
    const int reason = os_error();
    const std::int64_t size = nf_size(tie.file);
    if (old_size >= 0 && size > old_size && size <= tie.position + bytes) os_set_file_size(tie.file, old_size);
    os_set_error(reason);
    return -1;
}

} // namespace

std::array<nf_tie_record, nf_tie_slots> nf_tie_table;

nf_tie_record* nf_look_up(std::int64_t number) {
    const auto found = std::ranges::find(nf_tie_table, number, &nf_tie_record::number);
    // Free slots have the number 0, so a search for 0 would find one of them.
    return number == 0 || found == nf_tie_table.end() ? nullptr : found;
}

nf_tie_record& nf_find_slot(std::int64_t number) {
    nf_tie_record* const tie = nf_look_up(number);
    if (!tie) err_signal(err::file_tie, why::native_tie_number_not_in_use);
    return *tie;
}

nf_tie_record& nf_same_tie(std::uint64_t identity) {
    const auto found = std::ranges::find(nf_tie_table, identity, &nf_tie_record::identity);
    if (identity == 0 || found == nf_tie_table.end()) err_signal(err::file_tie, why::native_tie_number_not_in_use);
    return *found;
}

std::uint64_t nf_new_tie_identity() {
    // Starting from the clock sets a later session's identities apart from those that were saved
    // earlier, as long as the clock is not set back.
    static std::uint64_t latest = os_system_time();
    return ++latest;
}

void nf_require_more_than(open_for only_use, const nf_tie_record& tie, std::uint32_t message) {
    if (tie.access != only_use) return;
    // No system call has failed here, so the error is set by hand; nf_errno_error makes a file
    // access error of it.
    os_set_error(os_err::denied);
    nf_signal(nf_group::transfer, message, tie.name);
}

void nf_require_arrived(const nf_tie_record& tie) {
    if (!nf_has_arrived(tie.file)) nf_signal(nf_group::transfer, why::unable_to_write_to_file, tie.name);
}

void nf_close_slot(nf_tie_record& tie) {
    // The slot is free before anything can fail, so an error does not leave a half-closed tie
    // behind. The copy still has the name for the message.
    const nf_tie_record closed = std::exchange(tie, {});
    if (!nf_close(closed.file)) nf_signal(nf_group::transfer, why::unable_to_write_to_file, closed.name);
}

std::int64_t nf_file_size(const nf_tie_record& tie) {
    const std::int64_t size = nf_size(tie.file);
    if (size >= 0) return size;
    // nf_size also fails for a file whose status can be read but which cannot tell what waits in
    // it. Only a missing status is an error.
    if (!os_status(tie.file)) nf_signal(nf_group::name, why::native_file_status_not_read, tie.name);
    return 0; // a device
}

void nf_seek(nf_tie_record& tie, std::int64_t offset) {
    // This also lets a pipe pass when it is asked for the position it has.
    if (offset == tie.position) return;
    // A seekable file is read and written at `position`. Any other is moved there now, and a pipe refuses.
    if (!tie.seekable && os_seek(tie.file, offset) < 0)
        nf_signal(nf_group::transfer, why::native_file_not_positioned, tie.name);
    tie.position = offset;
}

void nf_seek_end(nf_tie_record& tie) {
    if (tie.seekable) tie.position = nf_file_size(tie);
}

std::size_t nf_read(nf_tie_record& tie, void* to, std::size_t bytes, void (*meet_interrupt)()) {
    nf_require_more_than(open_for::writing, tie, why::native_file_read_error);
    const std::int64_t count = tie.seekable ? os_read_at(tie.file, to, bytes, tie.position)
                                            : read_stream(tie.file, static_cast<char*>(to), bytes, meet_interrupt);
    if (count < 0) nf_signal(nf_group::transfer, why::native_file_read_error, tie.name);
    if (tie.seekable) tie.position += count;
    return std::size_t(count);
}

void nf_write(nf_tie_record& tie, const void* from, std::size_t bytes, void (*meet_interrupt)()) {
    begin_to_write(tie);
    const auto wanted = std::int64_t(bytes);
    const std::int64_t count =
        tie.seekable ? write_or_undo(tie, from, wanted) : nf_write_all(tie.file, from, bytes, meet_interrupt);
    if (count < 0) nf_signal(nf_group::transfer, why::unable_to_write_to_file, tie.name);
    // Moved before the error below, so that the position counts what was written. A short count
    // comes only from nf_write_all, since write_or_undo gives everything or -1.
    tie.position += count;
    if (count < wanted) nf_signal(err::file_system_no_space, why::unable_to_write_to_file, tie.name);
}

void nf_append(nf_tie_record& tie, const void* from, std::size_t bytes, void (*meet_interrupt)()) {
    // Appending nothing only moves the position: the access is not checked and the file not
    // marked.
    if (bytes == 0) return nf_seek_end(tie);
    if (!tie.seekable) return nf_write(tie, from, bytes, meet_interrupt);
    begin_to_write(tie);
    if (!os_append(tie.file, from, bytes)) nf_signal(nf_group::transfer, why::unable_to_write_to_file, tie.name);
    // Asked of the system, since adding `bytes` to a size read earlier would be wrong if another
    // process had appended in between.
    tie.position = os_seek(tie.file, 0, seek_from::here);
}

bool nf_still_named(int file, const std::string& path) {
    const auto opened = os_status(file), named = os_status(path);
    if (!opened || !named) return false;
    // Set only when both were found; if either status fails, that call's own error stays.
    os_set_error(os_err::missing); // for the caller to tell, if the name is another file's
    return opened->same_file(*named);
}

std::uint32_t nf_errno_error(int code, nf_group group) {
    using namespace os_err;
    // The group matters only for the first block: `missing` is a file name error when a name is
    // looked up and a file access error in a transfer.
    switch (code) {
    case missing:
    case no_such_address:
    case exists:
    case other_volume:
    case no_such_device:
    case not_a_folder:
    case is_a_folder:
    case invalid:
    case wrong_device:
    case name_too_long:
    case link_loop: return group == nf_group::name ? err::file_name : err::file_access;
    case input_output:
    case deadlock: return err::file_system;
    case no_memory:
    case system_files_used_up:
    case process_files_used_up:
    case too_many_links:
    case no_locks: return err::file_system_ties_used_up;
    case too_large:
    case no_space:
    case over_quota: return err::file_full;
    default: return err::file_access;
    }
}

std::uint64_t nf_os_error_extra() {
    constexpr std::uint64_t of_the_system = 1;
    // The error stands in the upper 32 bits: error 2 gives 2 * 2^32 + 1 = 8589934593.
    return of_the_system | std::uint64_t(os_error()) << 32;
}

void nf_signal(std::uint32_t error, std::uint32_t message, std::u32string_view name, source_place where) {
    // Taken before the name is converted, as that allocates memory and might change os_error().
    const std::uint64_t extra = nf_os_error_extra();
    err_signal(error, message, nf_name_text(name), extra, where);
}

void nf_signal(nf_group group, std::uint32_t message, std::u32string_view name, source_place where) {
    nf_signal(nf_errno_error(os_error(), group), message, name, where);
}

} // namespace zalvor
