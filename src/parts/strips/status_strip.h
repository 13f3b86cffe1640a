// A strip of short texts at the foot of one of the system's own windows, such as the editor. A program's forms have the
// StatusBar object instead.
//
//     const window_id status = strip_create_status(frame, {{.id = message, .stretches = true},
//                                                          {.id = position, .columns = 12}});
//     os_place_window(status, {0, height - strip_status_height(status), width, height});
//     strip_set_status(status, position, U"12:40");
//
// The parts before the stretching one lie at the left end, those behind it at the right end. In a narrow window the
// stretching part gives its room first, then those before it give theirs.
#pragma once

#include "platform/windows/message.h"

namespace zalvor {

struct status_part {
    int id;
    std::u32string text = {}, tip = {};
    int columns = 0; // its width in digits; 0: as its text needs
    bool stretches = false;
    bool stands_out = false; // in red: out of the ordinary
};

// clang-format off
namespace strip_msg { // to the strip's parent
struct status_pressed { window_id from; int id; msg::mouse_down press; };
} // namespace strip_msg
// clang-format on

window_id strip_create_status(window_id parent, std::vector<status_part> parts);
int strip_status_height(window_id strip);

void strip_set_status(window_id strip, int id, std::u32string_view text, bool stands_out = false);
std::u32string strip_status(window_id strip, int id);
rect strip_status_rect(window_id strip, int id); // in its client area; empty: it has no room

} // namespace zalvor
