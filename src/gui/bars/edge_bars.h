// Edge bars lie along an edge of their parent and take room from it, each within what the bars before it leave:
// ToolBar, StatusBar, TabBar, CoolBar and ToolControl. A StatusBar in the corner of a sizeable form has a size grip.
#pragma once

#include "gui/objects/class_routines.h"
#include "platform/windows/message.h"

#include <optional>

namespace zalvor {

// ctl_edge_bar_on gives the routines for a class of edge bars: those of `base`, and these two, by which the other bars
// follow when one is hidden, shown or gone.
void ctl_bar_dying(object_number bar);
bool ctl_bar_apply(const property_change& change);
constexpr class_routines ctl_edge_bar_on(const class_routines& base) {
    return {.base = &base, .dying = ctl_bar_dying, .apply = ctl_bar_apply};
}
extern const class_routines edge_bar_routines; // the usual ones, on top of those of all windows

bool ctl_bar_is_upright(object_number bar);
rect ctl_bar_turned(object_number bar, rect area); // from its pixels to those that it would have lying flat, and back

// These may run Configure callbacks: any object may have gone afterwards.
void ctl_bar_align(object_number bar, extent wanted);         // it takes that thickness, and stays at its edge
void ctl_bar_realign(object_number bar, extent wanted);       // it takes that thickness; bars against it follow
void ctl_bar_set_thickness(object_number bar, int thickness); // it takes that thickness; its length stays
void ctl_bars_changed(object_number parent); // one has come or gone: the others, an MDIClient and panes follow

// A layout moves windows, which then ask for a layout. Asked meanwhile, this only makes it run once more afterwards.
void ctl_settle(object_number bar, void (*lay_out)(object_number));
bool ctl_is_settling(object_number bar);

// Whether a child has no window yet: children come back from a file one by one. The parent is laid out after the last,
// since that may change its size, and the children's sizes may be given in parts of it.
bool ctl_awaits_windows(object_number parent);

namespace msg {
struct bars_moved {}; // to their parent, whose other children fill what they leave
} // namespace msg

std::optional<rect> ctl_size_grip_rect(object_number bar); // in its client area
reply ctl_size_grip_procedure(message& m);                 // lies above all other procedures of the bar

} // namespace zalvor
