// Where objects lie, in the pixels of their parent's client area, and how they follow when that changes its size.
// The rectangle of a Form or SubForm is its client area; that of any other window includes its frame.
#pragma once

#include "gui/objects/class_routines.h"
#include "gui/places/coords.h"

#include <functional>

namespace zalvor {

enum auto_conf_bit { follows_parent = 1, moves_children = 2 };

// Posn, Size, Coord, Attach and the ranges, for windows and for rectangles that their parent draws. One of the latter
// calls gui_move_object(object, gui_initial_rect(object)) when it is made.
extern const class_routines placed_routines;

rect gui_object_pixel_rect(object_number object);
rect gui_get_rect(object_number object); // its inside, from (0, 0): the client area, or the screen for the Root
rect gui_get_screen_rect(object_number object);
bool gui_is_placed_by_client_area(object_number object);
rect gui_client_to_window_rect(object_number object, rect place);
rect gui_window_to_client_rect(object_number object, rect window);

// These may run Configure callbacks of children: any object may have gone afterwards.
void gui_move_object(object_number object, rect to);     // a minimised or maximised one: when it is restored
void swin_configure_child(object_number child, rect to); // if its own Configure event allows
void swin_layout_children(object_number object);
// Gives a form a menu bar, say, while its client area and its children stay as they are.
void gui_change_frame(object_number object, const std::function<void()>& change);

void gui_sync_size(object_number object);              // it has been moved: from here on it follows its parent
bool gui_follows_parent(const gui_record& child);      // as the AutoConf of both says
bool gui_is_being_placed(object_number object);        // by the program
void gui_invalidate_object_rect(object_number object); // in its parent, with the border that is drawn there

void gui_change_coord(object_number object, gui_coord_mode was); // its own has been set; tells all that inherit it

bool gui_is_bar_class(gui_class of);
bool gui_is_bar(object_number object);
rect gui_free_bar_area(object_number container, object_number before_child = 0); // what its visible bars leave

} // namespace zalvor
