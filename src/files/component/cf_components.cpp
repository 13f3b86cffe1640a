/*
 * Appends, replaces, reads and drops components by number. Each function checks the form of its
 * argument, takes a permit, which locks the file and checks the access, and then compares the
 * numbers with the header, whose bounds hold still only under that lock. A number leads to a key,
 * the key to a slot in the index, and the slot to a block. Writers fill a block before they point
 * the index at it, and commit before the permit goes.
 */
#include "files/component/cf_components.h"

#include "codes/messages/component_messages.h"
#include "files/component/cf_arguments.h"
#include "files/component/engine/cf_block.h"
#include "files/component/engine/cf_index.h"
#include "files/component/engine/cf_journal.h"
#include "files/component/qfile.h"
#include "files/file_results.h"
#include "memory/heap/long_work.h"

namespace zalvor {

namespace {

// Components run from first up to but not including next: with first 3 and next 8, 3 to 7 exist.
// The comparison is made in 64 bits, so that the cast to 32 bits loses nothing.
std::uint64_t cf_component_check(const cf_tie_record& f, std::int64_t number) {
    if (number < 0 || number > UINT32_MAX) err_signal(err::domain, why::invalid_component_number);
    if (number < f.header.first || number >= f.header.next) cf_error(f, err::file_index, why::no_such_component);
    return f.header.cf_component_key(std::uint32_t(number));
}

cf_stamp note_update(cf_tie_record& f) {
    const cf_stamp now = cf_time_now();
    if (f.layout.extended) f.header.updated = now;
    return now;
}

// The block under the key, unless there is none or a transaction keeps it.
file_offset block_to_release(cf_tie_record& f, std::uint64_t key) {
    return cf_transaction_shared(f, {key}) ? 0 : cf_index_find(f, f.header, {key});
}

void drop_one(cf_tie_record& f, bool from_front) {
    const std::uint64_t key = f.header.cf_component_key(from_front ? f.header.first : f.header.next - 1);
    // Looked up while the index still has the key; 0 means that nothing is to be released.
    const file_offset block = block_to_release(f, key);
    cf_index_remove(f, key);
    if (block != 0) cf_component_release(f, block);
    if (from_front) {
        ++f.header.first;
        ++f.header.index_base;
    } else {
        --f.header.next;
    }
    if (!f.snapshot) cf_index_trim(f);
}

held numbers_from(std::uint32_t first, word count) {
    const auto filled = [&]<class T>(element_type type, T start) {
        pocket* const numbers = pock_new(type, 1, count);
        for (word i = 0; i < count; ++i) numbers->data<T>()[i] = start + T(i);
        return numbers;
    };
    // The sum is made in 64 bits. Numbers beyond 32-bit integers go out as doubles, which hold
    // them exactly.
    return first + count <= INT32_MAX ? filled(element_type::int32, std::int32_t(first))
                                      : filled(element_type::float64, double(first));
}

std::int64_t scalar_item(word position, std::uint32_t message) {
    temp_entry item{pock_item_at(reg.right, position)};
    if (!item->is_simple_scalar()) err_signal(err::domain, message);
    return pock_int(item, message);
}

// Takes a nested argument such as 3 (1 2 5) 99: tie, component numbers, passnumber. The components
// are read under one lock, so that they belong to the same state of the file, and the first number
// that fails ends the whole call.
action read_several() {
    constexpr auto form = why::tie_and_component_number_expected;
    const word items = reg.right->item_count();
    if (reg.right->rank() > 1) err_signal(err::rank, form);
    if (items != 2 && items != 3) err_signal(err::length, form);
    const std::int32_t tie = cf_checked_tie_number(scalar_item(0, why::component_tie_number_invalid));
    temp_entry given{pock_item_at(reg.right, 1)};
    const std::vector<std::int64_t> numbers = pock_ints(given, why::invalid_component_number);
    if (given->rank() > 1) err_signal(err::rank, why::invalid_component_number);
    const std::int32_t passnumber = items == 3 ? cf_checked_passnumber(scalar_item(2, why::invalid_passnumber)) : 0;

    cf_tie_record& f = cf_tie_lookup(tie);
    const cf_permit permit({f, passnumber}, cf_lock_mode::read, cf_access::read);
    // After the permit, so an empty list still needs the right to read.
    if (numbers.empty()) return give(pock_empty_numeric());
    return give(vector_of_items(numbers.size(), [&](word i) {
        temp_entry value;
        cf_component_read(f, cf_component_block(f, numbers[i]), value, std::uint32_t(numbers[i]));
        return value.give();
    }));
}

} // namespace

file_offset cf_component_block(cf_tie_record& f, std::int64_t number) {
    return cf_index_find(f, f.header, {cf_component_check(f, number)});
}

std::uint32_t cf_append_block(cf_tie_record& f, file_offset block) {
    // The slot is filled before next moves on; if the index can't take it, the file gets no
    // component without a block.
    cf_index_slot(f, {f.header.cf_component_key(f.header.next)}) = block;
    return f.header.next++;
}

std::uint32_t cf_append(cf_tie_record& f, slot& value) {
    if (f.header.next > cf_last_component) cf_error(f, err::file_full, why::cannot_exceed_maximum_component_number);
    return cf_append_block(f, cf_component_write_new(f, value, {f.header.next, note_update(f)}));
}

action sysfn_fappend() {
    const cf_request request = cf_tie_argument();
    const cf_permit permit(request, cf_lock_mode::write, cf_access::append);
    const std::uint32_t number = cf_append(request.f, reg.left);
    const ws_uninterrupted whole; // else who goes on after an interrupt writes it twice
    cf_commit(request.f);
    return give_shy(pock_from_u64(number));
}

action sysfn_freplace() {
    const cf_request request = cf_component_argument();
    cf_tie_record& f = request.f;
    const cf_permit permit(request, cf_lock_mode::write, cf_access::replace);
    const std::uint64_t key = cf_component_check(f, request.item);
    // It is 0 when a transaction keeps the old block, which then is neither overwritten nor
    // released.
    const file_offset old = block_to_release(f, key);
    const file_offset block = cf_component_write_new(f, reg.left, {std::uint32_t(request.item), note_update(f), old});
    cf_index_slot(f, {key}) = block;
    // The writer may have reused the old block in place, and then releasing it would free the new
    // value.
    if (old != 0 && old != block) cf_component_release(f, old);
    cf_commit(f);
    return give_shy(pock_from_u64(word(request.item)));
}

action sysfn_fread() {
    if (reg.right.is_pocket() && reg.right->is_nested()) return read_several();
    const cf_request request = cf_component_argument();
    const cf_permit permit(request, cf_lock_mode::read, cf_access::read);
    cf_component_read(request.f, cf_component_block(request.f, request.item), reg.result, std::uint32_t(request.item));
    return action::act_none;
}

// A positive count drops from the front, a negative one from the end. Of components 3 to 7, a
// count of 2 drops 3 and 4, and ¯2 drops 7 and then 6, though its result is 6 7.
action sysfn_fdrop() {
    const cf_request request = cf_count_argument();
    cf_tie_record& f = request.f;
    const bool from_front = request.item > 0;
    const word count = from_front ? word(request.item) : -word(request.item);
    if (count > UINT32_MAX) err_signal(err::domain, why::invalid_component_count);
    const cf_permit permit(request, cf_lock_mode::write, cf_access::drop);
    if (count > f.header.count()) cf_error(f, err::file_index, why::too_few_components_in_file);
    // Made now, because drop_one moves first and next.
    if (exec.modes.result_expected)
        reg.result.set(numbers_from(from_front ? f.header.first : f.header.next - std::uint32_t(count), count));
    if (count != 0) note_update(f);
    // After each turn the index and the header agree again, so the work may be committed in
    // between.
    for (word dropped = 0; dropped < count; ++dropped) {
        if (ws_interrupt_pending) cf_commit(f); // what has been dropped stays so
        ws_work_on();
        drop_one(f, from_front);
        cf_commit_if_large(f);
    }
    cf_commit(f);
    return action::act_none;
}

action sysfn_frdci() {
    const cf_request request = cf_component_argument();
    const cf_permit permit(request, cf_lock_mode::read, cf_access::read_information);
    const cf_component_header header = cf_component_information(request.f, cf_component_block(request.f, request.item));
    // The length covers all that follows the component header, a trailer included, so the size is
    // that of what is stored and not of the value.
    const word size_and_user[] = {request.f.layout.component_header() + header.length, header.stamp.user};
    return give(vector_of_items(std::size(size_and_user) + 1, [&](word i) {
        return i < std::size(size_and_user) ? pock_from_u64(size_and_user[i]) : cf_sixtieths(header.stamp);
    }));
}

} // namespace zalvor
