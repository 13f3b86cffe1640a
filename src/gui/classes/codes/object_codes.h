// What objects of all kinds have, do and report.
#pragma once

#include "gui/classes/gui_codes.h"

namespace zalvor {

namespace prop {
// Zero is a real property, so a zero cannot serve as a sign that there is none.
constexpr code type{0};
constexpr code event{78};
constexpr code all_events{79};
constexpr code data{181};
constexpr code handle{200};
constexpr code translate{279};
constexpr code keep_on_close{324};
constexpr code method_list{453};
constexpr code child_list{454};
constexpr code event_list{455};
constexpr code prop_list{456};
} // namespace prop

namespace gui_event {
// Zero is a valid number here too: evt_find_class_event turns the digits "0" into this value. That
// nothing was found is told by an empty optional instead.
constexpr number all{0};
constexpr number close{33};
constexpr number create{34};
constexpr number wait{147};
constexpr number detach{270};
constexpr number wscheck{990};
constexpr number set_debug_flags{991};
constexpr number get_build_id{992};
constexpr number dump_ws{993};
constexpr number refix_ws{994};
constexpr number dump_windows{995};
// 997 and 998 continue this run in session_codes.h.
constexpr number core_dump{996};
} // namespace gui_event

} // namespace zalvor
