// The frames that texts open in: one for what is edited, one for what is traced. Each text is a tab. A frame can lie
// in the session's or float.
#pragma once

#include "ide/documents/document.h"
#include "platform/windows/window.h"

namespace zalvor {

void edfrm_install(); // from here on documents are shown in windows

window_id edfrm_frame(window_role role); // none while nothing is open there

// Gives the keyboard to the open text after `from`, or before it, in whatever frame that is. The session counts as one
// of the texts, and null stands for it. False: there is no other text.
bool edfrm_go_on(const document* from, bool backwards);

// A command that concerns the frame rather than the text. False: it is none.
bool edfrm_command(document& shown, std::int32_t key_code);

} // namespace zalvor
