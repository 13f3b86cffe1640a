// Whether the desktop is dark.
#pragma once

namespace zalvor::qt {

// Called before set_look: the desktop's own colours tell the shade where the desktop doesn't answer when it is asked.
void note_desktop_theme(void (*shade_changed)());
bool desktop_is_dark();

} // namespace zalvor::qt
