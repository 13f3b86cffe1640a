// What all have that stand in a window: place, looks, and the events of the user's input.
#pragma once

#include "gui/classes/gui_codes.h"

namespace zalvor {

namespace prop {
constexpr code caption{2};
constexpr code posn{18};
constexpr code size{21};
constexpr code control_style{23};
constexpr code style{55};
constexpr code coord{60};
constexpr code align{63};
// Its values are those of gui_state in gui_choices.h: 0 normal, 1 minimised, 2 maximised.
constexpr code state{65};
// Its values are those of gui_border in gui_choices.h, from 0 for none to 3 for tool_frame.
constexpr code border{68};
constexpr code justify{69};
constexpr code active{70};
constexpr code visible{71};
constexpr code image_list{94};
// Here and for font, icon, cursor, hint and tip, the property whose name ends in _obj has the
// number after its partner's, as 94 and 95. Both numbers of a pair must be kept together in a new
// pair as well.
constexpr code image_list_obj{95};
constexpr code image_indexes{98};
constexpr code sizeable{143};
constexpr code moveable{144};
constexpr code dragable{153};
constexpr code font{154};
constexpr code font_obj{155};
constexpr code f_col{166};
constexpr code b_col{167};
constexpr code bitmap{168};
constexpr code picture{169};
constexpr code on_top{170};
constexpr code btn_pix{171};
constexpr code icon{172};
constexpr code icon_obj{173};
constexpr code cursor{174};
constexpr code cursor_obj{175};
constexpr code auto_conf{176};
constexpr code index{177};
constexpr code y_range{178};
constexpr code x_range{179};
constexpr code attach{182};
constexpr code text_size{193};
constexpr code three_d{195};
constexpr code edge_style{196};
constexpr code hint{215};
constexpr code hint_obj{216};
constexpr code tip{217};
constexpr code tip_obj{218};
constexpr code accelerator{281};
constexpr code popup{289};
constexpr code accept_files{311};
constexpr code transparent{359};
// The live property is align, at 63. 367 stays taken all the same.
constexpr code unused_align{367};
constexpr code show_drop_down{373};
constexpr code image_index{387};
constexpr code redraw{390};
constexpr code tab_index{424};
} // namespace prop

namespace gui_event {
// The mouse events fill 1 to 8 without a hole. Properties have these numbers too, in their own
// series: prop::path is 1 and prop::caption is 2.
constexpr number mouse_down{1};
constexpr number mouse_up{2};
constexpr number mouse_move{3};
constexpr number mouse_click{4};
constexpr number mouse_dbl_click{5};
constexpr number mouse_enter{6};
constexpr number mouse_leave{7};
constexpr number mouse_wheel{8};
constexpr number drag_over{10};
constexpr number drag_drop{11};
constexpr number key_press{22};
constexpr number show_sip{25};
constexpr number animate{29};
constexpr number select{30};
constexpr number configure{31};
constexpr number expose{32};
constexpr number change{36};
// Gaining and losing the focus are 40 and 41, and 42 is already mdi_activate in frame_codes.h.
constexpr number got_focus{40};
constexpr number lost_focus{41};
constexpr number drop_down{45};
constexpr number close_up{46};
constexpr number get_text_size{146};
// 400 lies within the numbers of the media events in media_codes.h, which skip it.
constexpr number help{400};
// 411, the next number, is frame_context_menu in frame_codes.h, a separate event.
constexpr number context_menu{410};
constexpr number drop_files{450};
constexpr number drop_objects{455};
// The general gesture is 490 and the particular ones are 493 to 497. 491 and 492 have no constant
// here.
constexpr number gesture{490};
constexpr number gesture_zoom{493};
constexpr number gesture_pan{494};
constexpr number gesture_rotate{495};
constexpr number gesture_two_finger_tap{496};
constexpr number gesture_press_and_tap{497};
// Asking for the focus as an object and in the other form are two numbers, 509 and 511; 510
// between them is get_environment in session_codes.h.
constexpr number get_focus_obj{509};
constexpr number get_focus{511};
} // namespace gui_event

} // namespace zalvor
