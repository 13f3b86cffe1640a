// What pictures, lists of them, and the clipboard have, do and report.
#pragma once

#include "gui/classes/gui_codes.h"

namespace zalvor {

namespace prop {
// Each constant here stands in media_codes.h too, in the same namespace and with the same number.
// Including both headers in one source file defines the names twice, which does not compile, and a
// change of a number has to be made in both.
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
constexpr code metafile{189};
constexpr code metafile_obj{190};
constexpr code clipboard_picture{191};
constexpr code array{192};
constexpr code clip_obj{198};
constexpr code clip_mode{199};
constexpr code image_count{305};
constexpr code masked{306};
constexpr code map_cols{307};
// Not bits, which is 50. The three unused numbers stay reserved, so that no new property shares
// them.
constexpr code unused_bits{308};
constexpr code unused_c_map{309};
constexpr code unused_mask{310};
constexpr code c_bits{348};
constexpr code bitmap_size{372};
} // namespace prop

namespace gui_event {
constexpr number file_read{90};
constexpr number file_write{91};
constexpr number clip_change{120};
constexpr number make_png{260};
constexpr number make_gif{261};
} // namespace gui_event

} // namespace zalvor
