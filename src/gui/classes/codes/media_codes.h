// What animations and media have, do and report.
#pragma once

#include "gui/classes/gui_codes.h"

namespace zalvor {

namespace prop {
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
constexpr number anim_open{290};
constexpr number anim_close{291};
constexpr number anim_play{292};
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
constexpr number mm_size_changed{401};
constexpr number mm_open_dialog{402};
constexpr number mm_eject{403};
constexpr number send_string{404};
constexpr number receive_string{405};
} // namespace gui_event

} // namespace zalvor
