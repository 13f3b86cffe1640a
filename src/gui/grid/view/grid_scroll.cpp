// A Grid scrolls by whole lines. A `place` counts all of them as they are shown (see grid_layout.cpp), a `rank` only
// those that are not locked; the `thumb` of a scroll bar leaves out the rows without height.
#include "gui/classes/codes/grid_codes.h"
#include "gui/events/signalling.h"
#include "gui/grid/view/grid_view.h"
#include "platform/windows/window.h"

#include <ranges>

namespace zalvor {

namespace {

direction direction_of(grid_axis axis) { return axis == grid_axis::rows ? direction::vertical : direction::horizontal; }

// Locked lines keep their distance from the origin: those that lie before it stay out of view.
int locks_out_of_view(const grid_state& g, grid_axis axis) {
    return std::ranges::count_if(g.locks[axis], [&](grid_lock lock) { return lock.place < g.origin[axis]; });
}

// The origin at which a line that is not locked is the last that shows whole in a window of that length.
int origin_ending_at(const grid_state& g, grid_axis axis, int rank, int length) {
    std::int64_t room = length + 1 - grid_cells_start(g, axis); // 1: the grid line at the end may lose a pixel
    const int page = int(grid_visible_lines(g, axis).size());
    for (const grid_lock lock : g.locks[axis])
        if (lock.place >= g.origin[axis] && lock.place <= g.origin[axis] + page)
            room -= grid_line_size(g, axis, lock.line);
    const std::int64_t least_offset = grid_free_offset(g, axis, rank + 1) - room;
    const auto ranks = std::views::iota(0, rank);
    const auto is_too_far = [&](int first) { return grid_free_offset(g, axis, first) < least_offset; };
    return int(std::ranges::partition_point(ranks, is_too_far) - ranks.begin()) + locks_out_of_view(g, axis);
}

int last_origin(const grid_state& g, grid_axis axis, int length) {
    const int free_lines = g.count(axis) - int(g.locks[axis].size());
    return free_lines > 0 ? origin_ending_at(g, axis, free_lines - 1, length) : 0;
}

int last_origin(const grid_state& g, grid_axis axis) { return last_origin(g, axis, grid_client_length(g, axis)); }

// No further than the last line needs to show whole, or than a program has scrolled already.
void scroll_axis_to(grid_state& g, grid_axis axis, int place) {
    grid_cell origin = g.origin;
    origin[axis] = std::min(place, std::max(origin[axis], last_origin(g, axis)));
    grid_scroll_to(g, origin);
}

int thumb_for(const grid_state& g, grid_axis axis, int place) {
    const std::vector<int>& vanished = grid_line_edges(g, axis).vanished;
    return place - int(std::ranges::lower_bound(vanished, place) - vanished.begin());
}

int place_for(const grid_state& g, grid_axis axis, int thumb) {
    const std::vector<int>& vanished = grid_line_edges(g, axis).vanished;
    const auto lies_before = [&](const int& row) { return row - (&row - vanished.data()) <= thumb; };
    return thumb + int(std::ranges::partition_point(vanished, lies_before) - vanished.begin());
}

// A bar takes room from the other axis, and so may call for the other bar.
by_axis<bool> bars_needed(const grid_state& g, by_axis<bool> shown) {
    const int thickness = os_metric(metric::scroll_bar_width);
    const by_axis<int> mode{g.settings().vscroll, g.settings().hscroll};
    by_axis<bool> needed;
    for (const grid_axis axis : {grid_axis::rows, grid_axis::columns, grid_axis::rows}) {
        const int length =
            grid_client_length(g, axis) + thickness * (shown[grid_other(axis)] - needed[grid_other(axis)]);
        needed[axis] = mode[axis] == scrolling::bar_always ||
                       (mode[axis] == scrolling::with_bar && (g.origin[axis] > 0 || last_origin(g, axis, length) > 0));
    }
    return needed;
}

void set_thumbs(grid_state& g) {
    for (const grid_axis axis : grid_axes) {
        const int position = thumb_for(g, axis, g.origin[axis]);
        const scroll_range range{0, std::max(position, thumb_for(g, axis, last_origin(g, axis))), grid_page(g, axis)};
        range_control* const bar = os_scroll_bar(g.window(), direction_of(axis));
        if (!bar) continue;
        if (bar->range() != range) bar->set_range(range);
        bar->set_position(position);
    }
}

void evt_raise_index_changed(const grid_state& g) {
    const raised_event event{gui_event::index_changed, g.object, {g.origin.row, g.origin.column}};
    if (!evt_renew_queued_event(event)) evt_signal_event(event);
}

} // namespace

int grid_page(const grid_state& g, grid_axis axis) {
    const auto is_free = [&](shown_line shown) { return !grid_is_locked(g, axis, shown.line); };
    return std::max(1, int(std::ranges::count_if(grid_visible_lines(g, axis), is_free)) - 1);
}

void grid_update_scroll_bars(grid_state& g) {
    if (std::exchange(g.setting_bars, true)) return;
    const struct meanwhile {
        bool& flag;
        ~meanwhile() { flag = false; }
    } guard{g.setting_bars};
    window_style style = os_style(g.window());
    const by_axis<bool> shown{style.vertical_bar, style.horizontal_bar}, needed = bars_needed(g, shown);
    style.vertical_bar = needed.row, style.horizontal_bar = needed.column;
    if (needed != shown) os_set_style(g.window(), style);
    set_thumbs(g);
}

bool grid_scroll_to(grid_state& g, grid_cell origin) {
    origin = g.clamped(origin);
    for (const grid_axis axis : grid_axes)
        if (origin[axis] > g.origin[axis] && g.origin[axis] == 0 && last_origin(g, axis) == 0) origin[axis] = 0;
    if (origin == g.origin) return false;
    for (const grid_axis axis : grid_axes) grid_shift_locks_on_scroll(g, axis, origin[axis] - g.origin[axis]);
    g.origin = origin;
    grid_follow_view(g);
    evt_raise_index_changed(g);
    return true;
}

// As far as the last line needs to show whole. While more than half of the view is full it stays, unless all lines fit:
// a log may drop its first lines before it gets the next.
void grid_go_back(grid_state& g, grid_axis axis) {
    const int last = last_origin(g, axis), missing = g.origin[axis] - last;
    if (missing <= 0 || (last > 0 && missing < std::ssize(grid_visible_lines(g, axis)))) return;
    scroll_axis_to(g, axis, 0); // without the bars that aren't needed any more there is more room
    scroll_axis_to(g, axis, g.count(axis));
}

void grid_scroll_by(grid_state& g, grid_axis axis, int lines) {
    scroll_axis_to(g, axis, place_for(g, axis, std::max(0, thumb_for(g, axis, g.origin[axis]) + lines)));
}

void grid_make_visible(grid_state& g, grid_cell cell) {
    grid_cell origin = g.origin;
    for (const grid_axis axis : grid_axes) {
        if (cell[axis] < 0 || cell[axis] >= g.count(axis) || grid_is_locked(g, axis, cell[axis])) continue;
        const int rank = grid_free_rank(g, axis, cell[axis]);
        const int least = origin_ending_at(g, axis, rank, grid_client_length(g, axis));
        origin[axis] = std::clamp(origin[axis], least, rank + locks_out_of_view(g, axis));
    }
    grid_scroll_to(g, origin);
}

void grid_follow_scroll_bar(grid_state& g, const msg::scrolled& bar) {
    const grid_axis axis = bar.along == direction::vertical ? grid_axis::rows : grid_axis::columns;
    switch (bar.action) {
    case scroll_action::step_back: return grid_scroll_by(g, axis, -1);
    case scroll_action::step_on: return grid_scroll_by(g, axis, 1);
    case scroll_action::page_back: return grid_scroll_by(g, axis, -grid_page(g, axis));
    case scroll_action::page_on: return grid_scroll_by(g, axis, grid_page(g, axis));
    case scroll_action::to_start: return scroll_axis_to(g, axis, 0);
    case scroll_action::to_end: return scroll_axis_to(g, axis, g.count(axis));
    case scroll_action::thumb_set:
    case scroll_action::dragging: return scroll_axis_to(g, axis, place_for(g, axis, bar.proposed));
    }
}

} // namespace zalvor
