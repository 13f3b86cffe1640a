// The columns of a list in the order and with the widths that its user gave them last. The settings have them under the
// name `kept_as`. These widths and the usual ones are for a screen with 96 dots to the inch.
#pragma once

#include "platform/windows/message.h"

#include <span>
#include <string>

namespace zalvor {

void view_restore_columns(window_id list, const std::string& kept_as, std::span<const int> usual_widths);
void view_keep_columns(window_id list, const std::string& kept_as);

} // namespace zalvor
