// Who types while the program computes doesn't see the question that opens next.
#pragma once

#include "platform/windows/message.h"

namespace zalvor {

bool os_press_waits(); // of a key or a button

bool os_box_is_open();                             // or a menu, or the list of a combo
void os_type_into_box(const msg::key_down& press); // as if that had been open when the key was pressed

// While this lives, the focus may move within a window that is not the active one, and leaves it where it is.
class focus_stays_behind {
  public:
    focus_stays_behind();
    ~focus_stays_behind();
    focus_stays_behind(const focus_stays_behind&) = delete;
};

// For as long as this lives, the keys typed so far wait; then they go where they were meant to.
class keys_typed_ahead {
  public:
    keys_typed_ahead();
    ~keys_typed_ahead();
    keys_typed_ahead(const keys_typed_ahead&) = delete;
    void forget();
};

} // namespace zalvor
