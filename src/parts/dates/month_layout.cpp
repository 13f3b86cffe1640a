/*
 * Divides the area of a calendar into a grid of months, and each month into a title and cells. The
 * constructor settles how many months there are, from the least size of one and the room above the
 * line for today; the other methods compute their places from that when asked. Heights come from
 * the font, so another font needs another layout.
 */
#include "parts/dates/month_layout.h"

#include "parts/dates/field_locale.h"
#include "runtime/day_numbers.h"

namespace zalvor {

namespace {

constexpr int between_months = 4, round_the_days = 3, round_a_cell = 5, round_the_title = 12;
constexpr int rows = month_layout::weeks + 1;

int line_height(const font& face) { return face->metrics().height + round_a_cell; }
int title_height_for(const font& face) { return face->metrics().height + round_the_title; }
int today_height_for(const font& face, month_parts parts) {
    return parts.today_line ? line_height(face) + round_the_days : 0;
}

extent least_panel(const font& face, month_parts parts) {
    int widest = face->width(U"000");
    for (const std::u32string& name : ctl_locale().short_days) widest = std::max(widest, face->width(name));
    // week_numbers counts as 0 or 1 here, which adds an eighth column if they are shown.
    return {(days_in_week + parts.week_numbers) * (widest + round_a_cell) + 2 * round_the_days,
            title_height_for(face) + rows * line_height(face) + 2 * round_the_days};
}

// Where the nth of so many equal parts begins.
int part_start(int from, int length, int n, int count) { return from + int(std::int64_t(length) * n / count); }

} // namespace

extent month_layout::least_size(const font& face, month_parts parts) {
    const extent panel = least_panel(face, parts);
    return {panel.width, panel.height + today_height_for(face, parts)};
}

month_layout::month_layout(const font& face, month_parts parts, extent given)
    : parts(parts), title_height(title_height_for(face)), today_height(today_height_for(face, parts)) {
    const extent least = least_panel(face, parts);
    room = {given.width, std::max(0, given.height - today_height)};
    // n months have only n - 1 gaps between them, so one gap is added on both sides of the
    // division: at a least width of 200, a room of 612 gives 616 / 204 = 3. One month is laid out
    // even if it doesn't fit.
    across = std::clamp((room.width + between_months) / (least.width + between_months), 1, months_in_year);
    // Dividing by across limits the total to a year: with 5 across there are at most 2 down.
    down = std::clamp((room.height + between_months) / (least.height + between_months), 1, months_in_year / across);
}

rect month_layout::panel(int which) const {
    // The extra gap is shared out with the panels, and each gives one up at its right and bottom.
    // With 608 for 3 across, the second runs from 204 to 404, and the last ends at 608.
    const auto left = [&](int n) { return part_start(0, room.width + between_months, n, across); };
    const auto top = [&](int n) { return part_start(0, room.height + between_months, n, down); };
    const int column = which % across, row = which / across;
    return {left(column), top(row), left(column + 1) - between_months, top(row + 1) - between_months};
}

rect month_layout::title(int which) const {
    return rect::at(panel(which).corner(), {panel(which).width(), title_height});
}

rect month_layout::cell(int which, int row, int column) const {
    const rect all = panel(which).shrunk({.top = title_height}).shrunk(round_the_days);
    // Counting from first_column() puts the numbers of the weeks, at -1, into part 0. A cell ends
    // where the next begins, so rounding leaves no gaps.
    const auto left = [&](int n) {
        return part_start(all.left, all.width(), n - first_column(), days_in_week - first_column());
    };
    const auto top = [&](int n) { return part_start(all.top, all.height(), n - heading_row, rows); };
    return {left(column), top(row), left(column + 1), top(row + 1)};
}

rect month_layout::previous_button() const { return {0, 0, title_height, title_height}; }
rect month_layout::next_button() const { return {room.width - title_height, 0, room.width, title_height}; }
rect month_layout::today_line() const { return rect::at({0, room.height}, {room.width, today_height}); }

} // namespace zalvor
