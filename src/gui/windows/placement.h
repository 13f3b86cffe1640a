// Moving objects, and how they follow when their parent changes its size. Rectangles are in pixels, from the corner of
// the parent's client area, or of the screen.
#pragma once

#include "gui/objects/class_routines.h"
#include "gui/places/coords.h"

#include <functional>

namespace zalvor {

enum auto_conf_bit { follows_parent = 1, moves_children = 2 };

// Posn, Size, Coord, Attach and the ranges, for windows and for rectangles that their parent draws. One of the latter
// calls gui_move_object(object, gui_initial_rect(object)) when it is made.
extern const class_routines placed_routines;

// These may run Configure callbacks of children: any object may have gone afterwards.
void gui_move_object(object_number object, rect to);     // a minimised or maximised one: when it is restored
void swin_configure_child(object_number child, rect to); // if its own Configure event allows
void swin_layout_children(object_number object);         // they follow if its inside has changed its size
// Gives a form a menu bar, say, while its client area and its children stay as they are.
void gui_change_frame(object_number object, const std::function<void()>& change);

void gui_sync_size(object_number object);              // it has been moved: from here on it follows its parent
bool gui_follows_parent(const gui_record& child);      // as the AutoConf of both says
bool gui_is_being_placed(object_number object);        // by the program
void gui_invalidate_object_rect(object_number object); // in its parent, with the border that is drawn there

// A child of a form that was saved while it filled the screen. Since then the form has got its menus and bars back,
// maybe on another screen; now that all are there, the child follows from the room that it knew.
void gui_place_as_saved(object_number child);

bool gui_is_bar_class(gui_class of);
bool gui_is_bar(object_number object);
// What the visible bars in the container leave of it. With `before_child`, only the bars before that child count.
rect gui_free_bar_area(object_number container, object_number before_child = 0);

struct scrolled_children { // the gui_native of a bar: how far to the left and up it has moved them
    point by;
};

} // namespace zalvor
