// What forms have, do and report: their frames, the documents within them, and docking.
#pragma once

#include "gui/classes/gui_codes.h"

namespace zalvor {

namespace prop {
// Properties are numbered in one series across these headers, so a new one needs a number that no
// other header has taken: 73, right after this one, is local_addr in net_codes.h.
constexpr code exclusive{72};
constexpr code sys_menu{145};
constexpr code max_button{146};
constexpr code min_button{147};
constexpr code help_button{148};
constexpr code ok_button{149};
constexpr code sip_mode{150};
constexpr code sip_resize{151};
constexpr code mdi_menu{197};
constexpr code mdi_active{213};
constexpr code mdi_active_object{214};
constexpr code icon_posn{290};
constexpr code dockable{379};
constexpr code docked{380};
constexpr code dock_show_caption{381};
constexpr code dock_children{382};
constexpr code undocks_to_root{383};
constexpr code as_sub_form{384};
constexpr code as_cool_band{385};
// The run breaks off after 385 and goes on here, for 387 is image_index in window_codes.h.
constexpr code mask_col{388};
constexpr code alpha_blend{389};
} // namespace prop

namespace gui_event {
// Events and methods are counted apart from properties, so the same number can stand in both: 35
// is state_change here and prop::l_style in shape_codes.h.
constexpr number state_change{35};
constexpr number mdi_activate{42};
constexpr number mdi_deactivate{43};
constexpr number mdi_cascade{110};
constexpr number mdi_tile{111};
constexpr number mdi_arrange{112};
constexpr number frame_context_menu{411};
constexpr number dock_start{480};
constexpr number dock_move{481};
constexpr number dock_request{482};
constexpr number dock_accept{483};
constexpr number dock_end{484};
constexpr number dock_cancel{485};
} // namespace gui_event

} // namespace zalvor
