/*
 * Notes on an input window which Grid it serves, and finds the Grid for an object from its class,
 * its parent or that note.
 */
#include "gui/objects/grid_links.h"

#include "gui/objects/object_tree.h"
#include "platform/windows/window.h"

namespace zalvor {

namespace {

struct served_grid {
    object_number grid = 0;
};

} // namespace

void grid_link_input(window_id input, object_number grid) { os_data<served_grid>(input).grid = grid; }

object_number grid_served_by(window_id input) {
    // A window that was never linked has no such data, so it must be looked up without assuming
    // that it's there.
    const served_grid* const served = os_find_data<served_grid>(input);
    return served ? served->grid : 0;
}

object_number grid_of_object(object_number object) {
    if (gui_is(object, gui_class::grid)) return object;
    return gui_parent_is(object, gui_class::grid) ? gui_parent_handle(object) : grid_served_by(gui_object_hwnd(object));
}

} // namespace zalvor
