// Which events the Event Viewer records. The settings outlive its window; the object that it watches is known by name.
#pragma once

#include "gui/events/event_watching.h"

#include <bitset>

namespace zalvor {

struct spy_settings {
    enum object_flag : unsigned { // whose events, besides those of the watched object
        parent = 1,               // its parent's, not those of objects further up
        descendants = 2,
        same_thread = 4,
        all_objects = 8,
        by_class = 16,      // those of all objects of the chosen classes
        large_numbers = 64, // events from 1000 on
    };
    static constexpr std::size_t event_count = 1024, class_count = 128, first_large_number = 1000;

    bool paused = false, on_top = false, apl_font = true;
    unsigned flags = all_objects;
    event_moment mode = event_moment::raised;
    std::size_t most_rows = 500;
    std::bitset<event_count> events = ~std::bitset<event_count>();
    std::bitset<class_count> classes = ~std::bitset<class_count>(); // by their codes
    std::u16string watched;                                         // an object's full name
};
inline spy_settings spy;

void spy_load_settings();
void spy_save_settings();

bool spy_event_enabled(gui_event::number event);
bool spy_capture_filter(object_number object, gui_event::number event, event_moment when);

} // namespace zalvor
