// Which routine calls which kind of external function.
#include "codes/err.h"
#include "com/client/ole_members.h"
#include "core/doors/external.h"
#include "core/functions/profile.h"
#include "core/watch/aplmon.h"
#include "dotnet/calls/net_members.h"
#include "gui/making/object_members.h"
#include "native/na_call.h"
#include "remote/processors/ap.h"

namespace zalvor {

namespace {

action monitored(handler call) {
    if (!aplmon_active) return call();
    const aplmon_level level = sysfn_aplmon_begin();
    const action next = call();
    sysfn_aplmon_end(level);
    return next;
}

action profiled_native_call() {
    const profile_external_call accounted;
    return na_call();
}

} // namespace

action ap_call_external() {
    switch (reg.function.as<external_function>()->selector()) {
    case external_kind::processor: return monitored(ap_call_processor);
    case external_kind::native: return monitored(profile_active ? profiled_native_call : na_call);
    case external_kind::com: return ole_method_call();
    case external_kind::gui_method: return gui_member_call_method();
    case external_kind::dotnet: return net_invoke_method();
    default: err_signal(err::nonce);
    }
}

bool ap_call_at_once() { return na_is_association(reg.function) && na_call_at_once(); }

} // namespace zalvor
