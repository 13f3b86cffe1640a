/*
 * Checks the value in the axis register, converts it and then releases the register. The number of
 * items is checked first, so that they fit the caller's variables. Where axes are wanted, the
 * conversion is given ⎕IO and the limit; where a plain number is wanted, it is read unchanged.
 */
#include "scalar/axis.h"

#include "codes/err.h"
#include "codes/messages/general_messages.h"
#include "memory/regs.h"
#include "memory/values/fastacc.h"
#include "spaces/sysvars/quadvar.h"

namespace zalvor {

namespace {

[[noreturn]] void invalid_axis(std::uint32_t error) { err_signal(error, why::invalid_axis); }

// How many items the axis register has. They may be text or nested only when there are none.
word count_axes() {
    if (!facc_is_control_array(reg.axis.value)) invalid_axis(err::domain);
    if (reg.axis->rank() > 1) invalid_axis(err::rank);
    return reg.axis->item_count();
}

void take_axes(unsigned* axes, word count, unsigned limit) {
    // An empty list may be text or nested, so no conversion routine is looked up for it.
    if (count != 0) {
        const auto convert = facc_routine_for(facc_index_kernels, reg.axis.value);
        const facc_status status = convert(axes, reg.axis->data(), count, std::uint32_t(quad_io()), limit);
        if (status != facc_status::converted) invalid_axis(status == facc_status::too_high ? err::rank : err::domain);
    }
    reg.axis.release();
}

} // namespace

unsigned op_axis_list(unsigned (&axes)[max_rank], unsigned limit) {
    const word count = count_axes();
    if (count > max_rank) invalid_axis(err::length);
    take_axes(axes, count, limit);
    return unsigned(count);
}

unsigned prim_axis_single(unsigned rank, bool last) {
    // Rank 3 gives 2 for the last axis and 0 for the first; rank 0 gives 0 either way.
    if (reg.axis.empty()) return last && rank != 0 ? rank - 1 : 0;
    if (count_axes() != 1) invalid_axis(err::length);
    unsigned axis;
    take_axes(&axis, 1, rank);
    return axis;
}

double facc_axis_number() {
    if (count_axes() != 1) invalid_axis(err::length);
    const auto read = facc_routine_for(facc_double_readers, reg.axis.value);
    double axis = 0;
    // Whatever error the reading raises is replaced by the one for an invalid axis.
    if (err_guard([&] { axis = read(reg.axis->data(), 0); })) invalid_axis(err::domain);
    reg.axis.release();
    return axis;
}

unsigned op_axis_mask(unsigned count, const unsigned* axes) {
    unsigned mask = 0;
    for (unsigned i = 0; i < count; ++i) {
        // Axes 0 and 2 make 0b101. They have to be below 32, the width of the mask.
        if (mask >> axes[i] & 1) err_signal(err::domain, why::repeated_axis);
        mask |= 1u << axes[i];
    }
    return mask;
}

} // namespace zalvor
