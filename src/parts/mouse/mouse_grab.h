// While the user drags something: one window gets the mouse wherever it is, a procedure on top of its own sees the
// input first, and one cursor shows everywhere. All of that ends with this object, which the procedure may destroy.
#pragma once

#include "platform/windows/input.h"

namespace zalvor {

class mouse_grab {
  public:
    mouse_grab(window_id window, procedure on_top, const cursor& shown);
    mouse_grab(const mouse_grab&) = delete;
    ~mouse_grab();

  private:
    const window_id window;
    const layer_id layer;
};

// The input in a message, whether it comes from the user now, was held back for a callback, or was made by ⎕NQ.
template <class M> const M* ctl_input_in(message& m) {
    const auto* const released = m.as<msg::released<M>>();
    return released ? &released->input : m.as<M>();
}

} // namespace zalvor
