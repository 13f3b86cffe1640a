// A claim is a few shared locks, one for each thing that it says. They lie on the file itself, far behind its end, so
// that nobody can make them who may not open the file.
#include "platform/sharing.h"

#include <fcntl.h>

namespace zalvor {

namespace {

enum mark : unsigned { reads, writes, denies_reading, denies_writing, marks };

static_assert(os_claims_place + marks <= INT64_MAX);

bool marked_by_another(int board, std::uint64_t place) {
    struct flock range = {};
    range.l_type = F_WRLCK;
    range.l_start = static_cast<off_t>(place);
    range.l_len = 1;
    // Length 0 means a lock without an end: somebody has locked the whole file, which is no claim.
    return fcntl(board, F_OFD_GETLK, &range) == 0 && range.l_type != F_UNLCK && range.l_len != 0;
}

} // namespace

// Each marks before it looks, so of two that come at once at least one sees the other.
std::optional<open_file> os_claim_file(int file, file_uses own, file_uses denied) {
    const struct {
        bool said;
        mark ours, opposite;
    } statements[] = {{own.reading, reads, denies_reading},
                      {own.writing, writes, denies_writing},
                      {denied.reading, denies_reading, reads},
                      {denied.writing, denies_writing, writes}};
    open_file board(os_open(os_path_of_open(file), open_for::reading)); // a shared lock needs one for reading
    for (const auto& [said, ours, opposite] : statements) {
        if (!said || !board) continue;
        os_lock_range(board, range_lock::shared, os_claims_place + ours, 1);
        if (marked_by_another(board, os_claims_place + opposite)) return {};
    }
    return board;
}

} // namespace zalvor
