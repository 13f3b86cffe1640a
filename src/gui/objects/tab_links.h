// Tabs and their pages. A tab's page is the SubForm whose TabObj designates it, or a PropertyPage is both. That TabObj
// is the only link that is stored: the others follow from it, and from the tab that its container has chosen.
#pragma once

#include "gui/objects/object.h"

namespace zalvor {

bool ctl_is_tab(object_number object); // a TabBtn or a TabButton

// The choice of a TabControl or TabBar, or of a PropertySheet among its pages. 0: there is none.
object_number ctl_tab_selection(object_number container);
void ctl_note_selection(object_number container, object_number tab); // nothing else follows

object_number ctl_tab_page_of(object_number tab);
object_number ctl_page_tab_of(object_number page);
object_number ctl_covering_tab(object_number object); // a tab or PropertyPage that must be chosen before it can be seen
bool ctl_tab_enabled(object_number tab);              // with its container and its page

} // namespace zalvor
