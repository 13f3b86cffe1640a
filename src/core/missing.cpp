// What the program links with until its owners land: delete the line of what you define.
#include "arrays/selassi.h"
#include "core/err.h"

namespace zalvor {

void selassi_open_proxy(temp_entry&) { err_signal(err::nonce); }
void selassi_first() { err_signal(err::nonce); }
void selassi_enlist() { err_signal(err::nonce); }

} // namespace zalvor
