// Questions of the session that a remote editor puts to its user. The session waits for the answer, and his other
// messages for their turn; it ends with the default when the caller leaves or somebody interrupts.
#pragma once

#include "ide/remote/link_messages.h"
#include "parts/dialogs/message_boxes.h"

namespace zalvor {

box_result vimo_options_dialog(const box_question& question);
std::optional<std::u32string> vimo_string_dialog(std::u32string_view title, std::u32string_view text,
                                                 std::u32string_view initial);
std::optional<box_choice> vimo_task_dialog(const message_box_plan& plan); // any buttons, and a box to tick

bool vimo_take_reply(std::string_view message); // true: it was the answer

} // namespace zalvor
