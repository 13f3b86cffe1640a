// The icon in the desktop's panel.
#pragma once

#include "platform/qt/qt_values.h"

namespace zalvor::qt {

std::unique_ptr<tray_icon> make_tray_icon(window_id told);

} // namespace zalvor::qt
