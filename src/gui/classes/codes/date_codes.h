// What calendars and fields for dates have, do and report.
#pragma once

#include "gui/classes/gui_codes.h"

namespace zalvor {

namespace prop {
// The braces matter: a number too large for prop::code is refused when compiling, where a cast
// could silently change it.
constexpr code first_day{118};
constexpr code max_sel_count{119};
constexpr code sel_date{120};
constexpr code date_time{121};
constexpr code min_date{122};
constexpr code max_date{123};
constexpr code calendar_cols{124};
constexpr code today{125};
constexpr code has_today{126};
constexpr code circle_today{127};
constexpr code week_numbers{128};
constexpr code month_delta{129};
constexpr code has_check_box{130};
constexpr code date_field_type{131};
constexpr code custom_format{132};
} // namespace prop

namespace gui_event {
// event_row::has looks for an equal number, one entry after another, so neither the order of these
// numbers nor the jump from 267 to 271 affects a search.
constexpr number get_visible_range{262};
constexpr number idn_to_date{263};
constexpr number date_to_idn{264};
constexpr number sel_date_change{265};
constexpr number get_day_states{266};
constexpr number date_time_change{267};
constexpr number calendar_down{271};
constexpr number calendar_up{272};
constexpr number calendar_dbl_click{273};
constexpr number calendar_move{274};
constexpr number get_min_size{275};
} // namespace gui_event

} // namespace zalvor
