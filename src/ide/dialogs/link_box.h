// Questions whose answers are long texts: each stands on a line of its own, with what it means below it.
#pragma once

#include "platform/windows/desktop/dialog.h"

namespace zalvor {

// For a plan with `explained` texts. Nothing: nobody answers.
std::optional<box_choice> dlg_link_box(window_id owner, const message_box_plan& plan);

} // namespace zalvor
