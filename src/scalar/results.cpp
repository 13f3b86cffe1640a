#include "scalar/results.h"

#include "memory/values/pockutil.h"

namespace zalvor {

void scal_result_decimal(decimal_value x) {
    pocket* const p = pock_new(element_type::decf_bid, 0, 1);
    *p->data<decimal_value>() = x;
    p->type |= type_flag::squeezed;
    reg.result.set(p);
}

void scal_result_complex(complex_value z) {
    pocket* const p = pock_new(element_type::cmpx, 0, 1);
    *p->data<complex_value>() = z;
    p->type |= type_flag::squeezed;
    reg.result.set(p);
}

void scal_narrow_decimal(decimal_value x) {
    const bool whole = x == dec_round(x) && x >= dec_from_int64(INT32_MIN) && x <= dec_from_int64(INT32_MAX);
    if (whole)
        scal_narrow_int32(std::int32_t(dec_to_int64(x)));
    else
        scal_result_decimal(x);
}

void scal_narrow_complex(complex_value z) {
    if (z.im == 0)
        scal_narrow_double(z.re);
    else
        scal_result_complex(z);
}

} // namespace zalvor
