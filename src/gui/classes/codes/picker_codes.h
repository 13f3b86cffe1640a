// Properties and events of objects in which the user picks something: a colour, a file, a folder, a date, or a button
// of a MsgBox.
#pragma once

#include "gui/classes/gui_codes.h"

namespace zalvor {

namespace prop {
constexpr code current_color{24};
constexpr code default_colors{25};
constexpr code custom_colors{26};
constexpr code other_button{27};
constexpr code directory{43};
constexpr code browse_for{44};
constexpr code target{45};
constexpr code start_in{46};
constexpr code has_edit{47};
constexpr code filters{48};
constexpr code file_mode{54};
constexpr code btns{56};
// The run from here fills 118 to 132, and 133 is thumb in scroll_codes.h, so a further date
// property needs a number from elsewhere.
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
// The number of a button's event is 60 plus its place, so the third is 63. Code that computes the
// event from the button needs the three to stay together.
constexpr number msg_btn1{61};
constexpr number msg_btn2{62};
constexpr number msg_btn3{63};
constexpr number file_box_ok{71};
constexpr number file_box_cancel{72};
constexpr number get_visible_range{262};
// This and date_to_idn convert in opposite directions, so exchanging 263 and 264 would still
// compile but call the wrong one.
constexpr number idn_to_date{263};
constexpr number date_to_idn{264};
constexpr number sel_date_change{265};
constexpr number get_day_states{266};
constexpr number date_time_change{267};
// These start at 271 because 270 is detach in object_codes.h.
constexpr number calendar_down{271};
constexpr number calendar_up{272};
constexpr number calendar_dbl_click{273};
constexpr number calendar_move{274};
constexpr number get_min_size{275};
constexpr number color_change{430};
} // namespace gui_event

} // namespace zalvor
