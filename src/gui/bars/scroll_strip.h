// The strip of four buttons that scrolls the children of a ToolBar, StatusBar or TabBar. With HScroll or VScroll ¯2 it
// appears in the bar's frame when they do not fit; with ¯1 it is always there.
#pragma once

#include "gui/objects/class_routines.h"
#include "platform/windows/message.h"

namespace zalvor {

extern const class_routines scrolling_bar_routines;              // a base for such classes
reply win_scroll_strip_procedure(object_number bar, message& m); // their procedures end in it
void win_layout_children(object_number bar);                     // one has moved
void ctl_tabbar_scroll_into_view(object_number bar, rect child);

namespace msg {
struct children_scrolled {}; // to the bar, afterwards
} // namespace msg

} // namespace zalvor
