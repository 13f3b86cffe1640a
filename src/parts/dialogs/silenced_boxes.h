// Questions that the user can answer for good: the box has a check box, and with that ticked the answer is kept in the
// settings and the question not asked again. Deleting the saved response brings it back.
#pragma once

#include "parts/dialogs/message_boxes.h"

namespace zalvor {

struct silencing {
    std::string key = {};          // of the answer, below Confirmations; empty: always ask
    std::u32string check_box = {}; // its caption; empty: the usual one
    bool keeps_text_whole = false; // else its first sentence is a headline
};

box_result win_confirm_box(window_id owner, const box_question& question, const silencing& how = {});

} // namespace zalvor
