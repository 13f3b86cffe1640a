/*
 * Draws a row or grid of months in a window and keeps a range of selected days within what the
 * options allow. Messages enter through serve, which offers presses to the arrows first and then
 * paints, turns months or selects days; hit turns a point into what lies there. Turning always
 * goes through show_from, which keeps first_month in range and tells the window when other days
 * come into view. Until select has given first_month a value other than 0, serve passes everything
 * on.
 */
#include "parts/dates/month_view.h"

#include "parts/dates/date_patterns.h"
#include "parts/dates/field_locale.h"
#include "platform/windows/input.h"
#include "platform/windows/look.h"
#include "platform/windows/menu.h"
#include "platform/windows/window.h"

#include <utility>

namespace zalvor {

namespace {

constexpr int next_arrow = 1;

// Months are counted through, so that turning is addition: March 2024 is 2024 * 12 + 2 = 24290,
// and first_day_of gets year and month back by / and %.
int month_of(int day) {
    const calendar_date date = ctl_date_of(day);
    return int(date.year) * months_in_year + date.month - 1;
}

int first_day_of(int month) {
    return int(julian_day(month / months_in_year, month % months_in_year + 1, 1) - julian_day_zero);
}

// Keeps the day of the month, or takes the last one of a shorter month: from 31 January, the first
// of February plus 31 lies beyond the first of March, so the latter wins, and less 1 it is
// February's last day.
int months_later(int day, int months) {
    const int month = month_of(day) + months;
    return std::min(first_day_of(month) + ctl_date_of(day).day, first_day_of(month + 1)) - 1;
}

} // namespace

month_view& month_view::of(window_id window) {
    month_view& view = os_data<month_view>(window);
    view.window = window;
    return view;
}

void month_view::set_options(const month_options& options) {
    chosen = options;
    const day_range before = selected;
    if (first_month == 0) return; // nothing has been selected yet
    // The difference is one less than the number of days: with at most 7, a difference of 6 fits
    // and 7 does not. A selection that still fits stays, but show_from must run to apply the new
    // limits to the months and repaint.
    if (!chosen.allowed.contains(before.first) || !chosen.allowed.contains(before.last) ||
        before.last - before.first >= chosen.longest_selection)
        select(before);
    else
        show_from(first_month);
}

void month_view::select(day_range days) {
    // The ends may come in either order. Days 10 to 20 with at most 7 allowed become 10 to 16.
    const auto [first, last] = std::minmax(days.first, days.last);
    anchor = chosen.allowed.nearest(first);
    selected = {anchor, std::min(chosen.allowed.nearest(last), anchor + chosen.longest_selection - 1)};
    // The first selection gives show_from a month to start from, and lets serve begin to answer.
    if (first_month == 0) first_month = month_of(anchor);
    bring_into_view(anchor);
}

int month_view::today() const { return chosen.today.value_or(ctl_date_time_now().day); }

day_range month_view::visible_days() const {
    return {first_cell_day(0), first_cell_day(layout().count() - 1) + month_layout::weeks * days_in_week - 1};
}

// Where things lie.

month_layout month_view::layout() const {
    return {os_text_style(window).face, chosen.parts, os_client_rect(window).size()};
}

// Goes back to the weekday that starts a row. With Monday as 0, rows from Sunday (6) and a month
// that begins on Wednesday (2): (2 - 6 + 7) % 7 = 3 days back.
int month_view::first_cell_day(int panel) const {
    const int first = first_day_of(first_month + panel);
    return first - (ctl_weekday(first) - chosen.first_weekday + days_in_week) % days_in_week;
}

// Only the first panel shows days before its month and only the last shows days after it, so that
// no day appears twice where panels meet.
month_area month_view::area_of_day(int panel, int date) const {
    using enum month_area;
    if (!chosen.allowed.contains(date)) return background;
    if (date < first_day_of(first_month + panel)) return panel == 0 ? day_of_previous_month : background;
    if (date < first_day_of(first_month + panel + 1)) return day;
    return panel == layout().count() - 1 ? day_of_next_month : background;
}

std::array<arrow_buttons::arrow, 2> month_view::arrows() const {
    const month_layout places = layout();
    return {{{places.previous_button(), look_part::arrow_left}, {places.next_button(), look_part::arrow_right}}};
}

std::array<std::pair<rect, std::u32string>, 2> month_view::title_words(int panel) const {
    const font face = os_text_style(window).face;
    const int month = first_month + panel;
    const std::u32string name = ctl_locale().lone_months[month % months_in_year],
                         year = ctl_padded(month / months_in_year, 1);
    const rect title = layout().title(panel);
    const int width = face->width(name + U' ' + year), left = title.left + (title.width() - width) / 2;
    return {{{{left, title.top, left + face->width(name), title.bottom}, name},
             {{left + width - face->width(year), title.top, left + width, title.bottom}, year}}};
}

month_hit month_view::hit(point at) const {
    using enum month_area;
    const month_layout places = layout();
    if (!os_client_rect(window).contains(at)) return {};
    if (places.previous_button().contains(at)) return {previous_button};
    if (places.next_button().contains(at)) return {next_button};
    int panel = 0;
    while (panel < places.count() && !places.panel(panel).contains(at)) ++panel;
    if (panel == places.count()) return {background};
    if (places.title(panel).contains(at)) {
        const auto [month, year] = title_words(panel);
        if (month.first.contains(at)) return {title_month, 0, panel};
        return {year.first.contains(at) ? title_year : title, 0, panel};
    }
    for (int row = month_layout::heading_row; row < month_layout::weeks; ++row)
        for (int column = places.first_column(); column < days_in_week; ++column) {
            if (!places.cell(panel, row, column).contains(at)) continue;
            // Whole weeks don't change the weekday, so this serves the heading row too. The week
            // column counts as column 0, which makes the value of a week number the first day of
            // its row.
            const int date = first_cell_day(panel) + row * days_in_week + std::max(column, 0);
            if (row == month_layout::heading_row)
                return column == month_layout::week_column ? month_hit{background}
                                                           : month_hit{weekday, ctl_weekday(date)};
            const month_area area = column == month_layout::week_column ? week_number : area_of_day(panel, date);
            return {area, area == background ? 0 : date, panel};
        }
    return {background};
}

// Turning and selecting.

void month_view::show_from(int month) {
    // The last panel should not go beyond the last allowed month. If fewer months are allowed than
    // there are panels, the lower bound wins: January to March in six panels starts at January,
    // not at the October before.
    const int latest = month_of(chosen.allowed.last) - layout().count() + 1;
    first_month = std::max(month_of(chosen.allowed.first), std::min(month, latest));
    os_invalidate(window);
    const day_range visible = visible_days();
    // A resize can change the days in view without a turn, so the days are compared, not the
    // month.
    if (std::exchange(told_visible, visible) == visible) return;
    std::erase_if(bold_days, [&](int day) { return !visible.contains(day); });
    os_send(window, msg::months_turned{});
}

void month_view::bring_into_view(int day) {
    // Turns no further than needed: with months 5 to 7 in view, a day in month 9 gives 7 to 9.
    show_from(std::clamp(first_month, month_of(day) - layout().count() + 1, month_of(day)));
}

void month_view::turn(int way) {
    show_from(first_month + way * (chosen.months_in_a_turn > 0 ? chosen.months_in_a_turn : layout().count()));
}

void month_view::choose(int day, bool extends) {
    const int reach = chosen.longest_selection - 1;
    day = chosen.allowed.nearest(day);
    if (!extends || reach == 0) anchor = day;
    // The anchor stays and the other end gives way: from anchor 20 with at most 7 days, day 30
    // becomes 26.
    day = std::clamp(day, anchor - reach, anchor + reach);
    const day_range now{std::min(anchor, day), std::max(anchor, day)};
    if (!is_dragging) bring_into_view(day); // else another day would come under the pointer
    if (std::exchange(selected, now) == now) return;
    os_invalidate(window);
    os_send(window, msg::days_selected{});
}

// The number of an item is the month that is to come first.
void month_view::offer_months(month_hit title) {
    constexpr int years_around = 10;
    const bool of_years = title.area == month_area::title_year;
    const int shown = first_month + title.panel, step = of_years ? months_in_year : 1;
    // Years run from ten before the shown one to ten after; months start at January, so n is also
    // the index of the name.
    const int first = shown - (of_years ? years_around * step : shown % months_in_year);
    const day_range allowed{month_of(chosen.allowed.first), month_of(chosen.allowed.last)};
    const menu offered = std::make_shared<menu_items>();
    for (int n = 0, month = first; n < (of_years ? 2 * years_around + 1 : months_in_year); ++n, month += step)
        if (of_years ? allowed.nearest(month) / step == month / step : allowed.contains(month))
            offered->items.push_back({.id = month - title.panel,
                                      .text = of_years ? ctl_padded(month / step, 1) : ctl_locale().lone_months[n],
                                      .checked = month == shown,
                                      .radio = true});
    const rect word = title_words(title.panel)[of_years].first;
    os_pop_up_menu(window, offered, os_to_screen(window, {word.left, word.bottom}));
}

void month_view::press_mouse(const msg::mouse_down& press) {
    const month_hit found = hit(press.at);
    // This is set before choose, which then leaves the months where they are until the button is
    // up. Today counts only if allowed, or choose would take the nearest other day.
    is_dragging = found.is_day() || (layout().today_line().contains(press.at) && chosen.allowed.contains(today()));
    if (is_dragging) choose(found.is_day() ? found.value : today(), press.shift.shift);
    if (found.area == month_area::title_month || found.area == month_area::title_year) offer_months(found);
}

void month_view::drag(const msg::mouse_move& move) {
    if (!is_dragging) return;
    if (!(move.held & int(button::left))) return end_drag(); // it was released over another window
    if (const month_hit found = hit(move.at); found.is_day()) choose(found.value, true);
}

void month_view::end_drag() {
    // A button that goes up without a drag, or after a key has ended the drag, sends no
    // day_clicked.
    if (!std::exchange(is_dragging, false)) return;
    bring_into_view(anchor);
    os_send(window, msg::day_clicked{});
}

bool month_view::press_key(const msg::key_down& press) {
    // Keys move the end opposite the anchor. With 10 to 14 selected from 10, Right gives 15 alone,
    // and with Shift 10 to 15.
    const int from = selected.first == anchor ? selected.last : selected.first;
    const int page = press.shift.control ? months_in_year : 1;
    const auto go = [&](int day) {
        is_dragging = false;
        choose(day, press.shift.shift);
        return true;
    };
    switch (press.code) {
    case key::left: return go(from - 1);
    case key::right: return go(from + 1);
    case key::up: return go(from - days_in_week);
    case key::down: return go(from + days_in_week);
    case key::page_up: return go(months_later(from, -page));
    case key::page_down: return go(months_later(from, page));
    case key::home: return go(first_day_of(month_of(from)));
    case key::end: return go(first_day_of(month_of(from) + 1) - 1);
    default: return false;
    }
}

reply month_view::serve(message& m) {
    if (first_month == 0) return m.pass();
    // The arrows also get timer messages, and each index they return turns the months once.
    const bool may_press = m.is<msg::mouse_down>() || m.is<msg::mouse_up>() || m.is<msg::timer>();
    if (const std::optional<int> which = may_press ? buttons.serve(m, arrows()) : std::nullopt) {
        turn(*which == next_arrow ? 1 : -1);
        return true;
    }
    if (m.is<msg::focus_gained>() || m.is<msg::focus_lost>() || m.is<msg::enabled>()) os_invalidate(window);
    // A new size can change how many panels fit, and with it the latest month that may come first.
    return m.handle([&](msg::paint& wanted) { paint(wanted.on); }, [&](msg::sized&) { show_from(first_month); },
                    [&](msg::mouse_down& press) {
                        if (press.which == button::left) press_mouse(press);
                    },
                    [&](msg::mouse_move& move) { drag(move); },
                    [&](msg::mouse_up&) {
                        end_drag();
                        return m.pass();
                    },
                    [&](msg::mouse_wheel& wheel) {
                        show_from(first_month - wheel.turned / wheel.notch);
                        return true;
                    },
                    [&](msg::key_down& press) { return press_key(press) ? true : m.pass(); },
                    [&](msg::menu_chosen& item) { show_from(item.id); });
}

} // namespace zalvor
