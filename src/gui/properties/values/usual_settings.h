// What the settings of a new object are until they are given.
#pragma once

#include "gui/objects/gui_settings.h"

namespace zalvor {

gui_settings gui_default_settings(gui_class of, std::int32_t parent); // below that object, which may be 0
gui_edge_style gui_default_edge_style(gui_class of, gui_class parent);

} // namespace zalvor
