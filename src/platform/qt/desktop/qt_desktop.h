// Whether the desktop is dark.
#pragma once

namespace zalvor::qt {

// To be called before set_look, which replaces the desktop's colours: where the desktop doesn't answer when it is
// asked, they tell whether it is dark.
void note_desktop_theme(void (*shade_changed)());
bool desktop_is_dark();

} // namespace zalvor::qt
