// Who may do what with a component file: its owner, and those whom its access matrix names. User 0 may do everything.
// These are rules among programs that keep them; what guards a file against others is its permissions.
#pragma once

#include "files/component/engine/cf_lock.h"

namespace zalvor {

enum class cf_access : std::uint32_t {
    read = 1,
    tie_exclusively = 2,
    erase = 4,
    append = 8,
    replace = 16,
    drop = 32,
    rename = 128,
    read_information = 512,
    resize = 1024,
    hold = 2048,
    read_matrix = 4096,
    set_matrix = 8192, // and properties
    history = 16384,
    copy = read | read_information | read_matrix,
    anything = ~0u, // any one permission will do
};

std::uint32_t cf_user_number(); // of the process
std::uint32_t cf_owner(const cf_tie_record& f);
cf_stamp cf_time_now(); // with the user in whose name this thread acts

void cf_check_access(cf_tie_record& f, cf_access wanted, std::int32_t passnumber); // under a lock

// A tie as a right argument names it.
struct cf_request {
    cf_tie_record& f;
    std::int32_t passnumber = 0;
    std::int64_t item = 0; // a component number or a count, where the form has one
};

// The lock for an operation that the caller is allowed.
struct cf_permit : cf_lock {
    cf_permit(const cf_request& request, cf_lock_mode mode, cf_access wanted) : cf_lock(request.f, mode) {
        cf_check_access(request.f, wanted, request.passnumber);
    }
};

inline void cf_require_access(const cf_request& request, cf_access wanted) {
    const cf_permit permit(request, cf_lock_mode::look, wanted);
}

void cf_release_holds();
bool cf_any_held();

} // namespace zalvor
