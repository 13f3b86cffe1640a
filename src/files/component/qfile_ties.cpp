// Creating, tying, untying, erasing, renaming, measuring and listing component files.
#include "codes/messages/component_messages.h"
#include "codes/messages/general_messages.h"
#include "files/component/cf_arguments.h"
#include "files/component/engine/cf_journal.h"
#include "files/component/engine/cf_rearrange.h"
#include "files/component/engine/cf_space.h"
#include "files/component/qfile.h"
#include "files/file_results.h"
#include "memory/heap/long_work.h"
#include "operators/variant.h"
#include "platform/folders.h"
#include "runtime/files/dirscan.h"
#include "runtime/files/file_io.h"
#include "runtime/files/native_ties.h"
#include "runtime/settings/evext.h"

namespace zalvor {

namespace {

// With 0 the caller left the choice of the number open, so the result is shown. A number that was
// asked for comes back shyly.
action give_tie_number(const cf_tie_record& f, std::int64_t asked) {
    return asked == 0 ? give(pock_from_int(f.number)) : give_shy(pock_from_int(f.number));
}

// ⎕FSIZE tells that there is no limit by the size of the address space, so that is taken back.
std::uint64_t size_limit_argument(slot& value) {
    constexpr auto wrong = why::invalid_file_size;
    pock_require_array(value, wrong);
    if (value->item_count() == 1 && value->rank() <= 1 &&
        local_acc(value, value_type::float64, wrong).float64 == 0x1p64)
        return 0;
    // Two to the power 64 is above the range of a signed 64-bit integer, so it had to be met
    // before this. A plain 0 also comes out as no limit.
    const std::int64_t limit = pock_int(value, wrong);
    if (limit < 0) err_signal(err::domain, wrong);
    return std::uint64_t(limit);
}

// The name takes the place of the left argument.
std::uint64_t split_off_size_limit() {
    constexpr std::uint64_t empty_file = sizeof(cf_header) + cf_largest_node;
    // An argument that is not nested holds just the name and sets no limit.
    if (!reg.left.is_pocket() || !reg.left->is_nested()) return 0;
    if (reg.left->rank() != 1) err_signal(err::rank, why::filename_and_size_limit_expected);
    if (reg.left->item_count() != 2) err_signal(err::length, why::filename_and_size_limit_expected);
    temp_entry given{pock_item_at(reg.left, 1)};
    const std::uint64_t limit = size_limit_argument(given);
    // A limit has to leave room for the header and one largest node. 0 passes, since it means no
    // limit.
    if (limit != 0 && limit < empty_file) err_signal(err::file_full, why::invalid_file_size);
    // Comes last, since the limit is read from the old argument.
    reg.left.set(pock_item_at(reg.left, 0));
    return limit;
}

cf_tie_options read_tie_options(bool shared) {
    using flag = bool cf_tie_options::*;
    static constexpr option_keyword_row<flag> flags[] = {{&cf_tie_options::frozen, U"Frozen"},
                                                         {&cf_tie_options::concurrent, U"Concurrent"},
                                                         {&cf_tie_options::read_only, U"ReadOnly"}};
    cf_tie_options options{shared};
    op_variant_options_each(flags, principal_option::none,
                            [&](flag which, slot& value) { options.*which = op_variant_boolean(value); });
    // Checked when all options have been read, because Frozen may follow Concurrent in the list.
    if (options.concurrent && (!options.frozen || shared))
        err_signal(err::domain, why::invalid_use_of_variant,
                   u": 'Concurrent' option is only valid with 'Frozen', exclusively tied, files");
    return options;
}

void convert_older_header(cf_tie_record& f) {
    if (!f.layout.large || f.header.length == f.layout.header()) return;
    // The refusal is tested first, so it raises the error even where read_only is set as well.
    // With read_only alone the old header stays.
    if (f.refusal != cf_read_only::no) cf_error(f, err::file_access, why::write_access_required_to_convert_file);
    if (f.read_only) return;
    const cf_lock lock(f, cf_lock_mode::maintain);
    cf_header_resize(f, f.layout.extended);
}

// The number is claimed and the passnumber checked before the file is opened, so a bad number
// never gets as far as the file. Access is tested before the header is converted, and the tie is
// entered last, so an error on the way leaves no tie under that number.
action tie_file(bool shared) {
    cf_tie_options options = read_tie_options(shared);
    const auto numbers = cf_numbers_argument(why::tie_number_and_passnumber_expected,
                                             {why::component_tie_number_invalid, why::invalid_passnumber});
    const std::int32_t number = cf_tie_slot_claim(cf_checked_tie_number(numbers[0], 0));
    if (numbers.size() > 1) options.passnumber = cf_checked_passnumber(numbers[1]);
    cf_tie tie = cf_open(sysfn_try_extensions(sysfn_cf_extensions(), cf_name_argument(reg.left)), options,
                         cf_contents::components);
    cf_require_access({*tie, options.passnumber}, shared ? cf_access::anything : cf_access::tie_exclusively);
    convert_older_header(*tie);
    return give_tie_number(cf_tie_enter(std::move(tie), number), numbers[0]);
}

// For what is done to the file as a whole.
cf_tie_record& exclusive_tie_argument(cf_access wanted) {
    const cf_request request = cf_tie_argument();
    cf_tie_record& f = request.f;
    if (f.concurrent || f.read_only) cf_error(f, err::file_access, why::file_opened_read_only);
    if (f.shared) cf_error(f, err::file_access, why::file_must_be_exclusively_tied);
    cf_require_access(request, wanted);
    return f;
}

// Reads no more than the first bytes, up to and including the variant. A file too short for them,
// one with another first byte, or one whose variant does not decode, such as an external variable,
// is not a component file here.
bool is_component_file(const std::string& path) {
    const auto status = os_status(path);
    // Anything but a regular file is turned away before it is opened, since opening a pipe could
    // block.
    if (!status || status->kind != file_kind::regular) return false;
    const open_file file(os_open(path, open_for::reading));
    std::uint8_t start[offsetof(cf_header, variant) + 1];
    if (os_read_at(file, start, sizeof start, 0) != sizeof start || start[0] != cf_magic) return false;
    const auto properties = cf_variant_decode(start[offsetof(cf_header, variant)]);
    // The size must also reach the offset of the tie lock in the layout just decoded.
    return properties && std::uint64_t(status->size) >= cf_layout{*properties}.lock_byte(cf_lock_role::tie);
}

} // namespace

action sysfn_fcreate() {
    cf_new_file wanted{cf_default_properties()};
    cf_read_file_options(wanted);
    const auto numbers = cf_numbers_argument(why::tie_number_and_address_size_expected,
                                             {why::component_tie_number_invalid, why::invalid_span_size});
    const std::int32_t number = cf_tie_slot_claim(cf_checked_tie_number(numbers[0], 0));
    if (numbers.size() > 1 && numbers[1] != large_span) err_signal(err::domain, why::invalid_span_size);
    // Must come before the name is read, as it leaves only the name in reg.left.
    wanted.size_limit = split_off_size_limit();
    cf_tie tie = cf_create(cf_full_name_argument(reg.left), wanted);
    cf_finish_creation(*tie);
    return give_tie_number(cf_tie_enter(std::move(tie), number), numbers[0]);
}

action sysfn_ftie() { return tie_file(false); }
action sysfn_fstie() { return tie_file(true); }

// Numbers that are not tied are passed over, and the result has only those that were untied. With
// 5 5 the second finds nothing, so 5 is given once.
action sysfn_funtie() {
    constexpr auto lost = why::unable_to_write_component_data;
    std::vector<std::int32_t> untied;
    for (const std::int32_t number : cf_tie_numbers_argument())
        if (cf_tie_record* const f = cf_tie_find(number)) {
            const cf_tie tie = cf_untie(*f);
            // Closed here by hand because closing can report a late write error. release() gives
            // up the handle, so it is not closed a second time. After an error the numbers further
            // on stay tied.
            if (!nf_close(tie->file.release())) cf_system_error(*tie, err::file_system, lost);
            untied.push_back(number);
        }
    if (reg.right->item_count() == 0) { // ⎕FUNTIE ⍬ unties nothing: it brings to the disk what was written
        exec_broadcast_ws_event(ws_event::idle);
        // Internal ties are not left out here, as they are in ⎕FNUMS.
        cf_for_each_tie([](const cf_tie_record& f) {
            if (!nf_has_arrived(f.file)) cf_system_error(f, err::file_system, lost);
        });
    }
    return give_shy(vector_of_int32(untied));
}

// The file is still locked while it is deleted: nobody can tie it in between, and lose what they write.
action sysfn_ferase() {
    cf_tie_record& f = exclusive_tie_argument(cf_access::erase);
    cf_refuse_in_transaction(f);
    if (cf_full_name_argument(reg.left) != f.name && cf_name_argument(reg.left) != f.name)
        cf_error(f, err::file_name, why::component_file_name_mismatch);
    // The record now belongs to this variable, and through it f stays valid to the end. When the
    // deletion fails, the file is untied all the same.
    const cf_tie untied = cf_untie(f);
    // The name may have passed to another file since the tie, and that one must not be deleted.
    if (!nf_still_named(f.file, f.path) || !os_delete_file(f.path))
        cf_system_error(f, err::file_access, why::component_file_not_deleted);
    return give_shy(pock_from_int(f.number));
}

action sysfn_frename() {
    cf_tie_record& f = exclusive_tie_argument(cf_access::rename);
    const std::u32string name = cf_full_name_argument(reg.left);
    const std::string path = cf_path_of(name);
    if (name.size() > f.name.size()) cf_require_name_room(name.size() - f.name.size());
    if (!nf_still_named(f.file, f.path) || !os_rename(f.path, path, if_exists::fail)) {
        if (os_error() == os_err::exists) err_signal(err::file_name, why::component_file_exists, nf_name_text(name));
        cf_system_error(f, err::file_access, why::unable_to_rename_file);
    }
    // Both are changed only once the file has its new name, so a failed renaming leaves the tie as
    // it was.
    f.name = name;
    f.path = path;
    if (f.layout.journal > 1) os_flush_folder_of(path); // whole under either name, if this fails
    return give_shy(pock_from_int(f.number));
}

action sysfn_fsize() {
    const cf_request request = cf_tie_argument();
    const cf_tie_record& f = request.f;
    const cf_permit permit(request, cf_lock_mode::read, cf_access::anything);
    // A file without a limit, or with a small span, tells the end of its address space instead.
    const std::uint64_t limit =
        f.layout.large && f.header.size_limit != 0 ? f.header.size_limit : f.layout.end_of_space();
    // The second number is the one that the next append will get, so a file without components has
    // the first two equal.
    const double sizes[] = {double(f.header.first), double(f.header.next), double(cf_file_size(f)), double(limit)};
    return give(pock_from_vector(element_type::float64, sizes, std::size(sizes)));
}

action sysfn_fresize() {
    const cf_request request = cf_tie_argument();
    cf_tie_record& f = request.f;
    const std::uint64_t limit = reg.left ? size_limit_argument(reg.left) : 0;
    cf_refuse_in_transaction(f);
    const cf_permit permit(request, cf_lock_mode::write, cf_access::resize);
    // Compacting comes before the test, so the limit is held against the space still needed and
    // not against the old length.
    cf_compact(f);
    if (limit != 0 && limit < cf_tail(f)) cf_error(f, err::file_full, why::component_file_too_big);
    // Without a left argument the old limit stays, and 0 removes it.
    if (reg.left) f.header.size_limit = limit;
    cf_commit(f);
    return give_shy(pock_from_int(f.number));
}

action sysfn_flib() {
    pock_require_array(reg.right, why::component_invalid_right_argument);
    if (!reg.right->is_character()) err_signal(err::domain, why::component_invalid_right_argument);
    if (reg.right->rank() > 1) err_signal(err::rank, why::component_invalid_right_argument);
    if (reg.right->item_count() + 1 >= file_name_limit) err_signal(err::limit, why::component_invalid_file_name);
    std::vector<std::u32string> names;
    const auto list = [&](const std::string& path, std::string_view name) {
        ws_work_on();
        // 'plain.' can be tied as it is; for 'plain' the extensions in CFEXT would be tried.
        if (is_component_file(path)) names.push_back(nf_apl_name(name.find('.') == name.npos ? path + '.' : path));
    };
    expl_scan_directory(nf_system_path(pock_to_u32(reg.right.get())), {.include_hidden = false}, list);
    return give(pock_text_matrix(names));
}

action sysfn_fnames() {
    std::vector<std::u32string> names;
    cf_for_each_tie([&](const cf_tie_record& f) {
        if (f.number != cf_internal_tie) names.push_back(f.name);
    });
    return give(pock_text_matrix(names));
}

// Takes the ties in the same order and with the same filter as ⎕FNAMES, so item i here belongs to
// row i there.
action sysfn_fnums() {
    std::vector<std::int32_t> numbers;
    cf_for_each_tie([&](const cf_tie_record& f) {
        if (f.number != cf_internal_tie) numbers.push_back(f.number);
    });
    return give(vector_of_int32(numbers));
}

} // namespace zalvor
