#include "arrays/nest.h"
#include "core/err.h"
namespace zalvor {
action prim_enclose_axis() { err_signal(err::nonce); }
}
