// The log passes on what is not about its own text.
#include "ide/documents/window_keys.h"
#include "session/log/line_reader.h"

namespace zalvor {

bool (*const ed_window_key)(key_code) = ed_log_key;

} // namespace zalvor
