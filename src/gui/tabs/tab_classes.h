// The classes that give a window pages. TabControl and TabBar hold tabs whose pages are SubForms (tab_pages.h); a
// PropertySheet is a window of its own, with pages and buttons.
#pragma once

#include "gui/objects/class_routines.h"

namespace zalvor {

extern const class_routines tab_control_routines, tab_button_routines;
extern const class_routines tab_bar_routines, tab_btn_routines;
extern const class_routines property_sheet_routines, property_page_routines;

} // namespace zalvor
