// The user drags an object, or one of its handles. An outline follows the mouse; at the release DragDrop or Configure
// is raised, whose default puts the object there. A drag is a state that the next messages look at, not a loop.
#pragma once

#include "gui/objects/class_routines.h"
#include "platform/windows/input.h"

namespace zalvor {

// On top of what each of these has: windows, rectangles that their parent draws, and shapes.
extern const class_routines dragged_windows, dragged_rectangles, dragged_shapes;

struct dragged_edges { // none: the whole object moves
    bool left = false, top = false, right = false, bottom = false;
    bool any() const { return left || top || right || bottom; }
};

bool ctl_lies_loose(object_number object); // in a window, and without a frame of its own to be dragged by

// The left button has gone down in an object's window. What lies there is dragged (true), or else selected.
bool ctl_begin_move(object_number object, point at);
// Begins to drag the object or its edges. False: it doesn't lie loose, or Dragable, Moveable and Sizeable forbid that.
bool ctl_track_begin(object_number object, point on_screen, dragged_edges edges = {},
                     cursor_shape shown = cursor_shape::arrow);

void ctl_apply_rect(object_number object, rect in_parent); // a shape keeps its size

} // namespace zalvor
