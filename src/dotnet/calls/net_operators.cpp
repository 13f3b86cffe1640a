#include "dotnet/calls/net_operators.h"

#include "codes/token_codes.h"
#include "core/doors/external_index.h"
#include "dotnet/bridge/net_call.h"
#include "dotnet/objects/net_objects.h"
#include "memory/values/pockutil.h"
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

bool net_index_object(const slot& keys) {
    if (!net_is_object(reg.left.value)) return false;
    const word object = net_handle_of_value(reg.left.value);
    net_message request, answer;
    net_call(clr_operation::indexer, request.object(object), answer);
    const temp_entry name{answer.next_value()};
    if (name->item_count() == 0) return false;
    reg.result.set(idx_index_external(keys, [&](slot& arguments) {
        net_message which, item;
        which.object(object).text(pock_to_u16(name.get())).arguments(arguments);
        net_call(clr_operation::get, which, item);
        return item.next_value();
    }));
    return true;
}

bool net_enumerate(slot& value) {
    if (!net_is_object(value.value)) return false;
    net_message request, answer;
    net_call(clr_operation::items, request.value(value), answer);
    const held items = answer.next_value();
    if (items) value.set(items);
    return bool(items);
}

} // namespace zalvor
