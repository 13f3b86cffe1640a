#include "dotnet/calls/net_indexers.h"

#include "core/doors/external_index.h"
#include "dotnet/bridge/net_call.h"
#include "dotnet/calls/net_members.h"
#include "memory/values/pockutil.h"
#include "spaces/object_doors.h"

namespace zalvor {

namespace {

// The property that brackets mean: of an object its indexer. Nothing: it has none.
std::optional<net_property> indexed_property(held value) {
    if (!net_is_object(value)) return net_keyed_property(value);
    net_property indexer{net_handle_of_value(value), {}};
    net_message request, answer;
    net_call(clr_operation::indexer, request.object(indexer.object), answer);
    indexer.name = answer.next_text();
    return indexer.name.empty() ? std::nullopt : std::optional(indexer);
}

} // namespace

bool net_index_object(const slot& keys) {
    const std::optional<net_property> indexer = indexed_property(reg.left.value);
    if (!indexer) return false;
    reg.result.set(idx_index_external(keys, [&](slot& arguments) {
        net_message request, answer;
        net_call(clr_operation::get, request.object(indexer->object).text(indexer->name).arguments(arguments), answer);
        return answer.next_value();
    }));
    return true;
}

bool net_assign_to_object(const slot& object, const slot& keys, const slot& value) {
    const std::optional<net_property> indexer = indexed_property(object.value);
    if (!indexer) return false;
    idx_assign_external(keys, value, [&](slot& arguments) {
        net_message request, answer;
        request.object(indexer->object).text(indexer->name).arguments(arguments).nothing();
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
