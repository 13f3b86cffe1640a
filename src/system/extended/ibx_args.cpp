/*
 * Checks the stored type, shape and range of arguments for the ⌶ services and brings results to
 * the type they promise. A failed demand signals its error, and a passed one hands the operand on,
 * so demands chain. Results go through reg.result, which stored_as and from_zero change only when
 * the action before them was act_none.
 */
#include "system/extended/ibx_args.h"

#include "core/exec.h"
#include "kernels/kern_table.h"
#include "memory/values/items.h"
#include "memory/values/number_types.h"
#include "memory/values/squeeze.h"
#include "memory/values/unshare.h"
#include "spaces/sysvars/quadvar.h"

namespace zalvor::ibx {

namespace {

void find_extremes(operand numbers, std::uint8_t* both) {
    const unsigned column = kernel_row(numbers.type());
    // Row 1 gives the lowest item and row 0 the highest, which lands one item further on.
    kernels::kern_table.extreme[1][column](both, numbers->data(), numbers.count());
    kernels::kern_table.extreme[0][column](both + info_of(numbers.type()).bytes, numbers->data(), numbers.count());
}

} // namespace

std::int32_t operand::item(word i) const { return pock_item_int(of(integers_or_bits).operator->(), i, 0); }

operand operand::of(type_set types, std::uint32_t error) const {
    // Zeros and ones are often left in bytes, until somebody needs the room.
    if (types.has(boolean) && !types.has(type()) && slot_->is_plain() && slot_->rank() != 0) pock_squeeze(slot_.get());
    return that(types.has(type()) || (types.has(boolean) && slot_->is_numeric() && count() == 0), error);
}

bool operand::is_selector(int highest) const {
    return slot_->rank() == 0 && integers_or_bits.has(type()) && item(0) >= 0 && item(0) <= highest;
}

held prim_vector_min_max(operand numbers) {
    pocket* const both = pock_new(numbers.type(), 1, 2);
    find_extremes(numbers, both->data());
    return both;
}

bool within(operand x, std::int64_t low, std::int64_t beyond) {
    const word n = x.count();
    if (x.type() == boolean) {
        const auto allowed = [&](bool bit) {
            // A bit value outside the range does no harm if it does not occur: pock_find_bit then
            // answers n.
            return (bit >= low && bit < beyond) || pock_find_bit(x->data(), 0, n, bit) == n;
        };
        return allowed(false) && allowed(true);
    }
    return n == 0 || with_integers(x, [&]<class T>(std::span<T>) {
               T both[2];
               find_extremes(x, reinterpret_cast<std::uint8_t*>(both));
               return both[0] >= low && both[1] < beyond;
           });
}

action stored_as(element_type type, action done) {
    if (done != action::act_none) return done;
    if (reg.result->element() != type) pock_convert_checked(reg.result, type);
    return done;
}

action from_zero(action done) {
    PASS_ON(stored_as(int32, done));
    pock_unshare(reg.result);
    reg.result->type &= ~type_flag::squeezed;
    const std::int32_t origin = quad_io();
    // With ⎕IO 1, indices 3 1 2 become 2 0 1; the result was unshared first because this writes in
    // place.
    for (std::int32_t& index : pock_span<std::int32_t>(reg.result.get())) index -= origin;
    return action::act_none;
}

action by_model(unsigned number, const char* source) { return exec_run_apl_source(apl_source(number), source); }

} // namespace zalvor::ibx
