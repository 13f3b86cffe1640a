// What :For passes over when it gets an object of .NET: a collection at once, or one item after the other.
#include "dotnet/bridge/net_call.h"
#include "dotnet/bridge/net_workers.h"
#include "dotnet/objects/net_objects.h"
#include "memory/heap/memory1.h"
#include "memory/values/heldlist.h"
#include "memory/values/nested_vector.h"
#include "memory/values/pockutil.h"
#include "spaces/doors/net_doors.h"

namespace zalvor {

namespace {

// Whether it has bytes tells net_take_item where the answer lies: here, or with the worker.
net_message next_item; // as .NET has answered at once, until it is taken

struct item_source { // a nested vector
    enum : word { enumeration, may_wait };
};

} // namespace

// True means that `value` is now an item_source, to be gone through one by one. On false it is
// either the whole collection as an array, or unchanged because it can't be passed over this way.
bool net_open_items(slot& value) {
    if (!net_is_object(value.value)) return false;
    net_message request, answer;
    net_call(clr_operation::items, request.value(value), answer);
    const temp_entry items{answer.next_value()};
    if (!items) return false;
    const bool one_by_one = !items->is_array(), may_wait = one_by_one && answer.next_flag();
    value.set(one_by_one ? pock_strand([&] { return pock_share(items.value); }, [&] { return pock_bool(may_wait); })
                         : pock_share(items.value));
    return one_by_one;
}

// Makes an array of at most `most` items: with 2 and an enumeration of five, .NET is asked twice.
// False means that there is nothing to pass over.
bool net_collect_items(slot& value, word most) {
    if (!net_open_items(value)) return value->is_array();
    const word enumeration = net_handle_of_value(value->items()[item_source::enumeration]);
    held_list items;
    for (bool more = true; more && items.size() < most;) {
        // An enumeration may be endless, so an interrupt has to be met between two items.
        ws_meet_interrupt();
        net_message request, answer;
        net_call(clr_operation::next_item, request.object(enumeration), answer);
        more = answer.next_flag();
        if (more) items.push(answer.next_value());
    }
    // Must come before `value` is set, as the enumeration is found through the old value.
    net_dispose_when_left(value.value);
    value.set(items.finish());
    return true;
}

// Fetches one item, by a worker or at once, and has `then` run in both cases. `then` gets the item
// with net_take_item, which needn't know the way taken.
action net_await_item(held source, handler then) {
    const held enumeration = source->items()[item_source::enumeration];
    const bool may_wait = source->items()[item_source::may_wait] == reg.scalar_one;
    net_message request;
    request.object(net_handle_of_value(enumeration));
    if (net_has_worker(enumeration, may_wait))
        return net_call_on_worker(clr_operation::next_item, request, thread_state::dotnet_enumerator, then);
    net_call(clr_operation::next_item, request, next_item);
    return then();
}

// False means that the enumeration has ended, and `item` is left as it was. If a worker's call has
// failed, its error is signalled here.
bool net_take_item(slot& item) {
    net_message answer(next_item.bytes ? next_item.give() : net_answer_of_worker().give());
    const bool more = answer.next_flag();
    if (more) item.set(answer.next_value());
    return more;
}

} // namespace zalvor
