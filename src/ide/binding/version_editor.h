// The dialog for what a program tells about itself: names and values.
#pragma once

#include "files/bound/bound_options.h"
#include "platform/windows/message.h"

namespace zalvor {

// Cancel leaves it as it was.
void bind_edit_version_info(window_id owner, std::vector<version_row>& version, bound_kind kind);

} // namespace zalvor
