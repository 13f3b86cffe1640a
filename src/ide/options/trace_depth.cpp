/*
 * Decides whether an error brings up trace windows, and asks the user when the stack is deeper
 * than the warning level. Settings that forbid them are looked at first, then the depth, then the
 * number of windows there would be, so the user is never asked about something that would be
 * refused anyway.
 */
#include "ide/options/trace_depth.h"

#include "core/functions/siwalk.h"
#include "ide/documents/document.h"
#include "parts/dialogs/message_boxes.h"
#include "platform/windows/input.h"
#include "runtime/settings/cfgstore.h"
#include "runtime/settings/session_options.h"
#include "runtime/text/utf.h"
#include "runtime/version.h"

namespace zalvor {

namespace {

constexpr std::size_t too_many_windows = 256;

std::u32string depth_text(std::size_t levels) {
    return U"The current trace stack is " + utf32_digits(levels) + U" levels deep.\r\n";
}

} // namespace

// With a single tracer window only one more is counted, and a deep stack needs no question.
bool trace_depth_check() {
    const std::size_t levels = si_levels().size();
    const bool has_one_window = cfg_has_one_tracer();
    if (!cfg_options.trace_on_error || rt_no_gui) return false;
    if (levels <= std::size_t(cfg_options.trace_level_warn)) return true;
    // For example, 200 open windows and 56 levels make 256 and are refused, while with one tracer
    // the count is only 201.
    if (ed_windows().size() + (has_one_window ? 1 : levels) >= too_many_windows) {
        dlg_message_box(os_active_window(),
                        {.caption = product_title,
                         .text = depth_text(levels) + U"This many windows cannot be opened as a trace stack."});
        return false;
    }
    const box_question question{.caption = product_title,
                                .text = depth_text(levels) + U"Do you want to open all the trace windows?",
                                .buttons = box_buttons::yes_no,
                                .icon = box_icon::question};
    return has_one_window || dlg_message_box(os_active_window(), question) == box_result::yes;
}

} // namespace zalvor
