// :Disposable
#include "codes/err.h"
#include "dotnet/bridge/net_call.h"
#include "dotnet/calls/net_callbacks.h"
#include "dotnet/objects/net_objects.h"
#include "spaces/object_doors.h"

#include <algorithm>
#include <vector>

namespace zalvor {

void net_dispose_value(held value) {
    std::vector<word> objects;
    const auto add = [&](held each) {
        if (net_is_object(each)) objects.push_back(net_handle_of_value(each));
    };
    if (value->is_nested())
        std::for_each(value->items(), value->items() + value->item_count(), add);
    else
        add(value);
    if (objects.empty()) return;
    net_message request, nothing;
    request.begin_list(objects.size());
    for (const word object : objects) request.object(object);
    net_call(clr_operation::dispose, request, nothing);
}

void net_dispose_when_left(held value) {
    const net_without_callbacks nothing_moves;
    err_guard([&] { net_dispose_value(value); });
}

} // namespace zalvor
