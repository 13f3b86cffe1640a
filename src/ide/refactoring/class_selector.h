// The user chooses a class, or a scripted namespace, from a tree of the workspace that opens at the mouse.
#pragma once

#include "platform/windows/message.h"

#include <functional>
#include <string>

namespace zalvor {

// Returns at once. `chosen` gets the full name; Escape or a click elsewhere ends it without one.
void refac_class_selector(window_id owner, std::function<void(std::u16string path)> chosen);

} // namespace zalvor
