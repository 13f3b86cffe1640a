// Objects and values seen as other types: ⎕CLASS, and ⎕CLASS and ⎕DR with a type or one of ⎕DR's codes to their left.
#include "codes/err.h"
#include "dotnet/bridge/net_call.h"
#include "dotnet/objects/net_objects.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "spaces/doors/net_doors.h"
#include "spaces/levels.h"

namespace zalvor {

namespace {

std::int32_t code_in(const slot& value) { // 0: it is none
    if (!value->is_numeric()) err_signal(err::domain);
    return value->item_count() == 1 ? pock_item_int(value.get(), 0, 0) : 0;
}

} // namespace

bool net_class_of_object() {
    const bool is_known = net_is_object(reg.right.value) || net_place_of(reg.right.value);
    if (!is_known || ns_has_flag(reg.right.value, space_flag::is_instance)) return false;
    net_message request, answer;
    net_call(clr_operation::classes, request.object(net_handle_of_value(reg.right.value)), answer);
    reg.result.set(answer.next_value());
    return true;
}

bool net_cast() {
    const word type = reg.left->is_array() ? 0 : net_handle_of_value(reg.left.value);
    const bool is_code = reg.left->is_array() && net_is_object(reg.right.value);
    if (type == 0 && !is_code) return false; // a class of ours, perhaps
    net_message request, answer;
    request.object(type).number(type == 0 ? code_in(reg.left) : 0).value(reg.right);
    net_call(clr_operation::cast, request, answer);
    reg.result.set(answer.next_value());
    return true;
}

} // namespace zalvor
