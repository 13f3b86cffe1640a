/*
 * Turns an array of counts into the places of its items, each place repeated as often as the item
 * there says. Booleans, and integers that turn out to be zeros and ones, stay as bits in reg.right
 * and go with an empty list of counts, so the total and the visitors ask for the element type
 * before they look at the counts. Long integer vectors are handed to replication instead.
 * Otherwise the total comes first, because the result is allocated in full and then filled in
 * ravel order: plain positions for a vector, index vectors for higher ranks.
 */
#include "arrays/search/where.h"

#include "arrays/mixed.h"
#include "arrays/replicate.h"
#include "arrays/search/itemhash.h"
#include "arrays/shape.h"
#include "codes/err.h"
#include "codes/messages/file_messages.h"
#include "codes/messages/general_messages.h"
#include "kernels/kern_table.h"
#include "memory/values/fsup.h"
#include "memory/values/number_types.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "scalar/first_index.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>
#include <bit>
#include <cstring>

namespace zalvor {

namespace {

using enum element_type;

// Calls visit(position, how often) for the items that aren't 0, in ravel order.
template <class Visit> void visit_bits(const std::uint8_t* bits, word count, Visit&& visit) {
    for (word at = 0; at < count; at += 64) {
        // The first item of a byte is its highest bit, so after the byte swap the leading zeros
        // tell how far the next one lies from `at`. Only bytes that hold items are copied: 70
        // items leave 6 for the second round, which is one byte.
        word part = 0;
        std::memcpy(&part, bits + at / 8, std::min<word>(8, (count - at + 7) / 8));
        part = __builtin_bswap64(part);
        // Bits behind the last item don't count, whatever they hold: with 6 items left only the
        // top 6 bits pass. A full part has to skip this, as a shift by 64 is undefined.
        if (count - at < 64) part &= ~(~word(0) >> (count - at));
        for (; part != 0; part &= ~(word(1) << 63 >> std::countl_zero(part)))
            visit(at + word(std::countl_zero(part)), 1);
    }
}
template <class Visit> void visit_items(const std::vector<std::int64_t>& counts, Visit&& visit) {
    if (reg.right->element() == boolean) return visit_bits(reg.right->data(), reg.right->item_count(), visit);
    for (word i = 0; i < counts.size(); ++i)
        if (counts[i] != 0) visit(i, word(counts[i]));
}

word total_of(const std::vector<std::int64_t>& counts) {
    if (reg.right->element() == boolean)
        return word(kernels::kern_table.count_ones(reg.right->data(), 0, reg.right->item_count()));
    // The check for negative numbers belongs here, before the visitors turn the counts into
    // unsigned words and repeat that often.
    word total = 0;
    for (const std::int64_t n : counts) {
        if (n < 0) err_signal(err::domain, why::where_right_argument_is_negative);
        if (__builtin_add_overflow(total, word(n), &total)) err_signal(err::limit);
    }
    return total;
}

template <class T>
void write_positions(element_type type, const std::vector<std::int64_t>& counts, word total, word origin) {
    pocket* const made = pock_new(type, 1, total);
    reg.result.set(made);
    T* out = made->data<T>();
    // The kernels write int16 and int32 only; bits whose positions fit int8 or need double take
    // the general way below.
    if (reg.right->element() == boolean && (type == int16 || type == int32))
        return kernels::kern_table.where[type == int32](out, total, reg.right->data(), reg.right->item_count(),
                                                        std::int32_t(origin));
    // With origin 1 the counts 2 0 1 give 1 1 3.
    visit_items(counts, [&](word i, word times) {
        for (; times != 0; --times) *out++ = T(i + origin);
    });
}

// One vector of indices for each; items that occur more than once share theirs.
template <class T>
void write_index_vectors(element_type type, const std::vector<std::int64_t>& counts, word total, word origin) {
    const unsigned rank = reg.right->rank();
    temp_entry all{pock_new(nested, 1, total)};
    word done = 0;
    const auto add = [&](word position, word times) {
        pocket* const index = pock_new(type, 1, rank);
        // Takes the position apart from the last axis to the first. In shape 2 3 with origin 1,
        // position 4 gives 4 % 3 + 1 = 2, then 4 / 3 = 1 and 1 % 2 + 1 = 2, so 2 2. Axes of length
        // 0 are taken as 1, because the empty result below asks for an index too.
        for (unsigned axis = rank; axis-- > 0; position /= std::max<word>(reg.right->shape()[axis], 1))
            index->data<T>()[axis] = T(position % std::max<word>(reg.right->shape()[axis], 1) + origin);
        // The reference count is set at once to the number of items that will hold the vector.
        // With no items it is still 1, for the prototype.
        index->count = std::max<word>(times, 1);
        std::fill_n(all->items() + done, index->count, held(index));
        done += times;
    };
    // An empty nested result still needs its first item as the prototype: a vector of as many
    // zeros as the argument has axes, whatever the origin.
    if (total == 0) {
        add(0, 0);
        std::fill_n(all->items()[0]->data<T>(), rank, T(0));
    } else if (reg.right->element() == boolean) { // making the vectors moves the bits
        for (word i = 0, n = reg.right->item_count(); i < n; ++i)
            if (bit_at(reg.right->data(), i)) add(i, 1);
    } else {
        visit_items(counts, add);
    }
    reg.result.take(all);
}

// Zeros and ones in wider items become bits, which have the quicker kernels.
void pack_zeros_and_ones() {
    const element_type type = reg.right->element();
    const word count = reg.right->item_count();
    if (type < int8 || type > int32 || count < 2) return;
    if (pock_narrowest_type(type, reg.right->data(), count) != boolean) return;
    const std::int32_t one = 1; // begins with the one of the narrower types
    // The bits are a new array, and the items are looked up through reg.right only after it has
    // been allocated.
    temp_entry bits;
    pock_new_like(bits, boolean, reg.right);
    kernel_of_equal_item(type)(bits->data(), &one, reg.right->data(), count, 0);
    reg.right.take(bits);
}

// A long vector of integers replicates its own positions.
bool where_by_replication() {
    constexpr word many = INT16_MAX + 1;
    const element_type type = reg.right->element();
    const word count = reg.right->item_count();
    // Every test comes before the registers change, so after false the caller goes on with the
    // argument as it was. The upper limit keeps all positions within int32.
    if (reg.right->rank() != 1 || type < int8 || type > int32 || count < many || count >= INT32_MAX) return false;
    if (scal_any_negative(reg.right.get())) return false;
    // The counts become the left argument and the positions the right one: 2 0 1 replicates 1 2 3
    // to 1 1 3.
    reg.left.take(reg.right);
    reg.right.set(pock_new(int32, 1, count));
    kernels::kern_table.count_up[kernel_row(int32)](reg.right->data(), quad_io(), count);
    prim_replicate_expand(0, false);
    return true;
}

// The argument as numbers; bits stay where they are.
std::vector<std::int64_t> read_counts() {
    if (reg.right->is_character() || reg.right->is_nested()) {
        if (reg.right->item_count() != 0) // ⍸'ab' says "Invalid mode", like ⎕NTIE
            err_signal(err::domain, reg.right->rank() == 0 ? why::number(why::where_right_argument_must_be_integer)
                                                           : why::invalid_mode);
        return {};
    }
    // Squeezing may turn floating numbers into booleans, so the test for bits has to come after
    // it.
    if (info_of(reg.right->element()).floating) pock_squeeze(reg.right.get());
    if (reg.right->element() == boolean) return {};
    return pock_ints(reg.right, why::where_right_argument_must_be_integer);
}

} // namespace

action prim_where() {
    exec_resolve_cell(reg.right);
    prim_enclose_ref_in_slot(reg.right);
    pack_zeros_and_ones();
    if (where_by_replication()) return action::act_none;
    const std::vector<std::int64_t> counts = read_counts();
    // A scalar has no axes, so each of its indices is an empty vector: ⍸3 becomes 3⍴⊂⍬.
    if (reg.right->rank() == 0) { // as many indices without numbers
        reg.left.take(reg.right);
        temp_entry none{pock_empty_numeric()};
        reg.right.take(none);
        prim_enclose_in_slot(reg.right);
        return prim_reshape();
    }
    const word total = total_of(counts), origin = word(quad_io());
    const unsigned rank = reg.right->rank();
    word longest = 0;
    for (unsigned i = 0; i < rank; ++i) longest = std::max(longest, reg.right->shape()[i]);
    // No index exceeds the longest axis, counted from the origin, so this one number settles the
    // type for all axes: shape 2 300 with origin 1 needs room for 300.
    const word highest = longest + origin - 1;
    const auto write = [&](auto sample, element_type type) {
        using T = decltype(sample);
        rank == 1 ? write_positions<T>(type, counts, total, origin)
                  : write_index_vectors<T>(type, counts, total, origin);
    };
    switch (const element_type type = type_for_numbers_up_to(double(highest))) {
    case int8: write(std::int8_t(), type); break;
    case int16: write(std::int16_t(), type); break;
    case int32: write(std::int32_t(), type); break;
    default: write(double(), type);
    }
    return action::act_none;
}

} // namespace zalvor
