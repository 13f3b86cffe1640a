// Splitter: a bar that shares its parent's room between two of its siblings.
#pragma once

#include "gui/objects/class_routines.h"

namespace zalvor {

extern const class_routines splitter_routines;

void gui_install_layout(object_number container); // its window becomes one whose panes and bars are objects
void gui_restore_splitter(object_number object);  // loaded or copied without its parent's layout, it gets a bar

} // namespace zalvor
