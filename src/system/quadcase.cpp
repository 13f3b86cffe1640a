/*
 * Maps the case of text: the left argument selects a scalar function, and scal_monadic applies it
 * to the right argument.
 */
#include "system/quadcase.h"

#include "codes/err.h"
#include "codes/messages/general_messages.h"
#include "memory/values/acc.h"
#include "memory/values/items.h"
#include "scalar/scal.h"

namespace zalvor {

action sysfn_quad_c() {
    constexpr std::int32_t upper = 1, lower = -1, fold = -3;
    // Folding is what happens without a left argument, just as with ¯3.
    std::int32_t wanted = fold;
    if (!reg.left.empty())
        wanted = pock_require_numeric_singleton(reg.left.value, INT32_MIN, INT32_MAX, why::invalid_left_argument);
    // The choice is in `wanted` by now; the left register is emptied because the mapping takes one
    // argument only.
    reg.left.release();
    switch (wanted) {
    case upper: return scal_monadic(scal_upper_case);
    case lower: return scal_monadic(scal_lower_case);
    case fold: return scal_monadic(scal_fold_case);
    default: err_signal(err::domain, why::invalid_left_argument);
    }
}

action ibeam_case_map() {
    bool upper = false;
    if (!reg.left.empty()) {
        pock_require_array(reg.left, why::invalid_left_argument);
        if (reg.left->rank() > 1) err_signal(err::rank, why::invalid_left_argument);
        if (reg.left->item_count() != 1) err_signal(err::length, why::invalid_left_argument);
        // A scalar or one-item vector will do, but its item must be a boolean: 1 means upper case,
        // 0 lower, as does no left argument.
        local_acc flag(reg.left, value_type::boolean, why::invalid_left_argument);
        flag.next();
        upper = flag.boolean;
    }
    reg.left.release();
    return scal_monadic(upper ? scal_upper_text : scal_lower_text);
}

} // namespace zalvor
