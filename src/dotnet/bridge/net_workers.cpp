#include "dotnet/bridge/net_workers.h"

#include "dotnet/bridge/net_call.h"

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

bool net_has_worker() { return thr_current_number() != 0 && thr_can_switch(); }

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
