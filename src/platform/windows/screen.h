// The display and its screens. The first question loads Qt.
#pragma once

#include "platform/windows/geometry.h"

namespace zalvor {

enum class display {
    no_qt,     // nothing works but mailboxes
    none,      // fonts and images work, windows do not; also after the display was lost
    offscreen, // as asked for by QT_QPA_PLATFORM: all works, and nobody sees it or answers a dialog
    desktop,
};
display os_display();
inline bool os_can_make_windows() { return os_display() >= display::offscreen; }
bool os_has_shown_window(); // since the process began

struct screen_facts {
    rect area, work_area; // without the desktop's panels
    extent millimetres;
    int dpi, bits_per_pixel;
};
std::vector<screen_facts> os_screens(); // the primary one first; without a desktop, a made-up one
screen_facts os_screen_nearest(point on_screen);
int os_screen_dpi();
void os_observe_screens(void (*changed)()); // called from the pump when one comes, goes or has another size
void os_beep();

inline void (*os_display_lost)() = nullptr; // told when all windows have gone with it

// The end of the desktop's session. First all programs are asked, which may take their time, and then told.
inline bool (*os_may_log_out)() = nullptr;
inline void (*os_logged_out)() = nullptr;

// Before the process ends. False: Qt cannot be put away, and the process must end without running destructors.
bool os_close_display();

} // namespace zalvor
