// What the mouse causes by coming and going: MouseEnter and MouseLeave, the Hint that appears in a HintObj, and the
// Tip that appears where it rests.
#pragma once

#include "gui/objects/object.h"
#include "platform/windows/message.h"

namespace zalvor {

namespace msg {
struct show_tip { // to a TipField, in place of any other
    point pointer;
    std::u32string_view text;
};
} // namespace msg

void swin_control_tip(object_number object, message& m); // sees each message of an object before it is served

object_number gui_hint_target(object_number object);      // where its Hint shows: its HintObj, or that of one above it
void gui_show_hint(object_number object);                 // shows its Hint there; 0: the one that shows is taken away
void gui_show_session_hint(std::u32string_view text);     // what the session has to say, in the HintObj of ⎕SE
void gui_show_tip(point on_screen, object_number object); // its Tip, in the TipField that TipObj names
// For tools and tabs, which have no windows of their own: `part` is the one under the mouse, or 0. Its Tip needs no
// TipField, but shows as the desktop shows tips.
void gui_offer_tip(window_id window, object_number part);

} // namespace zalvor
