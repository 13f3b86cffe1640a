// The page of the option sheet where users choose the keys of commands.
#pragma once

#include "platform/windows/message.h"

namespace zalvor {

window_id sess_shortcuts_page(window_id sheet);
bool sess_shortcuts_save(window_id page); // the chosen keys count from now on; always true

} // namespace zalvor
