// A claim is a few shared locks, one for each thing that it says. On the file itself they would be in the way of those
// who lock all of it, so they lie on the root folder, at a place that follows from the file's identity.
#include "platform/sharing.h"

#include <fcntl.h>

namespace zalvor {

namespace {

enum mark : unsigned { reads, writes, denies_reading, denies_writing, marks };

std::uint64_t first_mark_of(const file_status& file) {
    constexpr std::uint64_t scatter = 0x9E3779B97F4A7C15, places = INT64_MAX / marks;
    return (file.volume * scatter + file.index) % places * marks;
}

bool marked_by_another(int board, std::uint64_t place) {
    struct flock range = {};
    range.l_type = F_WRLCK;
    range.l_start = static_cast<off_t>(place);
    range.l_len = 1;
    return fcntl(board, F_OFD_GETLK, &range) == 0 && range.l_type != F_UNLCK && range.l_len != 0;
}

} // namespace

// Each marks before it looks, so of two that come at once at least one sees the other.
std::optional<open_file> os_claim_file(const file_status& file, file_uses own, file_uses denied) {
    const struct {
        bool said;
        mark ours, opposite;
    } statements[] = {{own.reading, reads, denies_reading},
                      {own.writing, writes, denies_writing},
                      {denied.reading, denies_reading, reads},
                      {denied.writing, denies_writing, writes}};
    open_file board(os_open("/", open_for::reading));
    const std::uint64_t first = first_mark_of(file);
    for (const auto& [said, ours, opposite] : statements) {
        if (!said || !board) continue;
        os_lock_range(board, range_lock::shared, first + ours, 1);
        if (marked_by_another(board, first + opposite)) return {};
    }
    return board;
}

} // namespace zalvor
