// The sizes of a Grid's lines and titles: their units, and what fits a line.
#include "gui/classes/codes/grid_codes.h"
#include "gui/grid/view/grid_view.h"
#include "gui/places/coords.h"
#include "memory/heap/memory1.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "platform/windows/window.h"

namespace zalvor {

namespace {

// Converts the sizes of lines and title bands between a program's units and pixels, and finds the
// size that fits their contents. Sizes that a program sets are turned into pixels and stored that
// way, and turned back when it asks for them. A negative size stands for the default and passes
// through both ways unconverted. Fitting takes the largest need among the title and the cells,
// with padding that leaves room for the input's button or mark.
constexpr int cell_padding = 10, check_mark_room = 21;

gui_axis units_of(const grid_state& g, grid_axis axis) { // of the whole window, which scroll bars don't change
    const gui_units both = gui_inner_units(g.object);
    gui_axis units = axis == grid_axis::rows ? both.down : both.across;
    units.length = grid_along(axis, os_window_rect(g.window()).size());
    return units;
}

extent grid_measure_cell(const grid_state& g, grid_cell cell, const cell_style& style, std::u32string text) {
    int extra = 0;
    if (const gui_record* const input = pock_object_record_or_null(style.input)) {
        const bool is_marked = input->class_code == gui_class::button && input->settings.style_code != gui_style::push;
        // A check box shows the caption of its control, as when it is painted. In the current
        // cell, input that has been changed but not yet stored is what has to fit.
        if (is_marked || (cell == g.current && g.input_changed)) text = os_text(input->window);
        if (is_marked) extra = check_mark_room;
        if (os_control<combo_control>(input->window) || input->class_code == gui_class::date_time_picker ||
            input->class_code == gui_class::spinner)
            extra = os_metric(metric::scroll_bar_width) + cell_padding;
    }
    // An empty extent tells grid_auto_fit that this cell asks for nothing; padding alone would
    // already count as a need.
    if (text.empty() && extra == 0) return {};
    const extent size = style.face->measure(text);
    // A text 50 wide needs 60, with a check mark 81, and with a button 17 wide 87. Only text of
    // several lines gets padding in its height.
    return {size.width + cell_padding + extra, size.height + (text.find(U'\n') == text.npos ? 0 : cell_padding)};
}

// The thickness of the band whose titles belong to these lines. The levels of a group share it equally, so each title
// needs its own thickness as many times as the group has levels.
int grid_measure_titles(const grid_state& g, grid_axis axis) {
    const title_tree& tree = g.titles[axis];
    int thickest = 0, levels = 1;
    // The count is tested first, as without lines there is no last leaf to ask for. The result is
    // then 0.
    for (int index = 0; g.count(axis) > 0 && index <= tree.leaf_of(g.count(axis) - 1); ++index) {
        ws_meet_interrupt();
        // The levels are noted at the top of a group and hold for the titles that follow, so a
        // group must come before its members in the tree.
        if (tree.at(index).parent < 0) levels = tree.at(index).levels;
        const int padding = axis == grid_axis::rows ? cell_padding : grid_title_padding;
        // For rows, a title 40 wide in a group of two levels needs 2 * (40 + 10) = 100 for the
        // band.
        thickest =
            std::max(thickest, levels * (grid_along(grid_other(axis), grid_measure_title(g, axis, index)) + padding));
    }
    return thickest;
}

} // namespace

int grid_size_to_pixels(const grid_state& g, grid_axis axis, double units) {
    // Only the distance counts, so the sign is dropped in case the units run against the pixels.
    return units < 0 ? default_size : std::abs(units_of(g, axis).length_to_pixels(float(units)));
}

double grid_size_to_coords(const grid_state& g, grid_axis axis, int pixels) {
    const gui_axis units = units_of(g, axis);
    return units.is_empty() ? 0 : std::abs(units.length_to_units(pixels));
}

// Replaces the stored value by one of the same shape in pixels. It must run once for each value
// that is set: a second run would take the pixels for units.
void grid_sizes_to_pixels(const grid_state& g, prop::code code, grid_axis axis) {
    const temp_entry given{pock_share(g.stored(code))};
    if (given.empty()) return;
    const gui_axis units = units_of(g, axis);
    temp_entry sizes;
    word i = 0;
    for (std::int32_t& size : pock_span<std::int32_t>(pock_new_like(sizes, element_type::int32, given))) {
        const double one = pock_item_float(given.get(), i++, default_size);
        // The same rule as in grid_size_to_pixels, but the units are looked up once for all items.
        size = one < 0 ? default_size : std::abs(units.length_to_pixels(float(one)));
    }
    g.keep(code, sizes.give());
}

held grid_sizes_to_coords(const grid_state& g, prop::code code, grid_axis axis) {
    if (code != grid_properties[axis].sizes) {
        if (!g.stored(code)) return pock_empty_numeric();
        if (g.stored_int(code, 0, default_size) < 0)
            return pock_from_int(default_size); // of titles it reads as it was given
        // The thickness that the band has now, which need not be the one that was set.
        return pock_from_float(grid_size_to_coords(g, axis, grid_cells_start(g, axis)));
    }
    // Every line gets a size, also those for which none was ever given.
    std::vector<double> sizes(g.count(axis));
    for (int line = 0; line < std::ssize(sizes); ++line)
        sizes[line] = grid_size_to_coords(g, axis, grid_own_size(g, axis, line));
    temp_entry vector{pock_from_vector(element_type::float64, sizes.data(), sizes.size())};
    pock_squeeze_slot(vector);
    return vector.give();
}

int grid_auto_fit(grid_state& g, grid_axis axis, int line, bool with_title) {
    // A negative line means the band of titles, and the band that has its size along this axis
    // belongs to the other one: the height of the column titles, for rows.
    if (line < 0) return grid_measure_titles(g, grid_other(axis));
    if (g.count(axis) == 0) return default_size;
    line = std::min(line, g.count(axis) - 1);
    // A row never gets lower than the default height. A column keeps default_size if neither its
    // title nor a cell needs more.
    int size = axis == grid_axis::rows ? g.default_sizes.row : default_size;
    if (with_title) {
        const extent title = grid_measure_title(g, axis, g.titles[axis].leaf_of(line));
        size = std::max(size, grid_along(axis, extent{title.width + cell_padding, title.height + grid_title_padding}));
    }
    if (axis == grid_axis::columns && g.settings().align_char) {
        // The widest parts before and after the align character may come from different cells: 30
        // and 12 make 30 + 12 + 10 = 52, even if no single text is that wide.
        const aligned_widths most = grid_column_align_offset(g, line);
        return std::max(size, most.before + most.after + cell_padding);
    }
    grid_each_cell_text(g, g.line(axis, line),
                        [&](grid_cell cell, const cell_style& style, const std::u32string& text) {
                            // A need of 0 is passed over, so that empty cells don't turn
                            // default_size into a width of 0.
                            if (const int needed = grid_along(axis, grid_measure_cell(g, cell, style, text)))
                                size = std::max(size, needed);
                        });
    return size;
}

} // namespace zalvor
