// Comments on cells: a red corner marks one, and its text comes up in a small window with an arrow to the cell.
#include "gui/classes/codes/grid_codes.h"
#include "gui/grid/view/grid_view.h"
#include "gui/properties/values/text_values.h"
#include "gui/properties/values/value_makers.h"
#include "gui/rich/rich_layout.h"
#include "gui/rich/rtf_format.h"
#include "memory/values/nested_vector.h"
#include "memory/values/pockutil.h"
#include "parts/drop_shadow.h"
#include "platform/windows/desktop/overlay.h"
#include "platform/windows/input.h"
#include "platform/windows/pump.h"
#include "platform/windows/window.h"
#include "spaces/sysvars/quadvar.h"

#include <cmath>
#include <numbers>
#include <ranges>

namespace zalvor {

namespace {

// In pixels. The first replaces a size that is not given; the second is the least to which the
// window can be made.
constexpr extent usual_size{175, 100}, least_size{24, 16};
constexpr int distance = 20, first_row_drop = 2, text_margin = 3, indicator_size = 5, longest_side = 4096;
constexpr int grip_width = 4;
constexpr colour indicator_colour = colour::hex(0xFF0000);

// The pointer stays good while the comment exists, even when others are added or the order
// changes, because a list does not move its elements.
grid_comment* grid_comment_find(grid_state& g, grid_cell cell) {
    const auto found = g.comment_at.find(cell);
    return found == g.comment_at.end() ? nullptr : &*found->second;
}

// Each side is decided by itself. A negative one means "not given": {-1, 5000} with the usual size
// gives 175 by 4096.
extent given_or(extent given, extent otherwise) {
    return {given.width < 0 ? otherwise.width : std::min(given.width, longest_side),
            given.height < 0 ? otherwise.height : std::min(given.height, longest_side)};
}

// Once the user has moved the comment, its offset from the cell alone decides. Otherwise it goes
// to the right of the cell and a little above it, or slightly below the cell's top in row 0 and
// wherever it would rise above the window.
rect grid_comment_rect(const grid_state& g, const grid_comment& comment, rect cell) {
    if (comment.offset) return rect::at(point{cell.right, cell.top} + *comment.offset, comment.shown_size);
    const rect client = os_client_rect(g.window());
    const auto [width, height] = comment.shown_size;
    const int at_right = cell.right + distance, at_left = cell.left - distance - width;
    // The left side is taken only if less is cut off there. For a cell from 100 to 180, a width of
    // 175 and a client width of 300, the right side lacks 75 pixels and the left 95, so it stays
    // at the right.
    const int overflow = at_right + width - client.right, drop = comment.cell.row == 0 ? first_row_drop : -distance;
    int top = cell.top + drop < 0 ? cell.top + first_row_drop : cell.top + drop;
    // With a drop of -20, a height of 100, a cell bottom of 260 and a client bottom of 300, the
    // sum is 340, so the top becomes 200. A comment taller than the window starts at 0, which
    // keeps its beginning in sight.
    if (drop + height + cell.bottom > client.bottom) top = std::max(0, client.bottom - height);
    return rect::at({overflow > 0 && overflow > -at_left ? at_left : at_right, top}, comment.shown_size);
}

// The angle runs from the tip back to the tail, and each barb leaves it by 20 degrees. An arrow
// from (100, 50) to (60, 50) has the angle 0 and barbs at (69, 47) and (69, 53).
void grid_comment_draw_arrow(canvas& on, point from, point to) {
    constexpr double barb_length = 10, barb_angle = std::numbers::pi / 9;
    const double back = std::atan2(from.y - to.y, from.x - to.x);
    const auto barb = [&](double angle) {
        return to + point{int(barb_length * std::cos(angle)), int(barb_length * std::sin(angle))};
    };
    const point head[] = {to, barb(back - barb_angle), barb(back + barb_angle)};
    on.line(from, to, {});
    on.polygon(head, {}, {colours::black});
}

void grid_comment_draw_indicator(canvas& on, point corner) {
    const point triangle[] = {corner - point{indicator_size, 0}, corner, corner + point{0, indicator_size}};
    on.polygon(triangle, {indicator_colour}, {indicator_colour});
}

// Draws what grid_comment_show has put into the window: the rich document if the text could be
// read as one, or else the window's text.
void grid_comment_paint_window(window_id window, canvas& on) {
    const rect all = os_client_rect(window);
    on.rectangle(all, {}, {os_system_colour(system_colour::tip)});
    if (const auto& rich = os_data<std::optional<rich_document>>(window))
        return rtf_render_rect(on, *rich, all.shrunk(text_margin));
    on.text(all.shrunk(text_margin), os_text(window), {.ink = os_system_colour(system_colour::tip_text)},
            {.wrap = true});
}

zone zone_at(point at, rect all) {
    using enum zone;
    constexpr zone zones[][3] = {
        {top_left, top, top_right}, {left, client, right}, {bottom_left, bottom, bottom_right}};
    const rect inside = all.shrunk(grip_width);
    // Each index counts the inner edges that the point has reached. In a window 100 pixels wide, x
    // = 2 gives 0 (left), 50 gives 1 (middle) and 97 gives 2 (right). The outer index does the
    // same for y.
    return zones[(at.y >= inside.top) + (at.y >= inside.bottom)][(at.x >= inside.left) + (at.x >= inside.right)];
}

// It stays where the user puts it, with some of it in sight.
void follow_user(grid_state& g, grid_comment& comment, msg::placing& placing) {
    const std::optional<rect> cell = grid_visible_rect(g, comment.cell);
    const rect to = placing.to;
    // Without a visible cell there is nothing to count the offset from. The other test wants the
    // comment to overlap the client area less a margin of 20 pixels, so that enough remains to
    // take hold of.
    placing.refused = !cell || (to & os_client_rect(g.window()).shrunk(distance)).empty();
    if (placing.refused) return;
    // If they differ, ShowComment has given a size for this time only.
    if (comment.size == comment.shown_size) comment.size = to.size();
    comment.shown_size = to.size();
    comment.offset = to.corner() - point{cell->right, cell->top};
    // The arrow is painted on the Grid itself and must follow the comment.
    os_invalidate(g.window());
}

// Finds its comment by the window at every message, since the comment may have been deleted or its
// window closed in between. Messages that come then are passed on.
reply ctl_comment_proc(object_number grid, message& m) {
    if (!gui_is_live(grid)) return m.pass();
    const auto g = grid_state_of(grid);
    const auto comment = std::ranges::find(g->comments, m.to, &grid_comment::window);
    if (comment == g->comments.end()) return m.pass();
    const auto click = [&](msg::mouse_down& down) {
        // A press with the left button anywhere inside drags the comment as a title bar would. A
        // transient one stays where it is, but its click is reported all the same.
        if (down.which == button::left && !comment->transient) os_begin_placing(m.to, zone::caption);
        grid_raise(*g, gui_event::click_comment,
                   {comment->cell.row, comment->cell.column, down.which, down.shift.number()});
    };
    return m.handle([&](msg::paint& paint) { grid_comment_paint_window(m.to, paint.on); }, click,
                    [&](msg::mouse_move&) { grid_hover(*g, {}); },
                    [&](msg::hit_test& test) { test.is = zone_at(test.at, os_client_rect(m.to)); },
                    [&](msg::placing& placing) {
                        if (placing.by_user) follow_user(*g, *comment, placing);
                    });
}

// The handler keeps the Grid's number, not its state, so a message that comes after the Grid has
// gone finds it no longer live.
window_id ctl_comment_create_window(const grid_state& g) {
    const window_id window = os_create_window({.kind = window_kind::plain, .parent = g.window()},
                                              [grid = g.object](message& m) { return ctl_comment_proc(grid, m); });
    os_set_size_limits(window, least_size, {longest_side, longest_side});
    win_add_drop_shadow(window);
    return window;
}

// Remembered so that grid_comment_value can give the text back in the shape in which it came. No
// text counts as a vector.
grid_comment::form form_of(held text) {
    using enum grid_comment::form;
    if (text && text->is_nested()) return nested;
    return text && text->rank() == 2 ? matrix : vector;
}

// One that is saved is a nested vector of these.
enum comment_number { at_row, at_column, its_width, its_height, offset_x, offset_y }; // the last two if it was moved
enum comment_part : word { its_numbers, its_text, its_shown_size }; // the last is empty for one that is hidden

// Takes nothing for granted about the saved array: a comment with too few numbers, or for a cell
// that the Grid does not have, is left out.
void restore_comment(grid_state& g, const slot& saved) {
    constexpr int farthest = INT16_MAX;
    const std::vector<int> n = grid_ints_of(grid_part_of(saved.value, its_numbers));
    // Four numbers are the least: cell and size. Six include an offset.
    if (n.size() <= its_height) return;
    const grid_cell cell{n[at_row], n[at_column]};
    // The titles, at -1, can have comments too.
    const auto is_there = [&](grid_axis axis) { return cell[axis] >= title_line && cell[axis] < g.count(axis); };
    if (!std::ranges::all_of(grid_axes, is_there)) return;
    grid_comment_add(g, cell, grid_part_of(saved.value, its_text), {n[its_width], n[its_height]});
    // Keeps the later addition of the offset to a cell's corner well within the range of an int.
    const auto offset = [&](comment_number i) { return std::clamp(n[i], -farthest, farthest); };
    if (n.size() > offset_y) g.comments.front().offset = {offset(offset_x), offset(offset_y)};
    const std::vector<int> size = grid_ints_of(grid_part_of(saved.value, its_shown_size));
    // A saved size means that the comment was in view. It is shown as a lasting one, because
    // transient ones are saved as hidden.
    if (!size.empty()) grid_comment_show(g, cell, {}, {size.front(), size.back()}, false);
}

// The comment gives up its window before the window is destroyed, so that messages sent meanwhile
// find no comment for it in ctl_comment_proc.
void close_window(grid_comment& comment) { os_destroy_window(std::exchange(comment.window, window_id::none)); }

} // namespace

held grid_comment_value(const grid_comment& comment) {
    if (comment.given_as == grid_comment::form::nested) return pock_from_texts(comment.rows);
    if (comment.given_as == grid_comment::form::matrix) return pock_text_matrix(comment.rows);
    return comment.rows.empty() ? pock_empty_text() : pock_from_u32str(comment.rows[0]);
}

// For a cell that has a comment already, this replaces text and size but keeps its window, its
// offset and its place in the order. The text is checked and split into rows before anything
// changes, so a rejected one leaves the Grid as it was.
void grid_comment_add(grid_state& g, grid_cell cell, held text, extent size) {
    if (text) text_check_text_value(text, text_shape::rows);
    std::vector<std::u32string> rows = text_rows(text);
    if (!grid_comment_find(g, cell)) g.comment_at[cell] = g.comments.insert(g.comments.begin(), {.cell = cell});
    grid_comment& comment = *grid_comment_find(g, cell);
    comment.rows = std::move(rows);
    comment.given_as = form_of(text);
    comment.size = given_or(size, usual_size);
    // The empty text makes grid_comment_show take the new rows.
    if (comment.window != window_id::none) grid_comment_show(g, cell, {}, comment.size, comment.transient);
    if (cell == g.current) grid_place_input(g);
    os_invalidate(g.window());
}

held grid_comment_get(grid_state& g, grid_cell cell) {
    const grid_comment* const comment = grid_comment_find(g, cell);
    if (!comment) return {};
    const auto number = [](int n) { return [=] { return pock_from_int(n); }; };
    // With an index origin of 1, row 0 is reported as 1, while a title stays -1.
    const auto index = [&](int line) { return number(line < 0 ? line : line + quad_io()); };
    // Height comes before width here, as in the events, but the other way round in what
    // grid_comments_value saves.
    return pock_strand(
        index(cell.row), index(cell.column), [&] { return grid_comment_value(*comment); }, number(comment->size.height),
        number(comment->size.width));
}

// Text and size given here are for this showing only: they go to the window and shown_size, and
// the comment's own rows and size stay. An empty text or a negative side stands for the comment's
// own. A window that is open already is reused.
void grid_comment_show(grid_state& g, grid_cell cell, std::u32string text, extent size, bool transient) {
    grid_comment* const comment = grid_comment_find(g, cell);
    if (!comment) return;
    if (text.empty()) text = text_array_to_wide(temp_entry{grid_comment_value(*comment)}.value);
    std::optional<rich_document> rich = rtf_read(rtf_bytes_of(text));
    comment->shown_size = given_or(size, comment->size);
    comment->transient = transient;
    if (comment->window == window_id::none) comment->window = ctl_comment_create_window(g);
    os_data<std::optional<rich_document>>(comment->window) = std::move(rich);
    os_set_text(comment->window, text);
    os_invalidate(comment->window);
    // This also places the window and makes it visible, or closes it again if the cell is not in
    // view.
    grid_comment_bring_to_front(g, cell);
}

// Only windows go; the comments and their marks remain. Without a cell it hides them all.
void grid_comment_hide(grid_state& g, std::optional<grid_cell> cell) {
    if (!cell)
        std::ranges::for_each(g.comments, close_window);
    else if (grid_comment* const comment = grid_comment_find(g, *cell))
        close_window(*comment);
    os_invalidate(g.window());
}

void grid_comment_delete(grid_state& g, grid_cell cell) {
    // Taken out of the map first, so that nothing that runs while the window closes can find the
    // comment there. The extracted node still holds the way to its list element, which is erased
    // last.
    const auto found = g.comment_at.extract(cell);
    if (!found) return;
    close_window(*found.mapped());
    g.comments.erase(found.mapped());
    if (cell == g.current) grid_comment_control_indicator(g, window_id::none);
    os_invalidate(g.window());
}

void grid_delete_comments(grid_state& g, const std::function<bool(grid_cell)>& goes) {
    // The cells are collected first, because each deletion changes the map that is being walked.
    std::vector<grid_cell> going;
    std::ranges::copy_if(std::views::keys(g.comment_at), std::back_inserter(going), goes);
    for (const grid_cell cell : going) grid_comment_delete(g, cell);
}

// Saves the uppermost first, in the order of the list.
held grid_comments_value(const grid_state& g, const std::function<bool(grid_cell)>& wanted) {
    std::vector<const grid_comment*> saved;
    for (const grid_comment& comment : g.comments)
        if (wanted(comment.cell)) saved.push_back(&comment);
    return pock_vector_of(saved.size(), [&](word i) {
        const grid_comment& comment = *saved[i];
        std::vector numbers{comment.cell.row, comment.cell.column, comment.size.width, comment.size.height};
        if (comment.offset) numbers.insert(numbers.end(), {comment.offset->x, comment.offset->y});
        // One that has come up only for the mouse is saved as hidden.
        const bool shows = comment.window != window_id::none && !comment.transient;
        return pock_strand([&] { return grid_int_vector(numbers); }, [&] { return grid_comment_value(comment); },
                           [&] {
                               return shows ? gui_int_pair(comment.shown_size.width, comment.shown_size.height)
                                            : pock_empty_numeric();
                           });
    });
}

void grid_restore_comments(grid_state& g, held saved) {
    const temp_entry all{pock_share(saved)};
    // Runs backwards because each new comment goes to the front: of A, B, C, first C is added,
    // then B, then A, and A is uppermost again. No items means no pass.
    for (word i = all ? all->item_count() : 0; i-- > 0;)
        restore_comment(g, temp_entry{pock_share(grid_part_of(all.value, i))});
}

void grid_comment_bring_to_front(grid_state& g, grid_cell cell) {
    if (!g.comment_at.contains(cell)) return;
    // Splicing moves the element without invalidating the iterators in comment_at.
    g.comments.splice(g.comments.begin(), g.comments, g.comment_at[cell]);
    grid_place_comments(g);
    os_invalidate(g.window());
}

void grid_shift_comments(grid_state& g, grid_axis axis, int line, bool inserted) {
    if (!inserted) grid_delete_comments(g, [=](grid_cell at) { return at[axis] == line; });
    for (auto& [cell, comment] : std::exchange(g.comment_at, {})) {
        if (cell[axis] >= line) comment->cell[axis] += inserted ? 1 : -1;
        // All cells from the line on shift by the same amount, so their order is kept and each
        // belongs at the end of the new map.
        g.comment_at.emplace_hint(g.comment_at.end(), comment->cell, comment);
    }
}

void grid_copy_comments(grid_state& g, grid_axis axis, int from, int to) {
    // Walks a copy of the list, as the new comments are added to the real one.
    for (grid_comment copy : std::list(g.comments)) {
        // Sets the copy's line to the new one and tests the former in one go.
        if (std::exchange(copy.cell[axis], to) != from) continue;
        // A window belongs to one comment, so the copy starts hidden.
        copy.window = window_id::none;
        g.comment_at[copy.cell] = g.comments.insert(g.comments.end(), copy);
    }
}

// Goes from the lowest to the uppermost and raises each in turn, which leaves the first of the
// list on top.
void grid_place_comments(grid_state& g) {
    for (auto comment = g.comments.rbegin(); comment != g.comments.rend(); ++comment) {
        if (comment->window == window_id::none) continue;
        const std::optional<rect> cell = grid_visible_rect(g, comment->cell);
        if (!cell) {
            // The comment itself stays, but without a window it is skipped here from now on, so
            // scrolling back does not bring it up again.
            close_window(*comment);
            continue;
        }
        os_place_window(comment->window, grid_comment_rect(g, *comment, *cell));
        os_raise_window(comment->window);
        os_show_window(comment->window);
        win_move_drop_shadow(comment->window);
    }
}

void grid_paint_comment_marks(const grid_state& g, canvas& on) {
    if (g.comments.empty()) return;
    const by_axis<shown_lines> shown = grid_visible_cells(g);
    const auto shows = [&](grid_axis axis, grid_cell at) {
        return at[axis] < 0 || grid_find_line(shown[axis], at[axis]);
    };
    for (const grid_comment& comment : g.comments) {
        if (!shows(grid_axis::rows, comment.cell) || !shows(grid_axis::columns, comment.cell)) continue;
        const rect cell = *grid_visible_rect(g, comment.cell), box = os_window_rect(comment.window);
        const point corner{cell.right - 1, cell.top};
        grid_comment_draw_indicator(on, corner);
        // The arrow starts at the upper corner that is nearer to the cell: the right one if the
        // comment lies to the left of it.
        if (!box.empty()) grid_comment_draw_arrow(on, {box.left < cell.left ? box.right : box.left, box.top}, corner);
    }
}

// The input covers the corner that is painted on the Grid, so the mark is laid over the input as
// well. There is one such overlay for each Grid, and the former is dropped before anything else is
// decided.
void grid_comment_control_indicator(grid_state& g, window_id input) {
    std::optional<overlay>& mark = os_data<std::optional<overlay>>(g.window());
    mark.reset();
    if (input == window_id::none || !grid_comment_find(g, g.current)) return;
    const point corner{os_client_rect(input).right - 1, 0};
    // For an input 80 pixels wide the corner is at 79, and the overlay reaches from 74 to 80 and 6
    // pixels down, which takes in the triangle with its edges.
    mark.emplace(input).show({corner.x - indicator_size, 0, corner.x + 1, indicator_size + 1},
                             [=](canvas& on) { grid_comment_draw_indicator(on, corner); });
}

void grid_comment_hover(grid_state& g, std::optional<grid_cell> cell) {
    const std::optional<grid_cell> before = std::exchange(g.hovered, cell);
    // Moves within one cell end here and so do not start the timer again.
    if (before == cell) return;
    if (const grid_comment* const left = before ? grid_comment_find(g, *before) : nullptr;
        left && left->transient && left->window != window_id::none)
        grid_raise(g, gui_event::hide_comment, {before->row, before->column});
    // The comment comes up only if the mouse is still on such a cell when the timer runs out;
    // grid_comment_hover_show checks that.
    if (cell && grid_comment_find(g, *cell)) os_set_timer(g.window(), grid_timer::comment, grid_timer::seconds);
}

void grid_comment_hover_show(grid_state& g) {
    constexpr bool transient = true;
    // Stopped at its first tick, so that it asks once for each time the mouse enters a cell.
    os_kill_timer(g.window(), grid_timer::comment);
    const grid_comment* const comment = g.hovered ? grid_comment_find(g, *g.hovered) : nullptr;
    // The mouse may have moved on since the timer was set, or the comment may have been shown by
    // other means.
    if (!comment || comment->window != window_id::none) return;
    const temp_entry text{grid_comment_value(*comment)};
    // Only raises the event, with the text and size that the comment has; no window is opened in
    // this function itself.
    grid_raise(g, gui_event::show_comment,
               {comment->cell.row, comment->cell.column, comment->size.height, comment->size.width, transient}, &text);
}

} // namespace zalvor
