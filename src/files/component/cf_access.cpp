/*
 * Decides what a user may do with a tied component file, and lets a session hold files against
 * others. cf_check_access compares passnumbers and then the codes that permission_of finds in the
 * file's access matrix; the tie remembers them until the matrix's version or the user changes. The
 * user is the number from the settings, or a substitute set for the running thread. A hold is a
 * lock on one byte of each shared file: sysfn_fhold gives up the former holds and then tries for
 * all files together, again and again until it has them.
 */
#include "files/component/cf_access.h"

#include "codes/messages/component_messages.h"
#include "core/threads/scheduler.h"
#include "files/component/cf_arguments.h"
#include "files/component/cf_ties.h"
#include "files/component/engine/cf_block.h"
#include "files/component/engine/cf_journal.h"
#include "files/component/qfile.h"
#include "files/component/quadxt.h"
#include "files/file_results.h"
#include "platform/process.h"
#include "runtime/settings/settings.h"
#include "spaces/thread.h"

#include <algorithm>

namespace zalvor {

namespace {

constexpr unsigned matrix_columns = 3;
// matrix_argument copies whole rows into the data of an int32 matrix, so the fields must be three
// 32-bit numbers in the order of the columns.
struct matrix_row {
    std::int32_t user, codes, passnumber;
};

std::uint32_t substitute_user() { return std::uint32_t(thr_running()->substitute_user); }

std::vector<matrix_row> rows_of(slot& matrix, std::uint32_t message) {
    local_acc in(matrix, value_type::int32, message);
    // A vector of three items makes one row, a matrix of six items two.
    std::vector<matrix_row> rows(in.count / matrix_columns);
    for (matrix_row& row : rows)
        for (std::int32_t* field : {&row.user, &row.codes, &row.passnumber}) {
            in.next();
            *field = in.int32;
        }
    return rows;
}

// The first row that has the tie's passnumber and names the user decides; user 0 in a row stands for all but the owner.
// An owner whom no row names may do everything, if he has tied the file without a passnumber.
std::uint32_t permission_of(const cf_tie_record& f, std::uint32_t user) {
    const bool owner = user == cf_owner(f);
    std::vector<matrix_row> rows;
    // Offset 0 means that the file has no access matrix. The rows then stay empty, and only the
    // owner can get anything.
    if (f.header.access_matrix != 0) {
        temp_entry matrix;
        cf_component_read(f, f.header.access_matrix, matrix, cf_access_matrix);
        rows = rows_of(matrix, why::file_error_invalid_value_in_access_matrix);
    }
    // Compared without sign: a user number above 2147483647 is negative in the matrix, as
    // 4294967295 is -1.
    const auto names_user = [&](const matrix_row& row) { return std::uint32_t(row.user) == user; };
    // Codes of several rows are not combined. With the rows 7 1 0 and 0 9 0 and a tie without
    // passnumber, user 7 gets 1 and user 8 gets 9, if neither is the owner.
    for (const matrix_row& row : rows)
        if (row.passnumber == f.passnumber && (names_user(row) || (row.user == 0 && !owner)))
            return std::uint32_t(row.codes);
    // An owner who is named in some row, but with another passnumber than the tie's, gets nothing
    // here.
    return owner && f.passnumber == 0 && std::ranges::none_of(rows, names_user) ? std::uint32_t(cf_access::anything)
                                                                                : 0;
}

void matrix_argument() {
    constexpr auto wrong = why::invalid_access_matrix_specification;
    pock_require_array(reg.left, wrong);
    if (!reg.left->is_plain()) err_signal(err::domain, wrong);
    // Must come before the next check, which looks at the last axis: a scalar has none.
    if (reg.left->rank() != 1 && reg.left->rank() != 2) err_signal(err::rank, wrong);
    if (reg.left->shape()[reg.left->rank() - 1] != matrix_columns) err_signal(err::length, wrong);
    const std::vector<matrix_row> rows = rows_of(reg.left, wrong);
    // A vector becomes a matrix of one row, so the file always gets a matrix of three columns. The
    // rows were copied out before, because this replaces the array they came from.
    reg.left.set(pock_new_matrix(element_type::int32, rows.size(), matrix_columns));
    std::ranges::copy(rows, reg.left->data<matrix_row>());
}

// Holds.

bool try_hold(cf_tie_record& f) {
    // A tie that cannot write takes the lock shared: several such ties can hold the file together,
    // while a tie that can write excludes all others.
    const range_lock kind = f.refusal == cf_read_only::no ? range_lock::exclusive : range_lock::shared;
    return f.held = cf_lock_byte(f, cf_lock_role::hold, kind);
}

void let_go(cf_tie_record& f) {
    // Does nothing for a tie that is not held, so it can be applied to every tie.
    if (std::exchange(f.held, false)) cf_lock_byte(f, cf_lock_role::hold, range_lock::release);
}

// False: somebody else holds one of the files, and those that this call has taken are free again. Files that were held
// before stay so: another thread may be at work with them.
bool hold_all(const std::vector<cf_tie_record*>& files) {
    std::vector<cf_tie_record*> taken;
    for (cf_tie_record* const f : files) {
        // A file that is not tied for sharing needs no lock and never counts as held.
        if (!f->shared || f->held) continue;
        if (!try_hold(*f)) {
            for (cf_tie_record* const one : taken) let_go(*one);
            return false;
        }
        taken.push_back(f);
    }
    return true;
}

cf_tie_record& held_file(slot& item) {
    if (!item.is_pocket() || !item->is_plain()) err_signal(err::domain, why::tie_numbers_and_passnumbers_expected);
    // Characters are taken as a name and numbers as a tie, which must be a scalar.
    if (item->is_character()) return qf_xt_file_of_name(item);
    if (item->rank() != 0) err_signal(err::domain, why::component_tie_number_invalid);
    return cf_tie_lookup(cf_checked_tie_number(pock_int(item, why::component_tie_number_invalid)));
}

std::vector<cf_request> hold_argument() {
    constexpr auto wrong = why::tie_numbers_and_passnumbers_expected;
    pock_require_array(reg.right, wrong);
    const bool matrix = reg.right->rank() == 2;
    if (reg.right->rank() > 2 || (matrix && !reg.right->is_numeric())) err_signal(err::rank, wrong);
    if (matrix && reg.right->shape()[0] != 1 && reg.right->shape()[0] != 2) err_signal(err::length, wrong);
    // In a matrix the first row has the ties and the second, if there is one, their passnumbers. A
    // matrix of 2 rows and 3 columns has all = 6 and count = 3, so items 3 to 5 belong to requests
    // 0 to 2. Otherwise the second loop does nothing.
    const word all = reg.right->item_count(), count = matrix ? reg.right->shape()[1] : all;
    std::vector<cf_request> requests;
    for (word i = 0; i < count; ++i) {
        temp_entry item{pock_item_at(reg.right, i)};
        requests.push_back({held_file(item)});
    }
    for (word i = count; i < all; ++i) {
        temp_entry item{pock_item_at(reg.right, i)};
        requests[i - count].passnumber = cf_checked_passnumber(pock_int(item, why::invalid_passnumber));
    }
    return requests;
}

// Two ties of one file would wait for each other for ever; one hold serves both.
std::vector<cf_tie_record*> distinct_files(const std::vector<cf_request>& requests) {
    std::vector<cf_tie_record*> files;
    std::vector<file_status> seen;
    for (const cf_request& request : requests) {
        // A single request has nothing to be compared with, so the system is not asked. A file
        // whose status cannot be had is kept as a different one.
        const auto status = requests.size() > 1 ? os_status(request.f.file) : std::nullopt;
        if (status && std::ranges::any_of(seen, [&](const file_status& s) { return s.same_file(*status); })) continue;
        if (status) seen.push_back(*status);
        files.push_back(&request.f);
    }
    return files;
}

held held_numbers(const std::vector<cf_request>& requests) { // the first row of a matrix
    // Any other argument is returned as it was given, names included.
    if (reg.right->rank() != 2) return pock_share(reg.right.value);
    std::vector<std::int32_t> numbers;
    for (const cf_request& request : requests) numbers.push_back(request.f.number);
    return vector_of_int32(numbers);
}

// The system cannot wake us when a lock is free, so we ask again: at once at first, then less and less often. Nothing
// is held for this meanwhile, so two processes that want the same files cannot keep each other waiting.
action hold_or_try_after(double pause, const std::vector<cf_request>& requests) {
    // Access is checked anew at each try, since permissions can change during a wait.
    for (const cf_request& request : requests) cf_require_access(request, cf_access::hold);
    if (hold_all(distinct_files(requests))) return give_shy(held_numbers(requests));
    // Captures nothing: the requests refer to tie records, which may be gone after the wait, so
    // the argument is read again and the ties are looked up afresh.
    const auto try_again = [] {
        constexpr double longest_pause = 20e-3;
        // Doubles the time waited up to the limit: 20 microseconds lead to 40, and 10 milliseconds
        // or more to 20.
        return hold_or_try_after(std::min(2 * thr_seconds_waited(), longest_pause), hold_argument());
    };
    return thr_wait(thread_state::delay, try_again, {.seconds = pause});
}

} // namespace

std::uint32_t cf_user_number() {
    // Read once, so a later change of the setting has no effect on this process. The default 0
    // switches the checks in cf_check_access off.
    static const auto number = std::uint32_t(cfg_get_int("APLNID", 0));
    return number;
}

std::uint32_t cf_owner(const cf_tie_record& f) {
    return f.header.created.user != 0 ? std::uint32_t(f.header.created.user) : f.header.recorded_owner();
}

cf_stamp cf_time_now() {
    constexpr std::uint64_t ticks_per_microsecond = 10, per_second = 1'000'000;
    // Rounds to the nearest microsecond: 14 ticks give 1, and 15 give 2.
    const std::uint64_t now = (os_system_time() + ticks_per_microsecond / 2) / ticks_per_microsecond;
    if (now / per_second > UINT32_MAX) err_signal(err::limit);
    // A substitute goes before the user's own number. The seconds are at least 1, so a stamp made
    // here never has 0 there.
    return {substitute_user() ? substitute_user() : cf_user_number(), std::max<std::uint64_t>(now / per_second, 1),
            now % per_second};
}

void cf_check_access(cf_tie_record& f, cf_access wanted, std::int32_t passnumber) {
    if (cf_user_number() == 0 || f.number == cf_internal_tie) return;
    const bool substituted = substitute_user() != 0 && substitute_user() != cf_user_number();
    // A substitute is accepted only for files that are recorded as the real user's own.
    if (substituted && f.header.recorded_owner() != cf_user_number())
        cf_error(f, err::file_access, why::user_number_override_forbids_access);
    if (passnumber != f.passnumber) cf_error(f, err::file_access, why::incorrect_passnumber);
    // A long header also has the number in whose name the file was made. With a short one only real numbers count.
    const std::uint32_t user = substituted && f.layout.extended ? substitute_user() : cf_user_number();
    // The codes are worked out again only if the matrix was replaced, which raises the version, or
    // if another user asks. This saves reading the matrix at each access.
    if (!f.permission || f.permission->version != f.header.access_version || f.permission->user != user)
        f.permission = {f.header.access_version, user, permission_of(f, user)};
    const std::uint32_t granted = f.permission->codes & std::uint32_t(wanted);
    // For anything, a single code is enough; every other wish needs all of its bits. Codes 5 allow
    // a wish for 4, but of a wish for 6 they leave 4, which is refused.
    if (wanted == cf_access::anything ? granted == 0 : granted != std::uint32_t(wanted))
        cf_error(f, err::file_access, why::prohibited_by_access_matrix);
}

void cf_release_holds() { cf_for_each_tie(let_go); }

bool cf_any_held() {
    bool any = false;
    cf_for_each_tie([&any](const cf_tie_record& f) { any |= f.held; });
    return any;
}

action sysfn_fstac() {
    const cf_request request = cf_tie_argument();
    cf_tie_record& f = request.f;
    // Checked before the permit is taken, so a wrong matrix is refused without the file being
    // locked for writing.
    matrix_argument();
    const cf_permit permit(request, cf_lock_mode::write, cf_access::set_matrix);
    // The new matrix is in the file before the header refers to it, and the commit comes after all
    // changes to the header.
    const file_offset matrix = cf_component_write_new(f, reg.left, {cf_access_matrix, cf_time_now()});
    const file_offset old = std::exchange(f.header.access_matrix, matrix);
    // While a snapshot still refers to the old matrix, its space must not be given away.
    if (old != 0 && !(f.snapshot && f.snapshot->access_matrix == old)) cf_component_release(f, old);
    // Makes the permissions that ties have remembered out of date, see cf_check_access.
    ++f.header.access_version;
    cf_commit(f);
    return give_shy(pock_from_int(f.number));
}

action sysfn_frdac() {
    const cf_request request = cf_tie_argument();
    const cf_permit permit(request, cf_lock_mode::read, cf_access::read_matrix);
    // Without a matrix the result is one of no rows and three columns, not an error.
    if (request.f.header.access_matrix == 0) return give(pock_new_matrix(element_type::int32, 0, matrix_columns));
    cf_component_read(request.f, request.f.header.access_matrix, reg.result, cf_access_matrix);
    return action::act_none;
}

action sysfn_fhold() {
    constexpr double shortest_pause = 20e-6;
    // Read before the holds are released, so a malformed argument leaves them as they were. An
    // empty vector is valid: it releases everything and holds nothing.
    const std::vector<cf_request> requests = hold_argument();
    cf_release_holds();
    return hold_or_try_after(shortest_pause, requests);
}

action ibeam_substitute_user() {
    constexpr auto wrong = why::component_invalid_option_value;
    pock_require_array(reg.right, wrong);
    if (reg.right->rank() != 0) err_signal(err::rank, wrong);
    const std::int64_t user = pock_int(reg.right, wrong);
    // The number must fit 32 bits without sign. 0 is allowed and ends the substitution.
    if (user < 0 || user > UINT32_MAX) err_signal(err::domain, wrong);
    // Returns the number that was in force before, so that a caller can restore it. The substitute
    // applies to the running thread only.
    return give_shy(pock_from_u64(std::exchange(thr_running()->substitute_user, word(user))));
}

} // namespace zalvor
