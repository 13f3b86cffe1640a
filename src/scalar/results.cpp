/*
 * Stores one decimal number in a new pocket of rank 0, which becomes the result.
 */
#include "scalar/results.h"

#include "memory/values/pockutil.h"

namespace zalvor {

void scal_result_decimal(decimal_value x) {
    pocket* const p = pock_new(element_type::decf_bid, 0, 1);
    *p->data<decimal_value>() = x;
    p->type |= type_flag::squeezed;
    reg.result.set(p);
}

} // namespace zalvor
