// The display can go while the program goes on. os_display_lost is told when all windows have gone with it.
#pragma once

namespace zalvor {

inline void (*os_display_leaves)() = nullptr; // told before: windows can still be asked what they show

} // namespace zalvor
