// What an item of the language bar means, in a window of its own: a heading, and lines in the font of APL texts.
#pragma once

#include "platform/windows/window.h"

namespace zalvor {

struct bar_tip_text {
    std::u32string heading, text;
    bool wraps = true; // its long lines
};
void sess_langbar_show_tip(window_id bar, const rect& item, const bar_tip_text& shown); // in place of any other
void sess_langbar_hide_tip();
bool sess_langbar_tip_shows();

} // namespace zalvor
