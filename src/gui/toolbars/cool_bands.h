// The bands of a CoolBar. They lie in lines, in the order of the bar's children. Each is a window: a header, with
// gripper, picture and caption, and the control that fills the rest. An upright bar is worked out as if it lay flat:
// a length runs along the lines.
#pragma once

#include "gui/objects/object.h"
#include "platform/windows/drawing/canvas.h"

namespace zalvor {

struct cool_band {
    std::optional<int> length;    // as given, or as the user has dragged it; else what its control needs
    std::optional<int> thickness; // as given; it counts only while the band has no control
    int control_length = 0;       // of its control, when that came into the band
};
inline cool_band& ctl_band_of(object_number band) { return gui_native<cool_band>(band); }

struct band_header { // in the band's client area, not as if it lay flat
    rect gripper, picture, caption;
    int length, thickness;
};
band_header ctl_coolband_header(object_number band);

using band_line = std::vector<object_number>;
std::vector<object_number> ctl_coolbar_bands(object_number bar); // hidden ones too
std::vector<band_line> ctl_coolbar_lines(object_number bar);     // of those that show
object_number ctl_coolband_child(object_number band);            // its control; 0: none
rect ctl_coolband_rect(object_number band);                      // in the bar, as if that lay flat
int ctl_coolbar_gap(object_number bar);                          // between bands and between lines

void ctl_coolbar_resync(object_number bar, const std::vector<object_number>& bands); // puts them into this order

// These may run Configure callbacks.
void ctl_coolbar_lay_out(object_number bar);
void ctl_coolbar_sized(object_number bar);          // lays it out, unless only its own layout has changed its thickness
void ctl_coolband_fit_child(object_number control); // lays its bar out anew; nothing unless it lies in a band

// For docking.
object_number ctl_coolbar_band_at(object_number bar, point on_screen); // 0: none
extent ctl_coolband_wanted_inside(object_number band);                 // what its control needs
void ctl_coolband_enter(object_number object);                         // it becomes a band; a new one gets defaults
void ctl_coolband_drop(object_number band, point on_screen);           // puts it before the band that is there
void ctl_coolband_leave(object_number frame);                          // it was a band: its control goes on filling it

reply ctl_coolband_drag_procedure(object_number band, message& m); // the user moves it by its header

} // namespace zalvor
