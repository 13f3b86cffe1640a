// While a key is held the display repeats its press, even for a window that has opened meanwhile. There it is dropped.
#pragma once

namespace zalvor::qt {

void watch_held_keys();           // for good
bool is_repeated(unsigned state); // `state`: what the xcb event of a press has, or Qt's nativeModifiers for it

} // namespace zalvor::qt
