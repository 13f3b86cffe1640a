// Message boxes, for the MsgBox class and for the system's own questions.
#pragma once

#include "platform/windows/desktop/dialog.h"

#include <span>

namespace zalvor {

// The remote IDE knows these numbers, and those of box_icon.
enum class box_buttons {
    abort_retry_ignore,
    cancel_try_continue,
    help,
    ok,
    ok_cancel,
    retry_cancel,
    yes_no,
    yes_no_cancel
};
enum class box_result { abort, cancel, go_on, ignore, no, ok, retry, try_again, yes };

struct box_question {
    std::u32string caption, text;
    box_buttons buttons = box_buttons::ok;
    box_icon icon = box_icon::none;
    int default_button = 0; // by position; beyond the last: the first
};

std::span<const box_result> dlg_buttons_of(box_buttons set); // from left to right
message_box_plan dlg_plan_of(const box_question& question);

// The system's own boxes have the title that the user's template makes of theirs.
inline std::u32string (*dlg_title_template)(std::u32string_view title) = nullptr;
message_box_plan dlg_own_plan(message_box_plan plan);

bool gui_user_is_there();     // false: there is no desktop to show windows on
bool win_popups_suppressed(); // by a setting, or since no user is there

// Boxes are logged. Where pop-ups are suppressed, the default button is the answer.
box_result dlg_message_box(window_id owner, const box_question& question);
void dlg_error_box(std::u32string title, std::u32string text);

} // namespace zalvor
