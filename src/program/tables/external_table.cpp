// Which routine calls which kind of external function.
#include "codes/err.h"
#include "core/doors/external.h"
#include "gui/objects/object_members.h"
#include "native/na_call.h"
#include "remote/processors/ap.h"

namespace zalvor {

action ap_call_external() {
    switch (reg.function.as<external_function>()->selector()) {
    case external_kind::processor: return ap_call_processor();
    case external_kind::native: return na_call();
    case external_kind::gui_method: return gui_member_call_method();
    default: err_signal(err::nonce);
    }
}

bool ap_call_at_once() { return na_is_association(reg.function) && na_call_at_once(); }

} // namespace zalvor
