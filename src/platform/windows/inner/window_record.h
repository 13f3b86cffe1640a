// What the layer knows of a window. For the layer alone.
#pragma once

#include "platform/windows/window.h"

namespace zalvor {

struct window_record {
    window_id id;
    window_plan plan;
    std::vector<window_id> children = {};
    bool dying = false;

    struct layer {
        layer_id id; // rises with the stack
        std::shared_ptr<procedure> run;
    };
    std::vector<layer> layers = {};
    std::vector<std::pair<const std::type_info*, std::shared_ptr<void>>> data = {};
};

window_record* find_window(window_id window); // null: dead
void pump_forget(window_id window);           // its timers and watches
void pump_open();                             // before the first window

} // namespace zalvor
