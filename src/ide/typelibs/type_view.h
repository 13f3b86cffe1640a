// What the explorer shows beside its tree for a node of the type libraries: a list of facts, such as the methods of a
// class.
#pragma once

#include "platform/windows/message.h"

#include <string_view>

namespace zalvor {

// A new list in the pane. `kind` is a type_node, see type_places.h. None: there is nothing to tell of the node.
window_id tlib_show_place(window_id pane, std::u16string_view path, int kind);

} // namespace zalvor
