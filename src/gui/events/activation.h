// Which objects take part in the running ⎕DQ, and the windows that follow from it: others are disabled and their events
// held back, and a box or a menu that is waited for is run. Also the showing of windows, which is put off until the
// interpreter next waits. What a class does about these are its routines `enable`, `show` and `run_modal`.
//
// In the form f the callback of the button f.n makes the form g, with the field g.a, and waits in ⎕DQ'g'. There is a
// Timer t, too. What each object is marked, and whether its window is enabled then:
//
//                                 f               f.n   t     g         g.a
//     ⎕DQ'.' begins               in              in    in
//     ⎕DQ'g' begins               out, disabled   in    out   awaited   in
//     a wait after it has ended   in              in    in    in        in
//
// As ⎕DQ'g' begins g.a is shown, and then g: so that appears with all that is on it. Its end is only noted, since an
// error may be the reason, and the marks follow when the interpreter next waits.
#pragma once

#include "gui/objects/object.h"
#include "platform/windows/geometry.h"

namespace zalvor {

struct unit_rect { // in an object's own coordinates
    double y = 0, x = 0, height = 0, width = 0;
};

// Prop and User count parts of the parent for an object's place, and parts of the object for what lies in it.
enum class measured : bool { in_parent, in_object };

// What events need of real windows. Whoever makes the first of them fills it in.
struct window_services {
    unit_rect (*to_units)(object_number, rect pixels, measured) = nullptr; // whole numbers for the pixel kinds of Coord
    rect (*to_pixels)(object_number, unit_rect, measured) = nullptr;
    void (*raise_change)(object_number field, object_number next) = nullptr; // see evt_pending_change
    void (*activate)(object_number awaited) = nullptr;  // a ⎕DQ begins: the object comes forward and gets the focus
    void (*flush)() = nullptr;                          // after windows have been shown: menu bars that have changed
    bool (*accelerates)(const slot& key) = nullptr;     // true: it was an accelerator, and has done its work
    void (*type_into_box)(const slot& key) = nullptr;   // or menu, which has opened while this KeyPress waited
    bool (*enter_panel)(object_number panel) = nullptr; // at its first field, as Tab does; false: it has none
    object_number (*next_for_text)(object_number holder) = nullptr; // where to type on once a field has gone; 0: none
};
inline window_services gui_windows;

unit_rect evt_pixels_to_units(object_number object, rect pixels, measured in = measured::in_parent);
rect evt_units_to_pixels(object_number object, unit_rect units, measured in = measured::in_parent);

bool ide_object_in_session(object_number object);
bool gui_takes_part(object_number object);
void gui_dq_begins();                      // with its frame on top
void gui_dq_ended(window_id focus_before); // only notes it: the frame may be going because of an error
void gui_dq_activate();                    // for the ⎕DQ that is the innermost now, or for none

void gui_set_active(object_number object);       // its Active has been set
void gui_set_visible(object_number object);      // its Visible has been set: it is hidden at once, and shown later
void gui_queue_visibility(object_number object); // it is shown later, if its Visible says so then
void ide_flush_pending_gui_updates();            // what was put off is done now
void gui_forget_pending_updates();               // the workspace is another one

} // namespace zalvor
