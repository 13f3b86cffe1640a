// The session's log asks these two about keys that may not be for its own text: see line_reader.h. It lies below the
// tracer and the editor, and can't call them itself.
#include "ide/frame/log_window_keys.h"
#include "ide/session/current_text.h"
#include "ide/tracer/trace_keys.h"
#include "session/log/line_reader.h"

namespace zalvor {

bool (*const ed_window_key)(key_code) = [](key_code code) { return ed_trace_log_key(code) || ed_log_key(code); };

bool (*const ed_other_text_key)(key_code) = [](key_code code) {
    const bool is_other = swin_current_document();
    if (is_other) swin_editor_command(code);
    return is_other;
};

} // namespace zalvor
