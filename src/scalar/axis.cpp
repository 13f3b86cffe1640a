#include "scalar/axis.h"

#include "codes/err.h"
#include "memory/values/acc.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>

namespace zalvor {

namespace {

[[noreturn]] void invalid_axis(std::uint32_t error) { err_signal(error, msg::invalid_axis); }

bool is_empty_array(const pocket* p) {
    return p->is_array() && std::find(p->shape(), p->shape() + p->rank(), word(0)) != p->shape() + p->rank();
}

// The items of the axis register, which may be text or nested only when there are none.
std::vector<std::int64_t> given_axes() {
    if (!reg.axis.is_pocket() || !(reg.axis->is_numeric() || is_empty_array(reg.axis.get()))) invalid_axis(err::domain);
    if (reg.axis->rank() > 1) invalid_axis(err::rank);
    if (is_empty_array(reg.axis.get())) return {};
    return pock_ints(reg.axis, msg::invalid_axis);
}

unsigned checked_axis(std::int64_t axis, unsigned limit) {
    axis -= quad_io();
    if (axis < 0) invalid_axis(err::domain);
    if (axis >= limit) invalid_axis(err::rank);
    return unsigned(axis);
}

} // namespace

unsigned op_axis_list(unsigned (&axes)[max_rank], unsigned limit) {
    const auto given = given_axes();
    if (given.size() > max_rank) invalid_axis(err::length);
    std::transform(given.begin(), given.end(), axes, [=](std::int64_t axis) { return checked_axis(axis, limit); });
    reg.axis.release();
    return unsigned(given.size());
}

unsigned prim_axis_single(unsigned rank, bool last) {
    if (reg.axis.empty()) return last && rank != 0 ? rank - 1 : 0;
    const auto given = given_axes();
    if (given.size() != 1) invalid_axis(err::length);
    const unsigned axis = checked_axis(given[0], rank);
    reg.axis.release();
    return axis;
}

double prim_axis_number() {
    if (!reg.axis.is_pocket() || !reg.axis->is_numeric()) invalid_axis(err::domain);
    if (reg.axis->rank() > 1) invalid_axis(err::rank);
    if (reg.axis->item_count() != 1) invalid_axis(err::length);
    const double axis = local_acc(reg.axis, value_type::float64, msg::invalid_axis).float64;
    reg.axis.release();
    return axis;
}

unsigned op_axis_mask(unsigned count, const unsigned* axes) {
    unsigned mask = 0;
    for (unsigned i = 0; i < count; ++i) {
        if (mask >> axes[i] & 1) err_signal(err::domain, msg::repeated_axis);
        mask |= 1u << axes[i];
    }
    return mask;
}

} // namespace zalvor
