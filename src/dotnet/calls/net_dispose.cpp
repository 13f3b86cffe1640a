// :Disposable
#include "codes/err.h"
#include "core/doors/callin.h"
#include "core/threads/scheduler.h"
#include "dotnet/bridge/net_call.h"
#include "dotnet/net_callbacks.h"
#include "dotnet/objects/kept_instances.h"
#include "dotnet/objects/net_objects.h"
#include "runtime/attention.h"
#include "spaces/doors/net_doors.h"

#include <algorithm>
#include <optional>
#include <vector>

namespace zalvor {

namespace {

// Looks one level deep: of d 5 e it gives the numbers of d and e, but objects within a nested item
// are passed over.
std::vector<word> objects_in(held value) { // an object, or an array with some
    std::vector<word> objects;
    const auto add = [&](held each) {
        if (net_is_object(each)) objects.push_back(net_handle_of_value(each));
    };
    if (value->is_nested())
        std::for_each(value->items(), value->items() + value->item_count(), add);
    else
        add(value);
    return objects;
}

// One call serves for the whole list, which goes as its length and then the objects.
void call_for(const std::vector<word>& objects, clr_operation operation, net_message& answer) {
    net_message request;
    request.begin_list(objects.size());
    for (const word object : objects) request.object(object);
    net_call(operation, request, answer);
}

// Those of blocks that were left, and whose Dispose is, or calls, a function of APL.
std::vector<word> postponed;

} // namespace

// Disposes of what net_dispose_when_left has put off, now that APL code may run. The list is taken
// out first: a Dispose function may leave blocks itself, and what these postpone goes into the new
// list without disturbing the loop. An object is let go even if its Dispose fails. The first error
// is thrown after the block, when the borrowed context has ended.
void net_dispose_postponed() {
    if (postponed.empty()) return;
    std::optional<apl_error> failure; // the first one: all others are still disposed of
    {
        const exec_context outside;
        const thr_borrowed waiting(thr_self());
        for (const word object : std::exchange(postponed, {})) {
            try {
                net_message nothing;
                call_for({object}, clr_operation::dispose, nothing);
            } catch (const apl_error& error) {
                if (!failure) failure = error;
            }
            net_let_instance_go(object);
        }
    }
    if (failure) throw *failure;
}

// Holds the objects until one of the functions below lets them go, once disposal is done or
// postponed disposal has run.
void net_begin_disposable(const slot& value) {
    for (const word object : objects_in(value.value)) net_hold_instance(object);
}

void net_dispose_value(held value) {
    const std::vector<word> objects = objects_in(value);
    if (objects.empty()) return;
    net_message nothing;
    call_for(objects, clr_operation::dispose, nothing);
    for (const word object : objects) net_let_instance_go(object);
}

// Asks .NET about one object at a time, so that the flag belongs to that object and an error
// doesn't keep the others from their turn. After an error `runs_apl` is still false, and the
// object is let go. When the flag is true, the object stays held in `postponed` for
// net_dispose_postponed.
void net_dispose_when_left(held value) {
    const net_without_callbacks nothing_moves;
    for (const word object : objects_in(value)) {
        bool runs_apl = false;
        err_guard([&] {
            net_message answer;
            call_for({object}, clr_operation::dispose_when_left, answer);
            runs_apl = answer.next_flag();
        });
        if (!runs_apl) {
            net_let_instance_go(object);
            continue;
        }
        postponed.push_back(object);
        rt_attention.deferred = true;
    }
}

} // namespace zalvor
