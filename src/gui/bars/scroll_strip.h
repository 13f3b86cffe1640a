// The strip of four buttons that scrolls the children of a ToolBar, StatusBar or TabBar. With HScroll or VScroll ¯2 it
// appears in the bar's frame when they do not fit; with ¯1 it is always there.
#pragma once

#include "gui/objects/class_routines.h"
#include "platform/windows/message.h"

namespace zalvor {

extern const class_routines scrolling_bar_routines;              // the base of these bars' classes
reply win_scroll_strip_procedure(object_number bar, message& m); // gets what their own procedures don't handle
void win_layout_children(object_number bar);                     // a child has moved: shows or hides the strip
void ctl_tabbar_scroll_into_view(object_number bar, rect child); // `child` is a place in the bar

namespace msg {
struct children_scrolled {}; // to the bar, afterwards
} // namespace msg

} // namespace zalvor
