// Pause mode: the Pause key holds APL, and all keys but that one, until it is pressed again or the user interrupts.
#pragma once

namespace zalvor {

bool swin_is_paused();
bool swin_pause_mark_shows(); // it blinks
void swin_toggle_pause();     // returns when the pause is over
void swin_end_pause();
void swin_watch_pause_key();

} // namespace zalvor
