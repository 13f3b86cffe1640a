#include "arrays/axis.h"

#include "core/err.h"
#include "memory/acc.h"
#include "system/quadvar.h"

#include <algorithm>

namespace zalvor {

unsigned prim_axis_single(unsigned rank, bool last) {
    if (reg.axis.empty()) return last ? std::max(rank, 1u) - 1 : 0;
    temp_entry axis;
    axis.take(reg.axis);
    if (!axis.is_pocket() || !axis->is_array()) err_signal(err::domain, msg::invalid_axis);
    if (axis->item_count() != 1) err_signal(axis->rank() > 1 ? err::rank : err::length, msg::invalid_axis);
    local_acc reader(axis, value_type::int32, msg::invalid_axis);
    reader.next();
    const std::int64_t k = std::int64_t(reader.int32) - quad_io();
    if (k < 0) err_signal(err::domain, msg::invalid_axis);
    if (k >= rank) err_signal(err::rank, msg::invalid_axis);
    return unsigned(k);
}

} // namespace zalvor
