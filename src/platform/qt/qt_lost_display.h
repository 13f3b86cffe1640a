// The display goes just when Xlib asks it something.
#pragma once

namespace zalvor::qt {

// Xlib would end the process. Now its calls fail, and `gone` is told. No exception will do: the browser engine asks,
// too, and is built without what they need to leave it.
void outlive_display(void (*gone)());

} // namespace zalvor::qt
