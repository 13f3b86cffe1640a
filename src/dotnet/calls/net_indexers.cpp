#include "dotnet/calls/net_indexers.h"

#include "core/doors/external_index.h"
#include "dotnet/bridge/net_call.h"
#include "memory/values/pockutil.h"
#include "spaces/object_doors.h"

namespace zalvor {

namespace {

// The property that brackets mean; empty: the object has none.
std::u16string indexer_of(held object) {
    if (!net_is_object(object)) return {};
    net_message request, answer;
    net_call(clr_operation::indexer, request.object(net_handle_of_value(object)), answer);
    return answer.next_text();
}

} // namespace

bool net_index_object(const slot& keys) {
    const std::u16string indexer = indexer_of(reg.left.value);
    if (indexer.empty()) return false;
    const word object = net_handle_of_value(reg.left.value);
    reg.result.set(idx_index_external(keys, [&](slot& arguments) {
        net_message request, answer;
        net_call(clr_operation::get, request.object(object).text(indexer).arguments(arguments), answer);
        return answer.next_value();
    }));
    return true;
}

bool net_assign_to_object(const slot& object, const slot& keys, const slot& value) {
    const std::u16string indexer = indexer_of(object.value);
    if (indexer.empty()) return false;
    idx_assign_external(keys, value, [&](slot& arguments) {
        net_message request, answer;
        request.object(net_handle_of_value(object.value)).text(indexer).arguments(arguments).nothing();
        net_call(clr_operation::set, request, answer);
    });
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
