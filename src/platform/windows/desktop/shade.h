// Desktops become dark in the evening, and windows follow at once.
#pragma once

#include "platform/windows/message.h"

namespace zalvor {

// clang-format off
namespace msg {
struct shade_changed {}; // the system's colours are others for this window: time to choose one's own again
} // namespace msg
// clang-format on

inline void (*os_shade_changed)() = nullptr; // called when all windows have the desktop's shade again

} // namespace zalvor
