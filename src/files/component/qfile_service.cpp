// The I-beams of component files, and what those do when something happens to the workspace.
#include "codes/messages/component_messages.h"
#include "files/component/cf_arguments.h"
#include "files/component/engine/cf_block.h"
#include "files/component/qfile.h"
#include "files/component/quadxt.h"
#include "files/file_results.h"
#include "runtime/settings/choices.h"

namespace zalvor {

namespace {

std::int64_t single_number(slot& value, std::uint32_t message) {
    pock_require_array(value, message);
    if (value->item_count() != 1) err_signal(err::length, message);
    return pock_ints(value, message)[0];
}

bool single_boolean(slot& value, std::uint32_t message = why::component_invalid_option_value) {
    const std::int64_t number = single_number(value, message);
    if (number != 0 && number != 1) err_signal(err::domain, message);
    return number;
}

// Answers the defaults as they were.
cf_properties change_default(char32_t letter, std::uint32_t message) {
    const cf_properties before = cf_default_properties();
    cf_new_file wanted{before};
    cf_set_property(wanted, letter, single_number(reg.right, message));
    cf_check_property_rules(wanted, false);
    exec_environment.file_journal = std::int32_t(wanted.properties.journal);
    exec_environment.file_checksums = wanted.properties.checksums;
    return before;
}

} // namespace

action ibeam_verify_checksums() {
    return give_shy(pock_bool(std::exchange(cf_verify_on_read, single_boolean(reg.right))));
}

// The span is the width of a file's addresses in bits: 64 in all new files.
action ibeam_default_span() {
    if (single_number(reg.right, why::component_invalid_option_value) != large_span)
        err_signal(err::domain, why::component_invalid_option_value);
    return give_shy(pock_from_int(large_span));
}

action ibeam_default_checksums() {
    return give_shy(pock_bool(change_default(U'C', why::invalid_checksumming_level).checksums));
}
action ibeam_default_journal() {
    return give_shy(pock_from_u64(change_default(U'J', why::invalid_journaling_level).journal));
}

action ibeam_default_properties() {
    return give(
        vector_of_int32(std::array{large_span, exec_environment.file_checksums, exec_environment.file_journal}));
}

// 3008⌶ and 3009⌶ set options without effect. They are here for programs that set them.
action ibeam_ignored_file_switch() {
    single_boolean(reg.right);
    return give_shy(pock_from_int(-1));
}

action ibeam_ignored_file_option() {
    single_boolean(reg.right);
    return give(pock_empty_numeric());
}

action ibeam_tie_kinds() {
    enum : std::int32_t { untied, shared, exclusive };
    std::vector<std::int32_t> kinds = cf_tie_numbers_argument();
    for (std::int32_t& item : kinds) {
        const cf_tie_record* const f = cf_tie_find(item);
        item = untied;
        if (f) item = f->shared ? shared : exclusive;
    }
    return give(vector_of_int32(kinds));
}

action ibeam_transaction_id() {
    const auto id = std::uint64_t(single_number(reg.right, why::component_invalid_right_argument));
    if (id != cf_transaction_id) cf_for_each_tie([](cf_tie_record& f) { f.outside_transaction = false; });
    return give(pock_from_i64_as_float(std::int64_t(std::exchange(cf_transaction_id, id))));
}

// To take the write lock is to begin or to end the file's transaction.
action ibeam_transaction_touch() {
    cf_tie_record& f = cf_tie_argument().f;
    if (f.layout.transactions) const cf_lock touched(f, cf_lock_mode::write);
    return give(pock_bool(f.layout.transactions));
}

action ibeam_outside_transaction() {
    cf_tie_record& f = cf_tie_argument().f;
    const bool outside = single_boolean(reg.left, why::none);
    if (cf_transaction_id == 0) cf_error(f, err::file_access, why::no_transaction_id_is_set);
    if (!f.layout.transactions) cf_error(f, err::file_access, why::file_does_not_support_transactions);
    return give(pock_bool(std::exchange(f.outside_transaction, outside)));
}

// Every update is in the file when its function returns, so no way of ending the session has anything to write back.
void cf_workspace_event(ws_event event) {
    if (event == ws_event::after_line) cf_release_holds();
    qf_xt_workspace_event(event);
}

} // namespace zalvor
