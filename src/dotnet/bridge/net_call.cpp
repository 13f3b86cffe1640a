#include "dotnet/bridge/net_call.h"

#include "codes/err.h"
#include "core/errors/status_output.h"
#include "dotnet/calls/net_callbacks.h"
#include "dotnet/objects/net_objects.h"
#include "memory/values/nested_vector.h"
#include "memory/values/pockutil.h"
#include "runtime/text/utf.h"
#include "spaces/object_doors.h"

#include <unordered_map>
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

bool has_run = false;

void release_handles() {
    net_message request, answer;
    request.begin_list(released.size() * 2);
    for (const auto [number, times] : released) request.number(std::int32_t(number)).number(times);
    released.clear();
    clr_call(clr_operation::release, request, answer);
    for (word places = answer.next_number(); places-- != 0;) net_drop_place(answer.next_number());
}

const std::string& start() { return clr_start(net_run_apl_callback); }

std::u16string complaint() {
    const std::string& why = start();
    return why.empty() ? u"" : u"Could not load bridge interface library. (" + utf16_from_utf8(why) + u")";
}

} // namespace

bool net_load_bridge_library() {
    static const bool runs = [] {
        has_run = true;
        if (start().empty()) return true;
        ide_status_printf(u"%ls", complaint());
        return false;
    }();
    return runs;
}

void net_prepare_call() {
    if (!net_load_bridge_library()) err_signal(err::domain);
    if (!released.empty()) release_handles();
}

void net_call(clr_operation operation, const net_message& request, net_message& answer) {
    net_prepare_call();
    net_check_status(clr_call(operation, request, answer), answer);
}

void net_check_status(std::int32_t status, net_message& answer) {
    if (status == clr_exception) net_signal_exception(answer.next_object());
    if (status != 0) err_signal(std::uint32_t(status));
}

void net_forget_functions() {
    if (!has_run) return;
    net_message request, nothing;
    net_call(clr_operation::forget_functions, request, nothing);
}

void net_count_handle(word number) { ++received[number]; }

void net_release_handle(word number) {
    const auto count = received.extract(number);
    if (count) released.push_back({number, count.mapped()});
}

action net_bridge_status() {
    constexpr int framework = 2;
    return give(pock_strand([] { return pock_from_int(framework); }, [] { return pock_bool(start().empty()); },
                            [] { return pock_from_wstr(complaint()); }));
}

} // namespace zalvor
