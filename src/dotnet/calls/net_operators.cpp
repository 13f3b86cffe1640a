// What scalar functions, ≡ and :For do with .NET's objects.
#include "codes/token_codes.h"
#include "dotnet/bridge/net_call.h"
#include "dotnet/objects/net_objects.h"
#include "spaces/object_doors.h"
#include "spaces/space.h"

namespace zalvor {

bool scal_ref_dyadic(unsigned code) {
    const bool known = code <= token::not_equal;
    if (!known || !(net_is_object(reg.left.value) || net_is_object(reg.right.value))) return false;
    net_message request, answer;
    net_call(clr_operation::dyadic_operator, request.number(std::int32_t(code)).value(reg.left).value(reg.right),
             answer);
    reg.result.set(answer.next_value());
    return true;
}

bool scal_ref_match(held a, held b) {
    if (!net_is_object(a) || !net_is_object(b)) return false;
    net_message request, answer;
    request.number(token::equal).object(net_handle_of_value(a)).object(net_handle_of_value(b));
    net_call(clr_operation::dyadic_operator, request, answer);
    return answer.next_flag();
}

void net_enumerate(slot& value) {
    if (!net_is_object(value.value)) return;
    net_message request, answer;
    net_call(clr_operation::items, request.value(value), answer);
    if (const held items = answer.next_value()) value.set(items);
}

} // namespace zalvor
