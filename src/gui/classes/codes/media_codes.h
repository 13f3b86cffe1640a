// What pictures, lists of them, animations, media and the clipboard have, do and report.
#pragma once

#include "gui/classes/gui_codes.h"

namespace zalvor {

namespace prop {
// The holes up to 61 belong to other headers: 54 and 56 to picker_codes.h, 55 and 60 to
// window_codes.h, 57 to net_codes.h. They are not free for further properties of pictures.
constexpr code file{49};
constexpr code bits{50};
constexpr code c_map{51};
constexpr code mask{52};
constexpr code hot_spot{53};
constexpr code keep_bits{58};
constexpr code image_size{59};
constexpr code real_size{61};
constexpr code formats{183};
constexpr code clipboard_text{184};
constexpr code clipboard_bits{185};
constexpr code clipboard_c_map{186};
constexpr code clipboard_bitmap{187};
constexpr code clipboard_c_bits{188};
// The two metafile properties stand between those of the clipboard, so 184 to 191 is not a range
// of clipboard properties alone.
constexpr code metafile{189};
constexpr code metafile_obj{190};
constexpr code clipboard_picture{191};
constexpr code array{192};
constexpr code clip_obj{198};
constexpr code clip_mode{199};
constexpr code image_count{305};
constexpr code masked{306};
constexpr code map_cols{307};
// This and the two below repeat the names of bits, c_map and mask, which are 50 to 52. The numbers
// 308 to 310 count as taken, so a new property must not get one of them.
constexpr code unused_bits{308};
constexpr code unused_c_map{309};
constexpr code unused_mask{310};
constexpr code c_bits{348};
constexpr code bitmap_size{372};
// The numbers run without a hole from here to timers at 418. The next, 419, is debug_build in
// session_codes.h.
constexpr code auto_play{394};
constexpr code animation_transparent{395};
constexpr code animation_align{396};
constexpr code time_units{397};
constexpr code length{398};
constexpr code repeat{399};
constexpr code start_pos{400};
constexpr code mm_cur_pos{401};
constexpr code mm_cur_pos_string{402};
constexpr code auto_size_window{403};
constexpr code auto_size_movie{404};
constexpr code mci_error_dlg{405};
constexpr code have_menu{406};
constexpr code have_open{407};
constexpr code play_bar{408};
constexpr code show_mode{409};
constexpr code show_name{410};
constexpr code show_pos{411};
constexpr code mm_cur_mode{412};
constexpr code zoom{413};
constexpr code volume{414};
constexpr code can_config{415};
constexpr code can_eject{416};
constexpr code can_play{417};
constexpr code timers{418};
} // namespace prop

namespace gui_event {
constexpr number file_read{90};
constexpr number file_write{91};
constexpr number clip_change{120};
constexpr number make_png{260};
constexpr number make_gif{261};
constexpr number anim_open{290};
constexpr number anim_close{291};
constexpr number anim_play{292};
// anim_stop and anim_stopped are two numbers, 293 and 295, as anim_play and anim_started are 292
// and 294. A handler for one does not cover the other.
constexpr number anim_stop{293};
constexpr number anim_started{294};
constexpr number anim_stopped{295};
constexpr number mm_open{390};
constexpr number mm_close{391};
constexpr number mm_play{392};
constexpr number mm_stop{393};
constexpr number mm_reverse{394};
constexpr number get_mm_error{395};
constexpr number mm_error{396};
constexpr number mm_media_changed{397};
constexpr number mm_mode_changed{398};
constexpr number mm_pos_changed{399};
// 400 is passed over because it is help in window_codes.h, so a test for the range 390 to 405
// would take that event in as well.
constexpr number mm_size_changed{401};
constexpr number mm_open_dialog{402};
constexpr number mm_eject{403};
constexpr number send_string{404};
constexpr number receive_string{405};
} // namespace gui_event

} // namespace zalvor
