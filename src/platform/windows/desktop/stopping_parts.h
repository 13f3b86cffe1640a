// What the user may click to stop the interpreter while it serves nobody: see meanwhile.h.
#pragma once

#include "platform/windows/menu.h"

namespace zalvor {

struct stopping_parts { // noted beforehand, since nobody can be asked then
    struct part {
        window_id window;
        rect place;
    };
    std::vector<part> parts = {};
    std::vector<menu> menus = {}; // as they open meanwhile: each entry that can be chosen stops
    void (*stop)() = nullptr;
};
void os_stop_meanwhile(stopping_parts known); // from now on

} // namespace zalvor
