// What the desktop says about its looks.
#pragma once

namespace zalvor::qt {

void note_desktop_theme(void (*shade_changed)()); // before ours takes its place
bool desktop_is_dark();

} // namespace zalvor::qt
