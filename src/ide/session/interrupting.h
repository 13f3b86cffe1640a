// How the user stops what is running. A command of the frame is served between two lines of APL; Shift+Pause is watched
// all the time.
#pragma once

namespace zalvor {

void swin_strong_interrupt();     // at once
void swin_interrupt_by_ctrl_c();  // at once, unless a thread has heard the key and done so already
void swin_weak_interrupt();       // before the next line
void swin_line_begins();          // a line has been entered: an earlier Ctrl+C isn't meant for it
void rt_start_interrupt_thread(); // unless the setting InterruptThread forbids it

} // namespace zalvor
