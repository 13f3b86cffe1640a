// Commands of the editor's windows that ask the user something, or choose what stands beside the text.
#pragma once

#include "ide/documents/document.h"
#include "platform/windows/window.h"

namespace zalvor {

// The code is one of `keycmd`. False: it is none of these commands. True: the document may have been closed meanwhile.
bool ed_window_command(document& shown, window_id pane, std::int32_t key_code);

} // namespace zalvor
