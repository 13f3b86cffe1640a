// The titles of a Grid's rows and columns, and the corner between them.
#include "codes/err.h"
#include "gui/classes/codes/grid_codes.h"
#include "gui/fonts/object_fonts.h"
#include "gui/grid/view/grid_view.h"
#include "gui/properties/values/text_values.h"
#include "memory/values/pockutil.h"
#include "platform/windows/window.h"

namespace zalvor {

namespace {

// Finds the title boxes that are in view, paints them and the corner, and supplies their texts and
// measures. grid_visible_titles lays out the boxes, for painting as well as for finding the title
// at a point, so both agree. A title is named by its index in the title tree, which also picks its
// text, colours and alignment; the line in its box ties it to the grid lines, the selection and
// the pointer. The work is done as if for columns where possible, and transposed for rows.
constexpr int title_margin = 2, title_side_margin = 4, image_gap = 5;

std::u32string grid_default_title(grid_axis axis, int index) {
    constexpr int letters = 26;
    if (axis == grid_axis::rows) {
        const std::string digits = std::to_string(index + 1);
        return {digits.begin(), digits.end()};
    }
    std::u32string name;
    // The letters count without a zero, hence the 1 taken off in each step. Index 25 gives Z;
    // index 27 starts with 28, gives B, goes on with 1 and puts A before it: AB.
    for (int left = index + 1; left > 0; left = (left - 1) / letters) name.insert(0, 1, U'A' + (left - 1) % letters);
    return name;
}

text_layout grid_title_align_flags(const grid_state& g, grid_axis axis, int index) {
    using enum alignment;
    switch (gui_align(g.stored_int(grid_properties[axis].title_aligns, index, 0))) {
    // Without an alignment of their own, titles of rows start at the left and those of columns are
    // centred.
    case gui_align::none: return {axis == grid_axis::rows ? start : centre, centre};
    case gui_align::top: return {centre, start};
    case gui_align::left: return {start, centre};
    case gui_align::right: return {end, centre};
    case gui_align::bottom: return {centre, end};
    case gui_align::center:
    case gui_align::centre: return {centre, centre};
    case gui_align::top_right: return {end, start};
    case gui_align::bottom_left: return {start, end};
    case gui_align::bottom_right: return {end, end};
    default: return {start, start};
    }
}

// Only leaves light up, not the groups above them. A block of one cell doesn't count; the current
// cell lights up its titles by itself.
bool grid_title_highlighted(const grid_state& g, grid_axis axis, const title_box& title) {
    const auto covers = [&](const grid_block& block) { return !block.is_one_cell() && block.covers(axis, title.line); };
    return g.settings().highlight_headers && title.is_leaf &&
           (title.line == g.current[axis] || std::ranges::any_of(g.selection, covers));
}

colour title_face() { return os_system_colour(system_colour::button_face); }

// The rim that `inside` leaves free stays in the shadow colour and so becomes the separating line.
void paint_plate(canvas& on, rect place, rect inside, colour ground) {
    on.fill(place, os_system_colour(system_colour::button_shadow));
    on.fill(inside, ground);
}

void paint_text(const grid_state& g, canvas& on, grid_axis axis, int index, rect room) {
    const std::u32string text = grid_title_text(g, axis, index);
    const font face = win_font_or_usual(g.object);
    text_layout layout = grid_title_align_flags(g, axis, index);
    layout.ellipsis = layout.one_line = text.find(U'\n') == text.npos;
    // Text that is too wide starts at the left whatever its alignment, so that its beginning can
    // be read and the ellipsis stands at its end.
    if (layout.one_line && face->width(text) > room.width()) layout.across = alignment::start;
    // In a disabled window all titles are grey, even those with a colour of their own.
    const colour ink = os_is_enabled(g.window()) ? grid_colour_item(g, grid_properties[axis].title_inks, index,
                                                                    os_system_colour(system_colour::button_text))
                                                 : os_system_colour(system_colour::grey_text);
    // The indent of a tree or a sort mark can use up the room in a narrow title.
    if (!room.empty()) on.text(room, text, {face, ink}, layout);
}

void grid_paint_title(const grid_state& g, canvas& on, grid_axis axis, const title_box& title) {
    const int width = grid_line_width(g, axis, title.line);
    // The separator towards the next title is as thick as the grid line that it continues. The
    // edge towards the cells is 1 pixel.
    const rect inside = title.place.shrunk(axis == grid_axis::rows ? margins{0, 0, 1, width} : margins{0, 0, width, 1});
    const colour own = grid_colour_item(g, grid_properties[axis].title_grounds, title.index, title_face());
    // The pointer is on a title when the other coordinate is negative: row 3 with column -1 is the
    // title of row 3.
    const bool is_hot =
        title.is_leaf && g.hovered && (*g.hovered)[axis] == title.line && (*g.hovered)[grid_other(axis)] < 0;
    paint_plate(on, title.place, inside,
                is_hot || grid_title_highlighted(g, axis, title) ? grid_selected_colour(g, own) : own);
    rect room = inside.shrunk({title_side_margin, title_margin, title_side_margin, title_margin});
    if (title.is_leaf && axis == grid_axis::rows) {
        grid_paint_row_tree(g, on, inside, title.line);
        // Matches the indent that grid_measure_title adds, so a fitted band has room for both the
        // tree and the text.
        room.left += grid_tree_indent(g, title.line);
    } else if (const image mark = title.is_leaf ? grid_sort_image(g, title.line) : nullptr) {
        // With the right edge at 100 and a mark 10 wide, the mark starts at 85 and the text ends
        // at 80. In a title too narrow for it, the mark starts at the left edge.
        const int left = std::max(inside.left, inside.right - mark->size().width - image_gap);
        on.picture({left, inside.top + (inside.height() - mark->size().height) / 2}, mark);
        room.right = left - image_gap;
    }
    paint_text(g, on, axis, title.index, room);
}

void grid_track_title_hover(const grid_state& g, grid_cell cell) { // redraws a title, or a cell that shows its input
    // Other cells look the same with and without the pointer, so redrawing them would be wasted.
    const bool shows_it = cell.row < 0 || cell.column < 0 || g.stored(prop::show_input);
    if (const std::optional<rect> place = shows_it ? grid_visible_rect(g, cell) : std::nullopt)
        os_invalidate(g.window(), *place);
}

} // namespace

std::u32string grid_title_text(const grid_state& g, grid_axis axis, int index) {
    const held titles = g.stored(grid_properties[axis].titles);
    if (titles.empty()) return grid_default_title(axis, index);
    std::u32string text;
    // Once titles are set, an index beyond them gives an empty text, not the default one. A title
    // that can't be turned into text stays empty too, and the others still show.
    if (titles->is_nested() && word(index) < titles->item_count())
        err_guard([&] { text = text_array_to_wide(titles->items()[index]); });
    else if (!titles->is_nested() && word(index) < titles->item_count())
        text = pock_to_u32(titles.get()).substr(index, 1); // titles of one letter each have become a simple vector
    // Both CR LF and a lone CR become one LF, which is what the search for several lines looks
    // for. At the end of the text, text[at + 1] is the closing null character, so reading it is
    // allowed.
    for (std::size_t at = 0; (at = text.find(U'\r', at)) != text.npos;)
        text.replace(at, text[at + 1] == U'\n' ? 2 : 1, 1, U'\n');
    return text;
}

// The levels of a group share the band equally, and a leaf takes what is left of it.
std::vector<title_box> grid_visible_titles(const grid_state& g, grid_axis axis) {
    const title_tree& tree = g.titles[axis];
    const int thickness = grid_band(g, axis);
    std::vector<title_box> boxes;  // as if they were columns
    std::vector<std::size_t> open; // the boxes over the line before, by level
    for (const shown_line shown : grid_visible_lines(g, axis)) {
        std::vector<int> path;
        // Climbs from the leaf to the top of its group and puts each title in front, so the path
        // runs from the outermost title down.
        for (int index = tree.leaf_of(shown.line); index >= 0; index = tree.at(index).parent)
            path.insert(path.begin(), index);
        for (int level = 0, edge = 0; level < std::ssize(path); ++level) {
            const bool is_leaf = level + 1 == std::ssize(path);
            // In a band of 60 with three levels the edges are 20, 40 and 60. A leaf directly below
            // the top title takes 20 to 60, so no gap is left under it.
            const int next_edge = is_leaf ? thickness : edge + (thickness - edge) / (tree.at(path[0]).levels - level);
            // Neighbouring lines with the same title on a level share one box, which grows with
            // each of them.
            if (level >= std::ssize(open) || boxes[open[level]].index != path[level]) {
                // Boxes on deeper levels are closed as well, since they belonged to the title that
                // has just ended.
                open.resize(level), open.push_back(boxes.size());
                boxes.push_back({path[level], shown.line, is_leaf, {shown.start, edge, 0, next_edge}});
            }
            // The box ends with the last visible line it covers; grid_paint_title takes the
            // thickness of its separator from that line.
            boxes[open[level]].line = shown.line, boxes[open[level]].place.right = shown.end();
            edge = next_edge;
        }
    }
    if (axis == grid_axis::rows)
        for (title_box& box : boxes) box.place = box.place.transposed();
    return boxes;
}

// The result is an index in the title tree, not a line, and -1 if no title lies there.
int grid_title_at_point(const grid_state& g, grid_axis axis, point at) {
    for (const title_box& box : grid_visible_titles(g, axis))
        if (box.place.contains(at)) return box.index;
    return -1;
}

// Without padding, which grid_auto_fit and grid_measure_titles add. A sort mark counts with a gap
// on both sides, as it is painted: one 10 wide adds 20.
extent grid_measure_title(const grid_state& g, grid_axis axis, int index) {
    extent size = win_font_or_usual(g.object)->measure(grid_title_text(g, axis, index));
    const int line = g.titles[axis].at(index).first_line;
    if (axis == grid_axis::rows)
        size.width += grid_tree_indent(g, line);
    else if (const image mark = grid_sort_image(g, line))
        size.width += mark->size().width + 2 * image_gap;
    return size;
}

void grid_paint_titles(const grid_state& g, canvas& on, const region& area) {
    for (const grid_axis axis : grid_axes)
        for (const title_box& title : grid_visible_titles(g, axis))
            if (!title.place.empty() && area.touches(title.place)) grid_paint_title(g, on, axis, title);
    // As wide as the titles of the rows and as high as those of the columns, so there is no corner
    // unless both are shown.
    const rect corner = rect::of({grid_band(g, grid_axis::rows), grid_band(g, grid_axis::columns)});
    if (!corner.empty())
        paint_plate(on, corner, corner.shrunk({0, 0, 1, 1}),
                    grid_colour_item(g, prop::corner_title_b_col, 0, title_face()));
}

void grid_hover(grid_state& g, std::optional<grid_cell> cell) {
    // Both the place that the pointer leaves and the one it enters have to be redrawn, so
    // g.hovered must still hold the old cell here.
    if (cell != g.hovered)
        for (const std::optional<grid_cell> each : {g.hovered, cell})
            if (each) grid_track_title_hover(g, *each);
    grid_comment_hover(g, cell);
}

} // namespace zalvor
