// What menus, tool bars, tabs, property sheets, splitters and the tray's items have, do and report.
#pragma once

#include "gui/classes/gui_codes.h"

namespace zalvor {

namespace prop {
// A code is the subscript of its property in property_set::access, so it must stay below
// prop::code_limit and belong to one property alone. The bits of split_obj1 are at access[3]; a
// second property numbered 3 would share them.
constexpr code split_obj1{3};
constexpr code split_obj2{4};
constexpr code unused_split_posn{5};
constexpr code unused_split_size{6};
constexpr code wizard{105};
constexpr code has_apply{106};
constexpr code has_help{107};
constexpr code page_active{108};
constexpr code page_active_object{109};
constexpr code water_mark_bitmap{110};
constexpr code header_bitmap{111};
constexpr code stretch{112};
constexpr code last_page{113};
constexpr code checked{152};
constexpr code tab_obj{219};
constexpr code multi_line{349};
constexpr code tab_size{350};
constexpr code tabs_justify{351};
constexpr code tab_justify{352};
constexpr code tabs_align{353};
constexpr code multi_select{354};
constexpr code tab_focus{355};
constexpr code hot_track{356};
constexpr code scroll_opposite{357};
constexpr code flat_separators{358};
// The step from 358 to 360 is harmless: index_of passes over a code that has no name.
constexpr code band_borders{360};
constexpr code child_edge{361};
constexpr code dbl_click_toggle{362};
constexpr code fixed_order{363};
constexpr code variable_height{364};
constexpr code vertical_gripper{365};
constexpr code divider{366};
constexpr code new_line{368};
constexpr code fixed_size{369};
constexpr code gripper_mode{370};
constexpr code show_captions{371};
constexpr code menu_image_list_obj{386};
constexpr code buttons_accept_focus{443};
} // namespace prop

namespace gui_event {
// Events are numbered apart from properties, so 350 can be both page_apply and tab_size. An event
// number is compared with the entries of an event_row and isn't a subscript of the access table.
// Whether it counts as a method or an event depends on which of the two rows of a class lists it.
constexpr number start_split{280};
constexpr number splitting{281};
constexpr number end_split{282};
constexpr number page_apply{350};
constexpr number page_cancel{351};
constexpr number page_help{352};
constexpr number page_back{353};
constexpr number page_next{354};
constexpr number page_finish{355};
constexpr number page_changed{356};
constexpr number page_activate{360};
constexpr number page_deactivate{361};
constexpr number set_wizard{365};
constexpr number set_finish_text{366};
constexpr number cancel_to_close{367};
constexpr number show_balloon_tip{860};
constexpr number balloon_show{861};
constexpr number balloon_hide{862};
constexpr number balloon_timeout{863};
constexpr number balloon_user_click{864};
} // namespace gui_event

} // namespace zalvor
