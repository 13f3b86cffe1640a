// What all classes with a window share: place, colours, font, showing and enabling, mouse and keys, destruction.
//
//     reply own_procedure(object_number object, message& m) {
//         return m.handle([&](msg::clicked&) { evt_signal_event({gui_event::select, object}); });
//     }
//     void create(const creation& made) { gui_create_window(made.object, {window_kind::push_button}, own_procedure); }
//     const class_routines button_routines{.base = &window_routines, .create = create};
//
// The class's procedure lies lowest. It gets input after its event has been allowed, paints before the children are
// drawn, and gets what its stock control tells the parent. It is called only while the object lives.
#pragma once

#include "gui/objects/class_routines.h"
#include "platform/windows/window.h"

namespace zalvor {

extern const class_routines window_routines;

using object_procedure = reply (*)(object_number, message&);

struct window_recipe {
    window_kind kind = window_kind::plain;
    window_style style = {}; // its usual edge follows Border and EdgeStyle
    bool top_level = false;
    bool follows_shade = false; // see os_follow_shade
};

// Hidden, where Posn and Size say, with the Caption as its text. LIMIT ERROR when it cannot be made.
// An object that docking has given another class keeps the window that it has, with all that is in it.
window_id gui_create_window(object_number object, window_recipe recipe, object_procedure own = nullptr);

} // namespace zalvor
