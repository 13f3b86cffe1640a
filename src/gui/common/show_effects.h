// The method Animate: a window that rolls, slides, grows or fades into view, or out of it.
#pragma once

namespace zalvor {

struct method_call;

void gui_animate_method(method_call& call); // returns when the effect is over

} // namespace zalvor
