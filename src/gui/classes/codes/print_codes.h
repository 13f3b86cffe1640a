// What fonts and printers have, do and report.
#pragma once

#include "gui/classes/gui_codes.h"

namespace zalvor {

namespace prop {
constexpr code p_name{9};
constexpr code dev_caps{40};
// The property to use is fixed, at 159; 64 merely stays taken.
constexpr code unused_fixed{64};
// The font's own properties start after font and font_obj, which are 154 and 155 in
// window_codes.h.
constexpr code font_list{156};
constexpr code print_list{157};
constexpr code height{158};
constexpr code fixed{159};
constexpr code italic{160};
constexpr code underline{161};
constexpr code weight{162};
constexpr code rotate{163};
constexpr code char_set{164};
constexpr code font_coord{165};
constexpr code orientation{201};
constexpr code copies{202};
constexpr code print_range{203};
constexpr code collate{204};
constexpr code paper_size{205};
// The plural is a property of its own, next to the singular: 205 and 206 for sizes, 207 and 208
// for sources, 210 and 211 for resolutions.
constexpr code paper_sizes{206};
constexpr code paper_source{207};
constexpr code paper_sources{208};
constexpr code color_mode{209};
constexpr code resolution{210};
constexpr code resolutions{211};
constexpr code duplex{212};
constexpr code font_spacing{433};
} // namespace prop

namespace gui_event {
constexpr number print{100};
constexpr number setup{101};
constexpr number new_page{102};
constexpr number abort{103};
constexpr number choose_font{240};
constexpr number font_ok{241};
constexpr number font_cancel{242};
} // namespace gui_event

} // namespace zalvor
