// The display can go while the program goes on. os_display_lost is told when all windows have gone with it.
#pragma once

namespace zalvor {

inline void (*os_display_leaves)() = nullptr; // told before: windows can still be asked what they show

// From any thread: this process is to end, as when the system wants it. A signal also wakes what waits in foreign code.
void os_ask_to_end();

void os_catch_up(); // with what the user has done to windows, before they go: they may have another size

} // namespace zalvor
