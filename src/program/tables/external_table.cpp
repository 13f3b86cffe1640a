// Which routine calls which kind of external function.
#include "codes/err.h"
#include "core/doors/external.h"

namespace zalvor {

action ap_call_external() {
    switch (reg.function.as<external_function>()->selector()) {
    default: err_signal(err::nonce);
    }
}

} // namespace zalvor
