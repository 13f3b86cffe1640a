// An object of .NET is a number here. .NET holds it until that has been given back as often as it has come, which
// `received` counts. What nobody here holds any more is `released`, and goes back before the next call:
//
//     typed                        request                   answer   received   released
//     d←⎕NEW DateTime(2024 2 28)   create: 1 (2024 2 28)     2        1 2
//     e←d.AddDays 2                invoke: 2 AddDays (,2)    3        1 2 3
//     d←0                                                             1 3        2
//     e.Day                        release: (2 1)                     1 3
//                                  get: 3 Day ⍬              1        1 3
//
// Object 1 is the type, and (2 1) is object 2, once. What a name stands for is asked besides, at its first use.
//
// A call on another thread that has been given up, by ⎕TKILL for example, may go on with an object that is released
// meanwhile. That one is `travelling`, and `detained` until the call has ended.
#include "dotnet/bridge/net_call.h"
#include "dotnet/bridge/net_places.h"

#include "codes/err.h"
#include "codes/messages/general_messages.h"
#include "core/doors/away.h"
#include "dotnet/net_callbacks.h"
#include "dotnet/net_domains.h"
#include "memory/heap/memory1.h"
#include "platform/process.h"
#include "runtime/syserror.h"
#include "spaces/doors/net_doors.h"

#include <algorithm>
#include <atomic>
#include <map>
#include <mutex>
#include <unordered_map>
#include <unordered_set>
#include <vector>

namespace zalvor {

namespace {

// Objects may go after everything else.
std::unordered_map<word, std::int32_t>& received = *new std::unordered_map<word, std::int32_t>;
struct released_handle {
    word number;
    std::int32_t times;
};
std::vector<released_handle>& released = *new std::vector<released_handle>;
std::vector<released_handle>& detained = *new std::vector<released_handle>; // until their passage is over

std::mutex passages;
std::unordered_multiset<word>& travelling = *new std::unordered_multiset<word>;
std::atomic<bool> some_have_arrived = false;

void release_handles() {
    std::map<clr_domain, std::vector<released_handle>> all;
    for (const clr_domain domain : net_all_domains()) all[domain] = {}; // each is asked which places it no longer needs
    {
        const std::lock_guard hold(passages);
        for (const released_handle& each : std::exchange(released, {}))
            (travelling.contains(each.number) ? detained : all[clr_domain_of(each.number)]).push_back(each);
    }
    for (const auto& [domain, handles] : all) {
        net_message request, answer;
        request.begin_list(handles.size() * 2);
        for (const auto [number, times] : handles) request.number(std::int32_t(number)).number(times);
        if (clr_call(domain, clr_operation::release, request, answer) != 0) continue; // it has gone
        for (word places = answer.next_number(); places-- != 0;) net_drop_place(answer.next_number());
    }
}

} // namespace

clr_domain net_prepare_call(const net_message& request) {
    if (!net_load_bridge_library()) err_signal(err::domain);
    if (some_have_arrived && some_have_arrived.exchange(false)) {
        released.insert(released.end(), detained.begin(), detained.end());
        detained.clear();
    }
    if (!released.empty() || net_has_sent_places()) release_handles();
    return request.domain() ? *request.domain() : net_current_domain();
}

namespace {

unsigned calls_under_way = 0; // of the interpreter's thread

std::int32_t counted_call(clr_domain domain, clr_operation operation, const net_message& request, net_message& answer) {
    ++calls_under_way;
    const exec_away meanwhile;
    const std::int32_t status = clr_call(domain, operation, request, answer);
    --calls_under_way;
    return status;
}

} // namespace

void net_call(clr_operation operation, const net_message& request, net_message& answer) {
    const clr_domain domain = net_prepare_call(request);
    net_check_status(counted_call(domain, operation, request, answer), answer);
}

void net_watch_interpreter_thread() {
    os_on_thread_end(
        [](void*) {
            if (calls_under_way != 0) fatal_syserror(syserror::external_exception);
        },
        nullptr);
}

void net_check_status(std::int32_t status, net_message& answer) {
    if (status == clr_exception) net_signal_exception(answer.next_object());
    if (status == 0) return;
    if (status == std::int32_t(err::interrupt)) ws_meet_interrupt();
    if (answer.size == 0) err_signal(std::uint32_t(status));
    std::vector<std::u16string> told = answer.next_texts(); // the reason; of an error in APL code its name too
    for (std::u16string& text : told) std::ranges::replace(text, u'\0', u' '); // NUL parts them in err_arguments
    if (told.size() == 1) err_signal(std::uint32_t(status), why::text_alone, told.front());
    const bool was_told = answer.next_flag(); // the session has shown the message already
    err_signal(std::uint32_t(status), why::text_alone,
               was_told ? err_arguments({told.front(), told.back(), u""}) : err_arguments({told.front(), told.back()}));
}

net_passage::net_passage(const net_message& request) : objects_(request.objects()) {
    const std::lock_guard hold(passages);
    travelling.insert(objects_.begin(), objects_.end());
}
net_passage::~net_passage() {
    const std::lock_guard hold(passages);
    for (const word each : objects_) travelling.erase(travelling.find(each));
    some_have_arrived = true;
}

void net_forget_functions() {
    for (const clr_domain domain : net_all_domains()) {
        net_message request, nothing;
        clr_call(domain, clr_operation::forget_functions, request, nothing);
    }
}

void net_count_handle(word number) { ++received[number]; }

void net_release_handle(word number) {
    const auto count = received.extract(number);
    if (count) released.push_back({number, count.mapped()});
}

namespace {

std::unordered_set<word>& components = *new std::unordered_set<word>;

} // namespace

void net_keep_component(word number) { components.insert(number); }
bool net_let_component_go(word number) { return components.erase(number) != 0; }
bool net_is_component(word number) { return components.contains(number); }

void net_forget_handles(clr_domain domain) {
    std::erase_if(received, [=](const auto& each) { return clr_domain_of(each.first) == domain; });
    for (std::vector<released_handle>* const list : {&released, &detained})
        std::erase_if(*list, [=](const released_handle& each) { return clr_domain_of(each.number) == domain; });
}

} // namespace zalvor
