#include "dotnet/bridge/net_workers.h"

#include "codes/messages.h"
#include "dotnet/bridge/net_call.h"
#include "gui/objects/object.h"
#include "memory/object_table.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "spaces/levels.h"

namespace zalvor {

namespace {

struct net_job : worker_job {
    const clr_domain domain;
    const clr_operation operation;
    net_message request, answer;
    std::int32_t status = 0;

    net_job(clr_domain to, clr_operation wanted, net_message& given)
        : domain(to), operation(wanted), request(given.give()) {}
    void run() override { status = clr_call(domain, operation, request, answer); }
};

} // namespace

namespace {

std::int32_t first_thread_has_one = 0;

bool is_of_control(held space) {
    for (const space_record* at = ns_is_space(space) ? ns_deref_space(space) : nullptr; at;
         at = ns_deref_space(at->parent))
        if (gui_is(pock_space_object_handle(at), gui_class::net_control)) return true;
    return false;
}

} // namespace

bool net_has_worker(held space, bool may_wait) {
    if (clr_is_hosted()) return false; // a program of .NET couldn't end before its workers
    return (thr_current_number() != 0 || first_thread_has_one || may_wait) && thr_can_switch() && !is_of_control(space);
}

action net_route_first_thread() {
    const std::int32_t wanted =
        pock_require_numeric_singleton(reg.right.value, INT32_MIN, INT32_MAX, why::invalid_right_argument);
    return give(pock_from_int(std::exchange(first_thread_has_one, wanted)));
}

action net_call_on_worker(clr_operation operation, net_message& request, thread_state state, handler finish) {
    const clr_domain domain = net_prepare_call(request);
    if (thr_worker_is_busy()) thr_dismiss_worker();
    return thr_give_work(std::make_unique<net_job>(domain, operation, request), state, finish);
}

net_message net_answer_of_worker() {
    const std::unique_ptr<worker_job> done = thr_take_work_back();
    auto& call = static_cast<net_job&>(*done);
    net_check_status(call.status, call.answer);
    return net_message(call.answer.give());
}

} // namespace zalvor
