#include "dotnet/bridge/net_call.h"

#include "codes/err.h"
#include "core/errors/status_output.h"
#include "dotnet/objects/net_objects.h"
#include "memory/values/nested_vector.h"
#include "memory/values/pockutil.h"
#include "runtime/text/utf.h"

#include <vector>

namespace zalvor {

namespace {

std::vector<word>& released = *new std::vector<word>; // objects may go after everything else

void release_handles() {
    net_message request, nothing;
    request.begin_list(released.size());
    for (const word number : released) request.number(std::int32_t(number));
    released.clear();
    clr_call(clr_operation::release, request, nothing);
}

std::u16string complaint() {
    return clr_start().empty() ? u""
                               : u"Could not load bridge interface library. (" + utf16_from_utf8(clr_start()) + u")";
}

} // namespace

bool net_load_bridge_library() {
    static const bool runs = [] {
        if (clr_start().empty()) return true;
        ide_status_printf(u"%ls", complaint());
        return false;
    }();
    return runs;
}

void net_call(clr_operation operation, const net_message& request, net_message& answer) {
    if (!net_load_bridge_library()) err_signal(err::domain);
    if (!released.empty()) release_handles();
    const std::int32_t status = clr_call(operation, request, answer);
    if (status == clr_exception) net_signal_exception(answer.next_object());
    if (status != 0) err_signal(std::uint32_t(status));
}

void net_release_handle(word number) { released.push_back(number); }
void net_keep_handle(word number) { std::erase(released, number); }

action net_bridge_status() {
    constexpr int framework = 2;
    return give(pock_strand([] { return pock_from_int(framework); }, [] { return pock_bool(clr_start().empty()); },
                            [] { return pock_from_wstr(complaint()); }));
}

} // namespace zalvor
