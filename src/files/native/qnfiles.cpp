/*
 * Ties native files to negative numbers, creates, renames, resizes, erases and unties them, and
 * lists what is tied. The state they share is nf_tie_table, where a slot whose number is 0 is
 * free. Opening runs through nf_tie_file: it settles the name and the number, finds a free slot,
 * opens and claims the file, and fills the slot last, so that a failed opening leaves no half-made
 * tie. Erasing, renaming and resizing reach their record through the_tie, which checks the right
 * argument with nf_tie_argument.
 */
#include "files/native/qnfiles.h"

#include "codes/event.h"
#include "codes/messages/file_messages.h"
#include "core/errors/qem.h"
#include "core/threads/streams.h"
#include "data/text/textfile.h"
#include "files/file_results.h"
#include "files/native/pff.h"
#include "operators/variant.h"
#include "platform/stream.h"
#include "runtime/files/file_io.h"
#include "runtime/files/native_ties.h"

#include <algorithm>
#include <utility>

namespace zalvor {

namespace {

// The mode of ⎕NTIE is the sum of an access and a share mode.
constexpr std::int64_t access_bits = 0x0F, share_unit = 0x10;
constexpr open_for accesses[] = {open_for::reading, open_for::writing, open_for::both};
constexpr file_uses everything{.reading = true, .writing = true};
// Indexed by the mode divided by 16; 0 and 1 both deny everything. Mode 66 is 4 × 16 + 2: access 2
// is reading and writing, share 4 denies nothing.
constexpr file_uses denials[] = {everything, everything, {.writing = true}, {.reading = true}, {}};

struct open_mode {
    open_for use = open_for::both;
    file_uses denied{};
    bool else_read_only = false;
    open_file pipe{}; // that is open already

    bool creates() const { return use == open_for::new_file || use == open_for::replacing; }
    // Both creating modes count as reading and writing, which matches the access that nf_tie_file
    // records for them.
    file_uses uses() const { return {.reading = use != open_for::writing, .writing = use != open_for::reading}; }
};

struct claimed_file {
    open_file file, claim;
};

// Entry 0 of the table is left out, so no tie made here lands in it.
auto file_slots() { return std::span(nf_tie_table).subspan(1); }
std::vector<std::reference_wrapper<nf_tie_record>> tied_files() {
    std::vector<std::reference_wrapper<nf_tie_record>> tied;
    for (nf_tie_record& slot : file_slots())
        if (slot.number != 0) tied.push_back(slot);
    return tied;
}

std::u32string nf_left_file_name() {
    pock_require_array(reg.left, why::left_argument_should_be_character_array);
    if (!reg.left->is_character()) err_signal(err::domain, why::left_argument_should_be_character_array);
    if (reg.left->rank() > 1) err_signal(err::rank, why::native_invalid_left_argument);
    // Counted before the trailing blanks go, so they use up the limit too.
    if (reg.left->item_count() >= file_name_limit) err_signal(err::limit, why::native_name_is_too_long);
    return nf_without_trailing_blanks(pock_to_u32(reg.left.get()));
}

nf_tie_record* nf_find_tie_by_name(std::u32string_view name) {
    for (nf_tie_record& tie : tied_files())
        if (tie.name == name) return &tie;
    return nullptr;
}

// Share modes bind other ties. An exclusive one also locks the whole file, for other programs and machines to see.
// False leaves a reason in os_error(), which is set before each test.
bool claim_share(claimed_file& opened, const open_mode& mode) {
    const auto status = os_status(opened.file);
    if (!status) return false;
    os_set_error(os_err::is_a_folder);
    // Pipes and devices pass without lock or claim. Only a folder is refused, with the reason set
    // just above.
    if (status->kind != file_kind::regular) return status->kind != file_kind::folder;
    const bool exclusive = mode.denied.reading && mode.denied.writing;
    const auto answer = os_lock_file(opened.file, exclusive ? range_lock::exclusive : range_lock::shared);
    auto claim = os_claim_file(opened.file, mode.uses(), mode.denied);
    os_set_error(os_err::denied);
    if (claim) opened.claim = std::move(*claim);
    // Of the answers to the lock, only one held by another refuses the tie. With any other, the
    // claim alone decides.
    return claim && answer != lock_answer::held_by_another;
}

bool may_not_write(int error) {
    return error == os_err::denied || error == os_err::not_permitted || error == os_err::read_only_volume;
}

std::optional<int> own_output(std::u32string_view name, const open_mode& mode) {
    return mode.creates() || mode.use == open_for::reading ? std::nullopt : tf_standard_stream(name);
}

// `mode` goes back to the caller changed: its use becomes the access that was really obtained,
// which nf_tie_file then records. A standard output, or a pipe that is open already, returns early
// and without a claim.
claimed_file nf_open_by_name(std::u32string_view name, open_mode& mode) {
    if (const auto own = own_output(name, mode); own && !mode.pipe) {
        mode.use = open_for::writing;
        mode.pipe = os_share_for_writing(*own);
    }
    if (mode.pipe) return {std::move(mode.pipe), open_file()};

    const std::string path = nf_system_path(name);
    const auto failure = mode.creates() ? why::native_file_not_created : why::named_file_not_opened;
    const auto old = mode.use == open_for::replacing ? os_status(path) : std::nullopt; // emptied only once it is ours
    claimed_file opened;
    open_file& file = opened.file;
    // When replacing, an existing file is opened with its contents intact and cut to size 0
    // further down, after claim_share has agreed. If there is none, `replacing` itself is the way
    // to open.
    file.reset(os_open(path, old ? open_for::both : mode.use));
    // Only a lack of permission leads to a second try, for reading; a missing file fails at once.
    // The mode changes along with it, so that the claim asks for reading alone.
    if (!file && mode.else_read_only && may_not_write(os_error()))
        file.reset(os_open(path, mode.use = open_for::reading));
    if (!file || !claim_share(opened, mode)) nf_signal(nf_group::name, failure, name);
    // The session's input would never end for a program that has it open for writing, too.
    if (mode.else_read_only && os_is_pipe(file) && os_is_session_input(file))
        file = os_open_stream(path, mode.use = open_for::reading);
    if (old && old->kind == file_kind::regular && !os_set_file_size(file, 0)) nf_signal(nf_group::name, failure, name);
    return opened;
}

// Takes the free number nearest to zero: with -1 and -2 tied, it answers -3.
std::int32_t free_tie_number() {
    std::int32_t number = -1;
    while (nf_look_up(number)) --number;
    return number;
}

// A name that is tied already gives up its tie, so that it can be opened in another mode. Answers the number to use.
std::int32_t take_over_name(std::u32string_view name, std::int32_t number, const open_mode& mode) {
    nf_tie_record* const old = nf_find_tie_by_name(name);
    if (!old) return number;
    if (mode.creates())
        err_signal(err::file_name, why::none,
                   dmx_message_text(why::native_file_not_created, nf_name_text(name)) + u": " +
                       dmx_message_text(why::native_file_already_tied, {}));
    // Tested before the old tie is closed, so that this error leaves both ties as they were.
    if (nf_look_up(number) && number != old->number) err_signal(err::file_tie, why::native_file_already_tied);
    // With the name tied as -3, a request for 0 goes on with -3, and one for -5 moves the name to
    // -5.
    if (number == 0) number = old->number;
    nf_close_slot(*old);
    return number;
}

action nf_tie_file(std::int32_t asked, open_mode mode, bool unique) {
    std::u32string name = unique ? pff_name_argument(reg.left, {.may_be_empty = true}) : nf_left_file_name();
    const std::int32_t number = unique ? asked : take_over_name(name, asked, mode);
    if (nf_look_up(number)) err_signal(err::file_tie, why::native_tie_number_in_use);
    const auto slots = file_slots();
    // Found before anything is opened, so that a full table leaves no new file behind.
    const auto tie = std::ranges::find(slots, 0, &nf_tie_record::number);
    if (tie == slots.end()) err_signal(err::file_tie_quota_used_up, why::native_files_all_tied);

    // pff_create_unique puts the generated characters into `name`, so the tie records the finished
    // name. It makes no claim, which is why claim_share follows for this case only.
    claimed_file opened = unique ? claimed_file{pff_create_unique(name), open_file()} : nf_open_by_name(name, mode);
    if (!opened.file || (unique && !claim_share(opened, mode)))
        nf_signal(err::file_name, why::unable_to_generate_unique_file_name, {});
    tie->number = number ? number : free_tie_number();
    tie->identity = nf_new_tie_identity();
    tie->seekable = !own_output(name, mode) && os_seek(opened.file, 0) == 0;
    // From here on the slot owns the descriptor, and `opened` no longer closes it.
    tie->file = opened.file.release();
    tie->claim = std::move(opened.claim);
    tie->access = mode.creates() ? open_for::both : mode.use;
    tie->denied = mode.denied;
    tie->name = name;
    return asked == 0 ? give(pock_from_int(tie->number)) : give_shy(pock_from_int(tie->number));
}

nf_tie_record& the_tie() { return nf_find_slot(nf_tie_argument(1, 1)[0]); }

bool still_has_its_name(const nf_tie_record& tie) { return nf_still_named(tie.file, nf_system_path(tie.name)); }

void move_to_other_volume(nf_tie_record& tie, std::u32string_view name) {
    pff_move_by_copy(nf_system_path(tie.name), nf_system_path(name));
    // nf_tie_file stores no creating mode in tie.access, so this opening does not empty the fresh
    // copy. If it fails, the tie still has its old file, which is closed only once the new one is
    // open.
    open_mode mode{tie.access, tie.denied};
    claimed_file opened = nf_open_by_name(name, mode);
    nf_close(std::exchange(tie.file, opened.file.release()));
    tie.claim = std::move(opened.claim);
    // These were taken on the file that has just been closed.
    tie.locks.clear();
}

// The lower bound lets callers narrow the number to 32 bits without loss.
bool is_tie_or_zero(std::int64_t number) { return number <= 0 && number >= INT32_MIN; }

} // namespace

// `fewest` must be at least 1, because the first item is read without a test for an empty
// argument.
std::vector<std::int64_t> nf_tie_argument(std::size_t fewest, std::size_t most, zero_tie zero) {
    constexpr auto wrong = why::native_invalid_right_argument;
    pock_require_array(reg.right, wrong);
    if (reg.right->rank() > 1) err_signal(err::rank, wrong);
    if (reg.right->item_count() < fewest || reg.right->item_count() > most) err_signal(err::length, wrong);
    const std::vector<std::int64_t> items = pock_ints(reg.right, wrong);
    if (!is_tie_or_zero(items[0]) || (items[0] == 0 && zero == zero_tie::refused))
        err_signal(err::domain, why::native_tie_number_invalid);
    return items;
}

action sysfn_ntie() {
    const auto items = nf_tie_argument(1, 2, zero_tie::allowed);
    if (items.size() == 1) return nf_tie_file(std::int32_t(items[0]), {.else_read_only = true}, false);
    const std::int64_t access = items[1] & access_bits, share = items[1] / share_unit;
    // Both parts are tested before they index a table. A negative mode needs its own test, since
    // its parts can look valid: -15 gives access 1 and share 0.
    if (access >= std::ssize(accesses) || items[1] < 0 || share >= std::ssize(denials))
        err_signal(err::domain, why::invalid_mode);
    const open_for use = accesses[access];
    // Captures by value, so that it does not depend on the locals of this function once
    // thr_await_reader has it.
    const auto tie = [=, number = std::int32_t(items[0]), denied = denials[share]](open_file pipe) {
        return nf_tie_file(number, {.use = use, .denied = denied, .pipe = std::move(pipe)}, false);
    };
    const std::u32string name = nf_left_file_name();
    if (use == open_for::both || !thr_leads_to_stream(name)) return tie(open_file());
    if (use == open_for::writing) return thr_await_reader(name, tie);
    return tie(os_open_stream(nf_system_path(name), use)); // who reads it waits for the other end
}

action sysfn_ncreate() {
    enum class option { principal, unique, if_exists };
    static constexpr option_keyword_row<option> options[] = {{option::unique, U"Unique"},
                                                             {option::if_exists, U"IfExists"}};
    static constexpr option_keyword_row<open_for> rules[] = {{open_for::new_file, U"Error"},
                                                             {open_for::replacing, U"Replace"}};
    open_mode mode{open_for::new_file};
    bool unique = false;
    op_variant_options_each(options, principal_option::none, [&](option which, slot& value) {
        if (which == option::unique) unique = op_variant_boolean(value);
        if (which == option::if_exists) mode.use = op_variant_match_keyword(rules, value);
    });
    // With Unique, the IfExists rule does not affect the opening: pff_create_unique uses
    // open_for::new_file whatever the mode says.
    return nf_tie_file(std::int32_t(nf_tie_argument(1, 1, zero_tie::allowed)[0]), std::move(mode), unique);
}

action sysfn_nuntie() {
    pock_require_array(reg.right, why::native_invalid_right_argument);
    if (reg.right->rank() > 1) err_signal(err::rank, why::native_invalid_right_argument);
    if (reg.right->item_count() == 0) { // ⎕NUNTIE ⍬ unties nothing: it brings to the disk what was written
        // The event goes first, so that what its listeners write, as map_ws_event does when it
        // flushes the mappings, comes before the ties are checked.
        exec_broadcast_ws_event(ws_event::idle);
        for (const nf_tie_record& tie : tied_files()) nf_require_arrived(tie);
    }
    std::vector<std::int32_t> untied;
    for (const std::int64_t number : pock_ints(reg.right, why::native_tie_number_invalid)) {
        if (!is_tie_or_zero(number)) err_signal(err::domain, why::native_tie_number_invalid);
        // A number without a tie is passed over and is missing from the result. An invalid one
        // signals only when its turn comes, after the ties before it have been closed.
        if (nf_tie_record* const tie = nf_look_up(number)) {
            untied.push_back(tie->number);
            nf_close_slot(*tie);
        }
    }
    return give_shy(vector_of_int32(untied));
}

action sysfn_nerase() {
    const std::u32string name = nf_left_file_name();
    nf_tie_record& tie = the_tie();
    if (name != tie.name) err_signal(err::file_name, why::native_file_name_mismatch, nf_name_text(tie.name));
    // The name may lead to another file by now, which must not be deleted in place of the tied
    // one. The slot is closed only after the deletion, so a failure keeps the tie.
    if (!still_has_its_name(tie) || !os_delete_file(nf_system_path(name)))
        nf_signal(nf_group::name, why::native_file_not_deleted, name);
    const std::int32_t number = tie.number;
    nf_close_slot(tie);
    return give_shy(pock_from_int(number));
}

action sysfn_nrename() {
    const std::u32string name = nf_left_file_name();
    // This refuses the tie's own present name as well.
    if (nf_find_tie_by_name(name)) err_signal(err::domain, why::native_file_already_tied);
    nf_tie_record& tie = the_tie();
    if (!still_has_its_name(tie) || !os_rename(nf_system_path(tie.name), nf_system_path(name), if_exists::fail)) {
        // A rename cannot cross volumes, so that one failure is answered by copying. Others are
        // reported, among them a target that exists, which if_exists::fail protects.
        if (os_error() != os_err::other_volume) nf_signal(nf_group::name, why::named_file_not_opened, tie.name);
        move_to_other_volume(tie, name);
    }
    tie.name = name;
    return give_shy(pock_from_int(tie.number));
}

action sysfn_nsize() { return give(pock_from_float(double(thr_tied_size(the_tie())))); }

action sysfn_nresize() {
    const std::vector<std::int64_t> sizes = pock_ints(reg.left, why::length_is_invalid);
    // An empty left argument means 0, which empties the file. Items after the first are not looked
    // at.
    const std::int64_t size = sizes.empty() ? 0 : sizes[0];
    if (size < 0) err_signal(err::domain, why::length_is_invalid);
    const nf_tie_record& tie = the_tie();
    nf_require_more_than(open_for::reading, tie, why::unable_to_truncate_file);
    if (!nf_set_end(tie.file, size)) nf_signal(nf_group::transfer, why::unable_to_truncate_file, tie.name);
    nf_mark_dirty(tie.file);
    return give_shy(pock_from_int(tie.number));
}

// Goes through the slots in the same order as sysfn_nnums, so name i belongs to number i as long
// as no tie changes in between.
action sysfn_nnames() {
    std::vector<std::u32string> names;
    for (const nf_tie_record& tie : tied_files()) names.push_back(tie.name);
    return give(pock_text_matrix(names));
}

action sysfn_nnums() {
    std::vector<std::int32_t> numbers;
    for (const nf_tie_record& tie : tied_files()) numbers.push_back(tie.number);
    return give(vector_of_int32(numbers));
}

} // namespace zalvor
