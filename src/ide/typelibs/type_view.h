// The list beside the explorer's tree for a node of the type libraries, known by its path and its type_node (see
// type_places.h).
#pragma once

#include "platform/windows/message.h"

#include <string_view>

namespace zalvor {

window_id tlib_show_place(window_id pane, std::u16string_view path, int kind);

} // namespace zalvor
