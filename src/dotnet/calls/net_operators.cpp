// What scalar functions, ≡, brackets and :For do with .NET's objects.
#include "codes/token_codes.h"
#include "dotnet/bridge/net_call.h"
#include "dotnet/objects/net_objects.h"
#include "memory/values/pockutil.h"
#include "memory/values/unshare.h"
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

// One key may name several items; each is asked for by itself.
bool net_index_object(const slot& keys) {
    if (!net_is_object(reg.left.value)) return false;
    const word object = net_handle_of_value(reg.left.value);
    net_message request, answer;
    net_call(clr_operation::indexer, request.object(object), answer);
    const temp_entry name{answer.next_value()};
    if (name->item_count() == 0) return false;

    const auto item_at = [&](slot& arguments) {
        net_message which, item;
        which.object(object).text(pock_to_u16(name.get())).arguments(arguments);
        net_call(clr_operation::get, which, item);
        return item.next_value();
    };
    temp_entry first{pock_share(keys->items()[0])};
    const bool several = keys->item_count() == 1 && first->is_array() && first->rank() != 0 && !first->is_character();
    if (!several) {
        temp_entry all{pock_share(keys.value)};
        reg.result.set(item_at(all));
        return true;
    }
    temp_entry found;
    pock_new_like(found, element_type::nested, first);
    for (word i = 0; i < std::max<word>(found->item_count(), 1); ++i) found->items()[i] = pock_bool_zero();
    for (word i = 0; i < first->item_count(); ++i) {
        temp_entry key{pock_item_at(first, i)};
        temp_entry item{item_at(key)};
        std::swap(found->items()[i], item.value);
    }
    pock_simplify(found);
    reg.result.set(found.give());
    return true;
}

void net_enumerate(slot& value) {
    if (!net_is_object(value.value)) return;
    net_message request, answer;
    net_call(clr_operation::items, request.value(value), answer);
    if (const held items = answer.next_value()) value.set(items);
}

} // namespace zalvor
