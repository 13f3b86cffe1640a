// Where the parts of a calendar lie: as many months as fit, each with a title, the names of the days, and six weeks.
#pragma once

#include "platform/windows/drawing/font.h"

namespace zalvor {

struct month_parts {
    bool week_numbers = false, today_line = true;
};

class month_layout {
  public:
    static constexpr int weeks = 6;
    static constexpr int heading_row = -1, week_column = -1; // of the names of the days, and the numbers of the weeks

    static extent least_size(const font& face, month_parts parts); // for one month
    month_layout(const font& face, month_parts parts, extent room);

    int count() const { return across * down; }
    rect panel(int which) const;
    rect title(int which) const;
    rect cell(int which, int row, int column) const;
    int first_column() const { return parts.week_numbers ? week_column : 0; }

    rect previous_button() const;
    rect next_button() const;
    rect today_line() const; // empty without one

  private:
    month_parts parts;
    extent room;
    int title_height, today_height;
    int across, down;
};

} // namespace zalvor
