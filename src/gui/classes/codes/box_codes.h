// What boxes and buttons have and report that ask for an answer, a file, a folder or a colour.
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
} // namespace prop

namespace gui_event {
constexpr number msg_btn1{61};
constexpr number msg_btn2{62};
constexpr number msg_btn3{63};
constexpr number file_box_ok{71};
constexpr number file_box_cancel{72};
constexpr number color_change{430};
} // namespace gui_event

} // namespace zalvor
