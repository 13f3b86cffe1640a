/*
 * Tunes the searches through numbers that are range-checked before they are stored, and offers a
 * model of unique written in APL.
 */
#include "system/ibeam/same_ibeam.h"

#include "arrays/search/search.h"
#include "codes/messages/general_messages.h"
#include "core/exec.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"

namespace zalvor {

namespace {

action tune(std::int32_t& setting, std::int32_t highest) {
    const std::int32_t before = setting;
    const bool asks = reg.right->is_numeric() && reg.right->rank() == 1 && reg.right->item_count() == 0;
    if (!asks) setting = pock_require_numeric_singleton(reg.right.value, 0, highest, why::invalid_right_argument);
    // A question is answered even where no result is expected, a change only where one is.
    return asks || exec.modes.result_expected ? give(pock_from_int(before)) : action::act_none;
}

} // namespace

action same_ibeam_hash_bits() {
    constexpr std::int32_t most_bits = 3;
    return tune(same_tuning.hash_bits, most_bits);
}

action same_ibeam_direct_limit() {
    constexpr std::int32_t most_bytes = 1 << 24;
    return tune(same_tuning.direct_limit, most_bytes);
}

action same_unique_model() {
    reg.left.release();
    // 1/ makes a vector of a scalar, and an item stays if its first occurrence is where it stands.
    // For 3 1 3 the first places are 1 2 1, so the third item goes.
    return exec_run_apl_source(apl_source::unique_model, "{{⍵⌿⍨(⍳≢⍵)=⍳⍨⍵}1/⍵}");
}

action ibx_switch_byte(std::uint8_t& switches) {
    if (reg.left) err_signal(err::syntax);
    if (reg.right->rank() > 1) err_signal(err::rank);
    // Only a scalar sets the byte, so a vector of one item is a LENGTH ERROR.
    if (reg.right->rank() == 1 && reg.right->item_count() != 0) err_signal(err::length);
    const std::uint8_t before = switches;
    if (reg.right->rank() == 0)
        switches = std::uint8_t(pock_require_numeric_singleton(reg.right.value, 0, INT8_MAX, why::none));
    return give(pock_from_int(before));
}

} // namespace zalvor
