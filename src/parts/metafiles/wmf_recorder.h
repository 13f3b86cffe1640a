// Turns what is drawn on a canvas into the records of a metafile.
#pragma once

#include "platform/windows/drawing/canvas.h"

#include <functional>

namespace zalvor {

// They leave no setting and no object behind, so that more may follow. LIMIT ERROR for numbers beyond 16 bits.
std::string wmf_record(const std::function<void(canvas&)>& draw);

} // namespace zalvor
