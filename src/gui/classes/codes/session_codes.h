// What the Root, the session and timers have, do and report.
#pragma once

#include "gui/classes/gui_codes.h"

namespace zalvor {

namespace prop {
constexpr code path{1};
constexpr code interval{14};
constexpr code yield{194};
// Kept so that 282 is not given to another property.
constexpr code unused_upper_case{282};
constexpr code cur_obj{283};
constexpr code cur_win{284};
constexpr code cur_pos{285};
constexpr code cur_space{286};
constexpr code log{287};
constexpr code session_input{288};
// 289 and 290, passed over here, are popup in window_codes.h and icon_posn in frame_codes.h.
constexpr code apl_version{291};
constexpr code event_struct{304};
constexpr code debug_build{419};
constexpr code status_window{430};
constexpr code editor{431};
constexpr code script_compiler{432};
// A timer's property far from interval, which is 14: nearness of numbers says nothing about which
// properties belong together.
constexpr code fire_once{450};
} // namespace prop

namespace gui_event {
constexpr number dde{50};
constexpr number locator{80};
constexpr number get_service_state{92};
constexpr number set_service_state{93};
constexpr number service_notification{94};
constexpr number zalvor_custom_message1{95};
constexpr number object_from_handle{129};
constexpr number idle{130};
constexpr number exit_windows{131};
constexpr number exit_app{132};
constexpr number win_ini_change{133};
constexpr number sys_color_change{134};
constexpr number flush{135};
constexpr number name_from_handle{136};
constexpr number display_change{137};
constexpr number greet_bitmap{138};
constexpr number activate_app{139};
constexpr number timer{140};
// The holes from here to 149 are in use elsewhere: 146 is get_text_size in window_codes.h and 147
// is wait in object_codes.h.
constexpr number set_unicode_table{143};
constexpr number get_command_line{145};
constexpr number get_command_line_args{148};
constexpr number read_unicode_file{149};
// 509 and 511, on either side, are get_focus_obj and get_focus in window_codes.h, so 509 to 512 is
// no range of the session's own.
constexpr number get_environment{510};
constexpr number aplmon{512};
constexpr number workspace_loaded{525};
constexpr number session_print{526};
constexpr number session_trace{527};
constexpr number clear{810};
constexpr number add_text{811};
constexpr number add_line{812};
// fix and after_fix are separate numbers, 820 and 822, with format between them.
constexpr number fix{820};
constexpr number format{821};
constexpr number after_fix{822};
constexpr number script_compiler_error{830};
constexpr number set_input_encoding{850};
constexpr number set_output_encoding{851};
// Follows core_dump, which is 996 in object_codes.h. The two headers share the run from 990 to
// 998, so look in both before adding to it.
constexpr number dock_session_item{997};
constexpr number close_session_item{998};
} // namespace gui_event

} // namespace zalvor
