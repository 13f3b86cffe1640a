// The calendar that a Calendar is and that a DateTimePicker drops down: it draws months in a plain window, and lets the
// user turn them and select days. It is that window's os_data, and knows no objects. Days are day numbers.
#pragma once

#include "parts/dates/month_layout.h"
#include "parts/strips/arrow_buttons.h"

#include <set>

namespace zalvor {

struct day_range {
    int first = 0, last = 0;
    bool operator==(const day_range&) const = default;
    bool contains(int day) const { return day >= first && day <= last; }
    int nearest(std::int64_t day) const { return int(std::clamp<std::int64_t>(day, first, last)); }
};

struct month_colours {
    colour between_months, ground, text, title_ground, title_text, other_months;
};

struct month_options {
    month_parts parts = {};
    month_colours colours = {};
    day_range allowed = {};
    int longest_selection = 1;
    int first_weekday = 0;         // from Monday
    int months_in_a_turn = 0;      // 0: as many as show
    std::optional<int> today = {}; // nothing: the clock's
    bool circles_today = true;
};

// In the order in which APL code numbers them.
// clang-format off
enum class month_area {
    nowhere, background, day, day_of_next_month, day_of_previous_month, weekday, week_number,
    title, next_button, previous_button, title_month, title_year,
};
// clang-format on

struct month_hit {
    month_area area = month_area::nowhere;
    int value = 0; // a day; the first of a week; a weekday, from Monday
    int panel = 0;
    bool is_day() const { return area >= month_area::day && area <= month_area::day_of_previous_month; }
};

// To its own window. Only `months_turned` comes for the program's changes too.
// clang-format off
namespace msg {
struct days_selected {};
struct day_clicked {}; // after that, when the button is up again
struct months_turned {};
} // namespace msg
// clang-format on

class month_view {
  public:
    static month_view& of(window_id window);

    void set_options(const month_options& options);
    void select(day_range days); // as far as the options allow; they come into view
    day_range selection() const { return selected; }
    int today() const;
    day_range visible_days() const; // with those of the months before and after

    std::set<int> bold_days; // those that leave the view are forgotten

    month_hit hit(point at) const;
    reply serve(message& m);

  private:
    window_id window = window_id::none;
    month_options chosen;
    int first_month = 0; // these count from January of the year 0
    day_range selected, told_visible;
    int anchor = 0; // the end of the selection that stays when it is extended
    bool is_dragging = false;
    arrow_buttons buttons;

    month_layout layout() const;
    int first_cell_day(int panel) const;
    month_area area_of_day(int panel, int date) const; // `background`: it doesn't show there
    std::array<arrow_buttons::arrow, 2> arrows() const;
    std::array<std::pair<rect, std::u32string>, 2> title_words(int panel) const; // month and year

    void show_from(int month);
    void bring_into_view(int day);
    void turn(int way);
    void choose(int day, bool extends);
    void offer_months(month_hit title);
    void press_mouse(const msg::mouse_down& press);
    void drag(const msg::mouse_move& move);
    void end_drag();
    bool press_key(const msg::key_down& press);

    // month_painting.cpp
    void paint(canvas& on) const;
    void paint_title(canvas& on, int panel) const;
    void paint_headings(canvas& on, int panel) const;
    void paint_days(canvas& on, int panel) const;
    void paint_today_line(canvas& on) const;
};

} // namespace zalvor
