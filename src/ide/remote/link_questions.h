// Questions of the session that a remote editor puts to its user. The session waits for the answer, and his other
// messages for their turn. There is no answer when he leaves the question, the editor hangs up or somebody interrupts.
#pragma once

#include "ide/remote/link_messages.h"
#include "platform/windows/desktop/dialog.h"

namespace zalvor {

// The number of the button that is pressed. Without an answer: nothing, or the plan's escape button.
std::optional<int> vimo_question(const message_box_plan& plan);
std::optional<int> vimo_options_dialog(const message_box_plan& plan); // as a plain box, whatever the buttons
std::optional<std::u32string> vimo_string_dialog(std::u32string_view title, std::u32string_view text,
                                                 std::u32string_view initial);

bool vimo_take_reply(std::string_view message); // true: it was the answer

} // namespace zalvor
