// Where the input object of a Grid's current cell lies.
#include "gui/fonts/object_fonts.h"
#include "gui/grid/view/grid_view.h"
#include "gui/objects/object_tree.h"
#include "platform/windows/input.h"
#include "platform/windows/window.h"

namespace zalvor {

namespace {

// A Sizeable input grows to hold the cell's text.
std::optional<rect> grid_editor_rect(const grid_state& g) {
    constexpr int room = 10;
    std::optional<rect> place = grid_visible_rect(g, g.current);
    if (!place) return {};
    if (grid_input_settings(g).sizeable) {
        // Measured in the input's own font, as the text will be shown there, not in the cell's. A
        // cell 80 wide with a text of 95 gives an input 105 wide.
        const extent text =
            win_font_or_usual(g.input)->measure(grid_cell_text(g, g.current, grid_cell_style(g, g.current)).text);
        place->right = std::max(place->right, place->left + text.width + room);
        place->bottom = std::max(place->bottom, place->top + text.height + room);
    }
    return grid_control_rect(g, *place);
}

bool holds(const grid_state& g, window_id window) {
    // An input that belongs to another parent lies outside the Grid's window, so it is asked
    // separately.
    return os_contains(g.window(), window) || (g.input && os_contains(grid_input_window(g), window));
}

} // namespace

window_id grid_input_window(const grid_state& g) { return gui_object_hwnd(g.input); }
bool grid_owns_input(const grid_state& g) { return gui_parent_handle(g.input) == g.object; }
gui_settings& grid_input_settings(const grid_state& g) { return pock_object_record(g.input).settings; }

bool grid_has_focus(const grid_state& g) { return holds(g, os_focus()); }

// Asks for the focus remembered for the top-level window, where grid_has_focus asks for the
// present one.
bool grid_expects_keys(const grid_state& g) { return holds(g, os_last_focus(os_top_level(g.window()))); }

// Out of view it lies beside the window, where it keeps the focus.
void grid_place_input(grid_state& g) {
    if (g.input == 0) return;
    // An input with another parent is not moved itself: the Grid's shared edit window stands in
    // the cell for it.
    const window_id shown = grid_owns_input(g) ? grid_input_window(g) : g.shared_edit;
    const std::optional<rect> cell = grid_editor_rect(g);
    const extent size = os_window_rect(shown).size();
    if (grid_owns_input(g)) grid_input_settings(g).visible = cell.has_value();
    // Out of view it keeps its size, and its right edge lies at 0, just left of the client area.
    os_place_window(shown, cell.value_or(rect::at({-size.width, 0}, size)));
    os_show_window(shown, false);
    grid_comment_control_indicator(g, shown);
}

} // namespace zalvor
