/*
 * Gives a service's status as an integer vector, and replaces it from the numbers in a call. New
 * numbers gather in a copy, which becomes the status only when all have passed their checks.
 */
#include "gui/methods/service_methods.h"

#include "codes/err.h"
#include "memory/values/pockutil.h"
#include "runtime/service_state.h"

#include <cmath>

namespace zalvor {

held svc_status_vector() { return pock_from_vector(element_type::int32, svc.status.data(), svc.status.size()); }

// The fields come as one vector, or each as a parameter of its own.
void svc_set_state_method(method_call& call) {
    constexpr word first_parameter = 3;
    svc_status status = svc.status;
    word field = 0;
    temp_entry parameter;
    for (word k = first_parameter; evt_message_item(call, k, parameter); ++k) {
        local_acc numbers(parameter, value_type::float64);
        for (word left = parameter->item_count(); left > 0; --left) {
            numbers.next();
            // The count is tested first, so a surplus number fails before it is written past the
            // end. Signed and unsigned values both pass: -1 and 4294967295 are stored as the same
            // 32 bits.
            if (field == status.size() || numbers.float64 < INT32_MIN || numbers.float64 > UINT32_MAX)
                err_signal(err::domain);
            status[field++] = std::uint32_t(std::int64_t(std::floor(numbers.float64)));
        }
    }
    svc.status = status;
    // Fields that were not given keep their values; without a single number nothing is reported
    // and the answer is 0.
    call.answer(pock_from_int(field == 0 ? 0 : svc_report_status("SetServiceState")));
}

} // namespace zalvor
