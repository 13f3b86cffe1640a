// What scroll bars and their kin have and report: track bars, progress bars, spinners.
#pragma once

#include "gui/classes/gui_codes.h"

namespace zalvor {

namespace prop {
constexpr code spinner_items{16};
constexpr code thumb{133};
constexpr code range{134};
constexpr code step{135};
// The event gui_event::v_scroll has the same name but is 38. Code that opens both namespaces with
// using directives must qualify the name, or it is ambiguous.
constexpr code v_scroll{136};
constexpr code h_scroll{137};
constexpr code wrap{138};
constexpr code limits{139};
constexpr code end_pos{180};
constexpr code tick_align{294};
constexpr code tick_spacing{295};
constexpr code has_ticks{296};
constexpr code show_thumb{297};
constexpr code track_rect{298};
constexpr code thumb_rect{299};
constexpr code progress_style{377};
constexpr code marquee_interval{425};
constexpr code v_scroll_group{434};
constexpr code h_scroll_group{435};
constexpr code page_size{437};
} // namespace prop

namespace gui_event {
// General, vertical, horizontal is the order here, 37 to 39, and again for the thumb events, 440
// to 442.
constexpr number scroll{37};
constexpr number v_scroll{38};
constexpr number h_scroll{39};
constexpr number progress_step{250};
constexpr number spin{420};
constexpr number set_spinner_text{421};
constexpr number thumb_drag{440};
constexpr number v_thumb_drag{441};
constexpr number h_thumb_drag{442};
} // namespace gui_event

} // namespace zalvor
