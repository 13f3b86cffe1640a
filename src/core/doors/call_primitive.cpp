/*
 * Runs a primitive on given arguments by swapping them with the registers, and swaps back after
 * success and error alike.
 */
#include "core/doors/call_primitive.h"

namespace zalvor {

held exec_call_primitive(handler primitive, held left, held right) {
    temp_entry own_left{pock_share(left)}, own_right{pock_share(right)}, result;
    const auto exchange = [&] {
        std::swap<slot>(own_left, reg.left);
        std::swap<slot>(own_right, reg.right);
        std::swap<slot>(result, reg.result);
    };
    exchange();
    try {
        static_cast<void>(primitive());
    } catch (...) {
        exchange();
        throw;
    }
    // Besides restoring the registers, this moves the answer from reg.result into result.
    exchange();
    return result.give();
}

} // namespace zalvor
