// The tree of GUI objects below the Root, and the walks that need nothing but its links and classes. The answer for a
// dead object, and for none, is 0.
#pragma once

#include "gui/objects/object.h"

namespace zalvor {

object_number gui_parent_handle(object_number object);   // the Root is its own
gui_record* gui_parent_record(const gui_record& record); // null at the top
bool gui_parent_is(object_number object, gui_class of);
object_number gui_first_child(object_number object);
object_number gui_last_child(object_number object);

// As they are now, so that a loop over them may destroy any: it must expect dead ones.
std::vector<object_number> gui_children(object_number object);
std::vector<object_number> gui_tree_of(object_number object); // itself, then each child with all that is below it

template <class Test> object_number gui_find_child(object_number object, Test test) { // the first
    for (const gui_record* at = pock_object_record_or_null(gui_first_child(object)); at;
         at = pock_object_record_or_null(at->next_sibling))
        if (test(*at)) return at->number;
    return 0;
}

template <class Test> object_number gui_find_ancestor(object_number object, Test test) { // the nearest, or itself
    for (const gui_record* at = pock_object_record_or_null(object); at; at = gui_parent_record(*at))
        if (test(*at)) return at->number;
    return 0;
}

object_number gui_child_of_class(object_number object, gui_class of);
object_number gui_ancestor_of_class(object_number object, gui_class of);
bool gui_is_descendant(object_number ancestor, object_number object); // or the same
unsigned gui_position_of(object_number object);                       // among its siblings, from 0

inline bool gui_is_desktop_window(const gui_record& record) { // whatever its parent
    return record.class_code == gui_class::form || record.class_code == gui_class::property_sheet;
}
bool gui_is_mdi_child(object_number object);
inline bool gui_has_title_bar(const gui_settings& frame) {
    return frame.moveable || frame.sys_menu || frame.max_button || frame.min_button;
}
bool gfx_is_shape(object_number object);                    // Poly, Rect, Ellipse, Circle, Marker, Text and Image
bool gfx_keeps_what_is_drawn(object_number parent);         // a Bitmap, a Printer or a Metafile
object_number gui_owning_form(object_number object);        // the Root when no form holds it
object_number gui_container_ancestor(object_number object); // for a Menu: the nearest Form, Grid, ToolBar...
object_number gui_window_object_of(object_number object);   // the Root counts
object_number gui_top_object(object_number object);         // the child of the Root that holds it
object_number gui_current_form();                           // no Form but the Session object, ⎕SE
inline object_number gui_property_page_of(object_number n) {
    return gui_ancestor_of_class(n, gui_class::property_page);
}
inline object_number gui_menubar_of(object_number n) { return gui_ancestor_of_class(n, gui_class::menu_bar); }
inline object_number gui_mdi_client_child(object_number n) { return gui_child_of_class(n, gui_class::mdi_client); }

// The child leaves the place that it had. A position beyond the last is the last.
void gui_link_last_child(object_number parent, object_number child);
void gui_insert_child_at(object_number child, unsigned position);
void gui_unlink_child(object_number child);

} // namespace zalvor
