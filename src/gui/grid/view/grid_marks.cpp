// The small pictures in a Grid's titles: the nodes and lines of the row tree, and the arrows of sorted columns.
#include "gui/classes/codes/grid_codes.h"
#include "gui/grid/view/grid_view.h"
#include "gui/windows/object_look.h"
#include "platform/windows/window.h"

namespace zalvor {

namespace {

enum node_state { closed, open, leaf }; // in the order of the pictures in RowTreeImages
constexpr int gap = 4, mark_size = 9, mark_middle = mark_size / 2;

colour mark_ink() { return os_system_colour(system_colour::dark_shadow); }

// A box with a plus for closed, a box with a minus for open, and a small square for a leaf.
image usual_tree_image(int state) {
    constexpr int inset = 2;
    const image picture = os_make_image({mark_size, mark_size}, colours::clear);
    const auto on = os_draw(picture);
    const rect all = rect::of(picture->size());
    if (state == leaf) {
        on->fill(all.shrunk(inset + 1), mark_ink());
        return picture;
    }
    const rect dash{inset, mark_middle, mark_size - inset, mark_middle + 1};
    on->rectangle(all, {mark_ink()}, {colours::white});
    on->fill(dash, colours::black);
    // The dash turned about the diagonal crosses itself in the middle, since the picture is
    // square.
    if (state == closed) on->fill(dash.transposed(), colours::black);
    return picture;
}

image usual_sort_image(int state) { // -1: sorted down, 0: not sorted, 1: up
    if (state == 0) return nullptr;
    const image picture = os_make_image({mark_size, mark_middle + 1}, colours::clear);
    const auto on = os_draw(picture);
    for (int y = 0; y <= mark_middle; ++y) {
        // Up starts with one pixel at the top and ends nine wide; down is the same from the other
        // end.
        const int inset = state > 0 ? mark_middle - y : y;
        on->fill({inset, y, mark_size - inset, y + 1}, mark_ink());
    }
    return picture;
}

std::optional<image> given_image(held objects, word index) { // nothing: there are not so many
    if (objects.empty()) return {};
    // A single picture, not in a list, counts as a list of one.
    if (!objects->is_nested()) return index == 0 ? std::optional(gui_image_of(objects)) : std::nullopt;
    return index < objects->item_count() ? std::optional(gui_image_of(objects->items()[index])) : std::nullopt;
}

// Rows behind the end of the depths lie at the top level.
int depth_of(const grid_state& g, int row) { return row < std::ssize(g.tree_depths) ? g.tree_depths[row] : 0; }

node_state state_of(const grid_state& g, int row) {
    if (grid_row_is_leaf(g, row)) return leaf;
    // The first child is the next row, so whether that is hidden tells if the node is closed.
    return grid_row_is_hidden(g, row + 1) ? closed : open;
}

image grid_tree_image(const grid_state& g, node_state state) {
    // Drawn once, at the first call, in the order of node_state, which is the index.
    static const image usual[] = {usual_tree_image(closed), usual_tree_image(open), usual_tree_image(leaf)};
    return given_image(g.stored(prop::row_tree_images), state).value_or(usual[state]);
}

bool has_tree(const grid_state& g) { return g.has_nodes || g.settings().row_tree_style & tree_style::on_all_rows; }

rect grid_tree_image_rect(const grid_state& g, rect title, int row) {
    const image picture = grid_tree_image(g, state_of(g, row));
    const extent size = picture ? picture->size() : extent{};
    return rect::at(
        {title.left + gap + depth_of(g, row) * (size.width + gap), title.top + (title.height() - size.height) / 2},
        size);
}

// Looks for the next row that is no deeper than the level; the line goes on only if that row is on
// the level itself. With depths 0, 1, 2, 1, row 2 continues level 1 but not level 2. The row must
// be within the depths, which holds for callers that have a depth above 0.
bool continues_below(const grid_state& g, int row, int level) {
    const auto next =
        std::find_if(g.tree_depths.begin() + row + 1, g.tree_depths.end(), [=](int depth) { return depth <= level; });
    return next != g.tree_depths.end() && *next == level;
}

void dotted(canvas& on, rect line) {
    // Dots follow the sum of the coordinates, so pieces drawn for different rows join in one
    // pattern.
    for (int y = line.top; y < line.bottom; ++y)
        for (int x = line.left; x < line.right; ++x)
            if ((x + y) % 2 == 0) on.fill({x, y, x + 1, y + 1}, mark_ink());
}

void paint_lines(const grid_state& g, canvas& on, rect title, rect node, int row) {
    const int depth = depth_of(g, row), middle = std::min(node.centre().y, title.bottom);
    // The line of a level runs under the middle of the parent's picture, one step to the left. For
    // a node at depth 2 with its middle at 34, levels 2 and 1 lie at 21 and 8.
    const auto x_of = [&](int level) { return node.centre().x + (level - 1 - depth) * (node.width() + gap); };
    if (depth > 0) dotted(on, {x_of(depth), middle, node.right, middle + 1});
    for (int level = 1; level <= depth; ++level) {
        // On its own level a last child ends the line at its middle. An outer level without
        // further rows gets an empty line.
        int bottom = level == depth ? middle : title.top;
        if (continues_below(g, row, level)) bottom = title.bottom;
        dotted(on, {x_of(level), title.top, x_of(level) + 1, bottom});
    }
    if (state_of(g, row) == open) dotted(on, {x_of(depth + 1), middle, x_of(depth + 1) + 1, title.bottom});
}

} // namespace

// Measured in an empty title at 0, so the right edge of the picture is the indent itself.
int grid_tree_indent(const grid_state& g, int row) { return has_tree(g) ? grid_tree_image_rect(g, {}, row).right : 0; }

void grid_paint_row_tree(const grid_state& g, canvas& on, rect title, int row) {
    if (!has_tree(g)) return;
    const unsigned style = g.settings().row_tree_style;
    const rect node = grid_tree_image_rect(g, title, row);
    const node_state state = state_of(g, row);
    on.save();
    on.clip(title);
    // Cut to the client area, as the lines are drawn dot by dot and a row may be far taller than
    // the window. The node comes from the whole title, so it stays centred. Pictures follow, to
    // cover the lines that run under them.
    if (style & tree_style::lines) paint_lines(g, on, title & os_client_rect(g.window()), node, row);
    if (style & (state == leaf ? tree_style::on_all_rows : tree_style::images))
        on.picture(node.corner(), grid_tree_image(g, state));
    on.restore();
}

int grid_tree_hit(const grid_state& g, point at) {
    for (const title_box& title : grid_visible_titles(g, grid_axis::rows))
        if (title.is_leaf && !grid_row_is_leaf(g, title.line) &&
            grid_tree_image_rect(g, title.place, title.line).grown(gap / 2).contains(at))
            return title.line;
    return -1;
}

image grid_sort_image(const grid_state& g, int column) {
    const int state = column < std::ssize(g.sort_states) ? g.sort_states[column] : 0;
    // States from -1 to 1 become the indexes 0 to 2.
    const std::optional<image> given = given_image(g.stored(prop::col_sort_images), state + 1);
    // The usual arrow is drawn anew at each call, so it is made only if no picture was given.
    return given ? *given : usual_sort_image(state);
}

} // namespace zalvor
