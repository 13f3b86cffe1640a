// How a month_view looks.
#include "parts/dates/date_patterns.h"
#include "parts/dates/field_locale.h"
#include "parts/dates/month_view.h"
#include "parts/scaling.h"
#include "platform/windows/input.h"
#include "platform/windows/look.h"
#include "platform/windows/window.h"

namespace zalvor {

namespace {

constexpr text_layout centred{alignment::centre, alignment::centre};
constexpr extent rounded{3, 3};
constexpr colour today_ring = colour::hex(0xC62828);

// In a disabled window the text is grey, whatever colour the caller wants.
text_style in_colour(window_id window, colour ink) {
    return {os_text_style(window).face, os_is_enabled(window) ? ink : os_system_colour(system_colour::grey_text)};
}

font bold(const font& face) {
    font_plan plan = face->plan();
    plan.weight = font_plan::bold;
    return os_make_font(plan);
}

void draw_arrow(canvas& on, const arrow_buttons::arrow& one, colour ink) {
    // Limited by the height of its place, so that the arrow doesn't stick out above or below.
    const int half = std::min(win_dpi_scale_always(4), one.place.height() / 2);
    // The sign alone turns the triangle: the tip lies at +forward and the other two corners at
    // -forward, so a negative value points to the left.
    const int forward = one.sign == look_part::arrow_right ? half / 2 : -half / 2;
    const point middle = one.place.centre();
    const point corners[] = {middle + point{-forward, -half}, middle + point{forward, 0},
                             middle + point{-forward, half}};
    on.polygon(corners, {ink}, {ink});
}

} // namespace

void month_view::paint(canvas& on) const {
    const month_layout places = layout();
    on.fill(os_client_rect(window), chosen.colours.between_months);
    for (int panel = 0; panel < places.count(); ++panel) {
        on.fill(places.panel(panel), chosen.colours.ground);
        paint_title(on, panel);
        paint_headings(on, panel);
        paint_days(on, panel);
    }
    // After the panels, whose ground and titles would otherwise paint over the arrows wherever
    // they overlap.
    for (const arrow_buttons::arrow& one : arrows()) draw_arrow(on, one, chosen.colours.title_text);
    if (chosen.parts.today_line) paint_today_line(on);
}

void month_view::paint_title(canvas& on, int panel) const {
    const colour idle = os_system_colour(system_colour::button_shadow);
    on.fill(layout().title(panel), os_is_enabled(window) ? chosen.colours.title_ground : idle);
    for (const auto& [place, word] : title_words(panel))
        on.text(place.grown(1), word, {os_text_style(window).face, chosen.colours.title_text}, centred);
}

void month_view::paint_headings(canvas& on, int panel) const {
    // An ISO week belongs to the year of its Thursday, the middle day of a row that begins on
    // Monday: the row from 29 December 2025 is asked for 1 January 2026 and gives week 1. In a row
    // that begins on Sunday the middle is Wednesday, which shares its ISO week with six of the
    // seven days.
    constexpr int middle_of_a_week = 3;
    const month_layout places = layout();
    const text_style ink = in_colour(window, chosen.colours.title_ground);
    const pen rule{os_system_colour(system_colour::light)};
    const int first = first_cell_day(panel);
    for (int column = 0; column < days_in_week; ++column) {
        const rect place = places.cell(panel, month_layout::heading_row, column);
        // The names are taken from the days that stand in the first row, so they match the columns
        // whatever weekday a row begins with.
        on.text(place, ctl_locale().short_days[ctl_weekday(first + column)], ink, centred);
        on.line({place.left, place.bottom - 1}, {place.right, place.bottom - 1}, rule);
    }
    for (int row = 0; chosen.parts.week_numbers && row < month_layout::weeks; ++row) {
        const rect place = places.cell(panel, row, month_layout::week_column);
        const int start = first + row * days_in_week;
        // A row that has background at both ends gets no number, but the line beside it is still
        // drawn, so that it runs down without a break.
        if (area_of_day(panel, start) != month_area::background ||
            area_of_day(panel, start + days_in_week - 1) != month_area::background)
            on.text(place, ctl_padded(julian_iso_week(julian_day_zero + start + middle_of_a_week).number, 1), ink,
                    centred);
        on.line({place.right - 1, place.top}, {place.right - 1, place.bottom}, rule);
    }
}

void month_view::paint_days(canvas& on, int panel) const {
    const month_layout places = layout();
    // The bold font is made once for each panel, and only if there are bold days. Otherwise it
    // stays null, which no day then uses.
    const font heavy = bold_days.empty() ? nullptr : bold(os_text_style(window).face);
    const colour marked = os_system_colour(os_is_enabled(window) ? system_colour::highlight : system_colour::light);
    // first - 1 lies before the first cell, so no day is ringed when today isn't to be circled.
    const int first = first_cell_day(panel), circled = chosen.circles_today ? today() : first - 1;
    for (int n = 0; n < month_layout::weeks * days_in_week; ++n) {
        const int day = first + n;
        const month_area area = area_of_day(panel, day);
        if (area == month_area::background) continue;
        const rect place = places.cell(panel, n / days_in_week, n % days_in_week).shrunk({1, 1, 0, 0});
        const bool is_selected = selected.contains(day);
        colour written = area == month_area::day ? chosen.colours.text : chosen.colours.other_months;
        // Selection goes before the colour of the month, but in_colour has the last word: in a
        // disabled window a selected number is grey too.
        if (is_selected) written = os_system_colour(system_colour::highlight_text);
        text_style ink = in_colour(window, written);
        if (bold_days.contains(day)) ink.face = heavy;
        // From here on the order matters: the filled selection comes first, as it would hide the
        // ring of today, the dotted frame of the focus and the number, which are drawn over it.
        if (is_selected) on.rectangle(place, {marked}, {marked}, rounded);
        if (day == circled) on.rectangle(place, {today_ring}, brush::none(), rounded);
        if (day == anchor && os_focus() == window)
            on.rectangle(place.shrunk(1), {.ink = ink.ink, .style = line_style::dot}, brush::none());
        on.text(place, ctl_padded(ctl_date_of(day).day, 1), ink, centred);
    }
}

void month_view::paint_today_line(canvas& on) const {
    constexpr int gap = 6;
    const rect line = layout().today_line();
    const text_style ink = in_colour(window, chosen.colours.text);
    const std::u32string text = U"Today: " + ctl_format_date_time(ctl_date_pattern(gui_date_field::date), {today()});
    // The legend is a small ring like that of today, with its gap to the text included in its
    // width. It is 0 without the ring, and the text is then centred alone.
    const int height = ink.face->metrics().ascent, legend = chosen.circles_today ? 2 * height : 0;
    // Ring and text are centred as one: in a line of 200 from 0, with a height of 12 and a text of
    // 76, left is (200 - 24 - 76) / 2 = 50. The ring is 24 - 6 = 18 wide, and the text begins at
    // 74.
    const int left = line.left + (line.width() - legend - ink.face->width(text)) / 2;
    on.fill(line, chosen.colours.ground);
    if (legend)
        on.rectangle(rect::at({left, line.centre().y - height / 2}, {legend - gap, height}), {today_ring},
                     brush::none(), rounded);
    on.text({left + legend, line.top, line.right, line.bottom}, text, ink, {.down = alignment::centre});
}

} // namespace zalvor
