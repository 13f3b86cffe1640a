// The properties of component files, their history, and copies with other properties.
#include "codes/messages/component_messages.h"
#include "data/serial/swap.h"
#include "files/component/cf_arguments.h"
#include "files/component/cf_components.h"
#include "files/component/engine/cf_block.h"
#include "files/component/engine/cf_journal.h"
#include "files/component/engine/cf_rearrange.h"
#include "files/component/engine/cf_space.h"
#include "files/component/qfile.h"
#include "files/file_results.h"
#include "memory/heap/long_work.h"
#include "runtime/clocks.h"

#include <climits>

namespace zalvor {

namespace {

constexpr auto names_or_pairs = why::property_names_or_pairs_expected;

cf_new_file description_of(const cf_tie_record& f) {
    // Small-span files count as not Unicode, whatever their architecture field holds.
    return {f.layout, f.layout.large && f.header.architecture & architecture::unicode,
            bool(f.header.flags & cf_header::compressed)};
}

std::int8_t property_value(const cf_tie_record& f, char32_t letter) {
    switch (letter) {
    case U'B': return f.layout.transactions;
    case U'C': return f.layout.checksums;
    case U'E': return f.layout.swapped;
    case U'J': return std::int8_t(f.layout.journal);
    // The width of an address in bits: 8 bytes give 64, which still fits an int8.
    case U'S': return std::int8_t(f.layout.word() * CHAR_BIT);
    case U'U': return description_of(f).unicode;
    case U'Z': return description_of(f).compressed;
    default: err_signal(err::domain, why::component_invalid_property_name);
    }
}

action query_properties(const cf_request& request) {
    if (!reg.left->is_character()) err_signal(err::domain, names_or_pairs);
    const cf_permit permit(request, cf_lock_mode::read, cf_access::read);
    const std::u32string letters = pock_to_u32(reg.left.get());
    // The result has the shape of the left argument, so a scalar letter gives a scalar. It is
    // built in reg.result itself, hence act_none at the end.
    pock_new_like(reg.result, element_type::int8, reg.left);
    for (word i = 0; i < letters.size(); ++i)
        reg.result->data<std::int8_t>()[i] = property_value(request.f, letters[i]);
    return action::act_none;
}

struct property_setting {
    char32_t letter;
    std::int64_t value;
};

property_setting setting_of(slot& pair) {
    pock_require_array(pair, names_or_pairs);
    if (pair->rank() != 1) err_signal(err::rank, names_or_pairs);
    if (pair->item_count() != 2) err_signal(err::length, names_or_pairs);
    temp_entry name{pock_item_at(pair, 0)}, value{pock_item_at(pair, 1)};
    pock_require_array(name, names_or_pairs);
    pock_require_array(value, why::invalid_property_value);
    if (name->rank() != 0 || value->rank() != 0) err_signal(err::rank, names_or_pairs);
    if (!name->is_character()) err_signal(err::domain, why::component_invalid_property_name);
    return {pock_to_u32(name.get())[0], pock_int(value, why::invalid_property_value)};
}

std::vector<property_setting> settings_argument() {
    const word count = reg.left->item_count();
    // 'J' 1 is itself one setting, for its first item is plain. In ('J' 1)('C' 1) the first item
    // is a pair, so the items are taken one by one.
    if (count == 2 && reg.left->items()[0]->is_plain()) return {setting_of(reg.left)};
    std::vector<property_setting> settings;
    for (word i = 0; i < count; ++i) {
        temp_entry pair{pock_item_at(reg.left, i)};
        settings.push_back(setting_of(pair));
    }
    return settings;
}

// Only the long header has room for the flag `compressed`. So it is taken away before the header may become short, and
// set after it has become long.
void change_properties(cf_tie_record& f, const cf_new_file& wanted) {
    if (!wanted.compressed) f.header.flags &= ~cf_header::compressed;
    // There are two commits: this one writes the cleared flag while the header still has its old
    // form, the last one writes what belongs to the new form.
    cf_commit(f);
    cf_variant_apply(f, wanted.properties);
    if (wanted.compressed) f.header.flags |= cf_header::compressed;
    // Only the Unicode bit is replaced, and the other architecture bits stay.
    f.header.architecture =
        (f.header.architecture & ~architecture::unicode) | (wanted.unicode ? architecture::unicode : 0);
    if (f.layout.extended && f.header.created.seconds == 0) { // it has just become long, and knows no time yet
        f.header.updated = cf_time_now();
        f.header.created = {cf_owner(f), f.header.updated.seconds, f.header.updated.microseconds}; // the owner stays
    }
    cf_commit(f);
}

// Nothing in the file changes until every setting has been read and checked, so a mistake in the
// last one leaves the properties as they were. For the same reason property_value still finds the
// old values, which are the result in the order of the settings.
action set_properties(const cf_request& request) {
    cf_tie_record& f = request.f;
    cf_refuse_in_transaction(f);
    const cf_permit permit(request, cf_lock_mode::write, cf_access::set_matrix);
    cf_new_file wanted = description_of(f);
    std::u32string given;
    std::vector<std::int32_t> before;
    for (const auto [letter, value] : settings_argument()) {
        cf_set_property(wanted, letter, value);
        // A letter may come only once: ('J' 1)('J' 2) is a DOMAIN ERROR.
        if (given.find(letter) != given.npos) err_signal(err::domain, why::duplicated_property_setting);
        given += letter;
        before.push_back(property_value(f, letter));
    }
    cf_check_property_rules(wanted, given.find(U'Z') != given.npos);
    // Under a shared tie only Z may be set. With Z and J together, the J is enough for the error.
    if (f.shared && given.find_first_not_of(U'Z') != given.npos)
        cf_error(f, err::domain, why::file_must_be_exclusively_tied);
    change_properties(f, wanted);
    return give(vector_of_int32(before));
}

// Copies.

// Blocks can be taken as they are when their trailers are what the copy needs.
bool takes_raw_blocks(const cf_tie_record& source, const cf_tie_record& copy) {
    return source.layout.checksums == copy.layout.checksums && source.layout.swapped == copy.layout.swapped;
}

file_offset copy_raw_block(const cf_tie_record& source, file_offset block, cf_tie_record& copy) {
    const auto size = cf_component_size(source, block);
    if (!size) cf_error(source, err::file_component_damaged, why::invalid_length_in_component_header);
    const file_offset target = cf_space_alloc(copy, *size);
    cf_block_copy(source, block, copy, target, *size);
    copy.header.sequence = std::max(copy.header.sequence, source.header.sequence);
    return target;
}

void copy_access_matrix(const cf_tie_record& source, cf_tie_record& copy, bool raw) {
    const file_offset block = source.header.access_matrix;
    if (block == 0) return;
    temp_entry matrix;
    if (!raw) cf_component_read(source, block, matrix, cf_access_matrix);
    copy.header.access_matrix = raw ? copy_raw_block(source, block, copy)
                                    : cf_component_write_new(copy, matrix, {cf_access_matrix, cf_time_now()});
    // Counts up whichever way the matrix came. A rewritten matrix is stamped with the time of the
    // copying, a raw one is the block as it was.
    ++copy.header.access_version;
}

// Answers whether all have been copied before the time was over.
bool copy_components(cf_tie_record& source, cf_tie_record& copy, const cf_copy_options& options) {
    const double start = rt_elapsed_ms();
    // The copy's own next number is the place to go on from, and each append must move it. With an
    // empty source the loop does not run, and the copy counts as complete.
    while (copy.header.next != source.header.next) {
        ws_work_on();
        const file_offset block = cf_component_block(source, copy.header.next);
        if (options.raw && takes_raw_blocks(source, copy)) {
            cf_append_block(copy, copy_raw_block(source, block, copy));
        } else {
            temp_entry value;
            cf_component_read(source, block, value, copy.header.next);
            cf_append(copy, value);
        }
        // Committed after each component, so a copy that stops here can be continued from the next
        // one.
        cf_commit(copy);
        // Tested after a component has been copied, so each call makes progress however short the
        // time. A timeout of 0 means no limit.
        if (options.timeout != 0 && rt_elapsed_ms() - start > double(options.timeout)) break;
    }
    return copy.header.next == source.header.next;
}

// The copy gets its journal only when it is complete, but at once the long header that a journal needs.
cf_tie_record& begin_copy(const cf_tie_record& source, const cf_new_file& wanted, bool raw) {
    const std::int32_t number = cf_tie_slot_claim(0);
    cf_new_file unjournaled = wanted;
    // Takes the journal level out and keeps in extended whether there was one: level 2 leaves
    // journal 0 and extended true. The caller's wanted still has the real level for fill_copy.
    unjournaled.extended = std::exchange(unjournaled.properties.journal, 0) != 0;
    unjournaled.properties.transactions = false;
    cf_tie tie = cf_create(cf_full_name_argument(reg.left), unjournaled);
    tie->unfinished_copy = true;
    tie->passnumber = source.header.access_matrix != 0 ? source.passnumber : 0;
    // Both start at the source's first number, so components keep their numbers: for a source with
    // 5 to 9 the copy starts with 5 as its next.
    tie->header.first = tie->header.next = source.header.first;
    copy_access_matrix(source, *tie, raw && takes_raw_blocks(source, *tie));
    cf_commit(*tie);
    return cf_tie_enter(std::move(tie), number);
}

// The left argument is the pair that an unfinished ⎕FCOPY gave: the tie number and the next
// component.
cf_tie_record& continued_copy(const cf_tie_record& source) {
    constexpr auto wrong = why::component_invalid_left_argument;
    if (reg.left->rank() != 1) err_signal(err::rank, wrong);
    if (reg.left->item_count() != 2) err_signal(err::length, wrong);
    const std::vector<std::int64_t> items = pock_ints(reg.left, wrong);
    cf_tie_record& copy = cf_tie_lookup(items[0]);
    // The number must be where the copy stands, so no component is skipped or copied twice. If it
    // is also the source's next, there is nothing left to copy, and that is an error too.
    if (items[1] != copy.header.next || items[1] == source.header.next)
        err_signal(err::domain, why::invalid_component_number);
    if (copy.shared) cf_error(copy, err::file_access, why::file_must_be_exclusively_tied);
    // A copy still marked as unfinished goes on without an access test. Any other must allow
    // appending under its own passnumber.
    if (!copy.unfinished_copy) cf_require_access({copy, copy.passnumber}, cf_access::append);
    return copy;
}

bool fill_copy(cf_tie_record& source, cf_tie_record& copy, const cf_new_file& wanted, const cf_copy_options& options) {
    const cf_lock lock(copy, copy.unfinished_copy ? cf_lock_mode::maintain : cf_lock_mode::write);
    const bool complete = copy_components(source, copy, options);
    // Only now do the journal and the transactions that begin_copy left out come into force. This
    // needs unfinished_copy still set, so the mark is taken away last.
    if (complete && copy.unfinished_copy) cf_variant_apply(copy, wanted.properties);
    // Done after the first round even when the time ran out, so the partial copy stays for the
    // next call.
    if (copy.being_created) cf_finish_creation(copy);
    if (complete) copy.unfinished_copy = false;
    return complete;
}

} // namespace

action sysfn_fprops() {
    const cf_request request = cf_tie_argument();
    pock_require_array(reg.left, names_or_pairs);
    if (reg.left->rank() > 1) err_signal(err::rank, names_or_pairs);
    return reg.left->is_nested() ? set_properties(request) : query_properties(request);
}

action sysfn_fcopy() {
    const cf_request request = cf_tie_argument();
    cf_tie_record& source = request.f;
    const cf_permit permit(request, cf_lock_mode::read, cf_access::copy);
    cf_new_file wanted = description_of(source);
    wanted.properties.large = true;
    cf_copy_options options;
    cf_read_file_options(wanted, &options);
    if (options.raw && !source.layout.large) err_signal(err::file_access, why::option_invalid_with_small_span_files);
    // The lock is given up between the calls of a timed copy, so the source has to be tied frozen.
    if (options.timeout != 0 && !source.frozen)
        cf_error(source, err::file_access, why::file_must_be_tied_in_frozen_mode);

    const bool continues = options.timeout != 0 && reg.left.is_pocket() && reg.left->is_numeric();
    cf_tie_record& copy = continues ? continued_copy(source) : begin_copy(source, wanted, options.raw);
    bool complete;
    try {
        complete = fill_copy(source, copy, wanted, options);
    } catch (...) {
        // This also discards an unfinished copy that an earlier call began. A finished copy that
        // was being extended stays tied.
        if (copy.unfinished_copy) cf_untie(copy)->being_created = true; // and so it is deleted
        throw;
    }
    if (complete) return give(pock_from_int(copy.number));
    // Two numbers, to be given back as the left argument: 3 17 says that the copy is tied to 3 and
    // that component 17 comes next.
    return give(
        vector_of_items(2, [&](word i) { return pock_from_u64(i == 0 ? word(copy.number) : copy.header.next); }));
}

action sysfn_fhist() {
    const cf_request request = cf_tie_argument();
    const cf_tie_record& f = request.f;
    const cf_permit permit(request, cf_lock_mode::read, cf_access::history);
    enum row { created, matrix_set = 2, updated = 4, rows }; // the rows between are always 0
    std::array<cf_stamp, rows> history{};
    if (f.header.created.seconds != 0)
        history[created] = {cf_owner(f), f.header.created.seconds, f.header.created.microseconds};
    const bool has_matrix = f.layout.extended && f.header.access_matrix != 0;
    // Without an access matrix this row repeats the creation.
    history[matrix_set] = has_matrix ? cf_component_information(f, f.header.access_matrix).stamp : history[created];
    history[updated] = f.header.updated;
    temp_entry table{pock_new_matrix(element_type::nested, rows, 2)};
    return give(fill_items(table, [&](word i) {
        // Items run row by row, two to a row: item 5 is row 2, column 1, the time at which the
        // matrix was set.
        const cf_stamp& stamp = history[i / 2];
        return i % 2 == 0 ? pock_from_u64(stamp.user) : cf_sixtieths(stamp);
    }));
}

} // namespace zalvor
