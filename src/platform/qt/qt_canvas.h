// A canvas on pixels of ours.
#pragma once

#include "platform/qt/qt_values.h"

namespace zalvor::qt {

std::unique_ptr<canvas> draw_on(const image& pixels);

} // namespace zalvor::qt
