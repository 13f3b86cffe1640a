// The greeting: a picture in the middle of the screen while an application starts.
#pragma once

#include <optional>
#include <string>

namespace zalvor {

// Without a name, that of the setting GREET_BITMAP. A bare name lies in the installation's folder. What cannot be read
// shows nothing.
void swin_greeting(bool show, std::optional<std::u32string> file = {});

} // namespace zalvor
