// A tool may look at events as they pass: the Event Viewer does. While none does, each event pays for one test.
#pragma once

#include "gui/events/event_queue.h"

#include <string>
#include <vector>

namespace zalvor {

// A watcher follows events at one of the first three moments. What ⎕NQ puts into the queue comes as from_nq, and is for
// those who follow raised events as well as for those who follow events that are acted on.
enum class event_moment : unsigned { in_queue = 1, raised = 2, acted_on = 4, from_nq = 6 };

struct event_watcher {
    bool (*ide_viewer_watches)(object_number object, gui_event::number event, event_moment when);
    void (*evt_viewer_add_line)(const slot& item);
};
inline const event_watcher* evt_watcher = nullptr;

// To be called only while there is a watcher. These raise no error, and leave the event and all registers as they are.
void evt_show_event(const raised_event& event);
void evt_show_item(const slot& item, event_moment when);
void evt_list_queue_to_viewer(); // what waits now, for all threads

// What there is to tell about an event, as texts. Where they couldn't be made, the action is empty and the parameters
// are N/A.
struct event_line {
    object_number object;
    gui_event::number event;
    std::uint16_t id; // of the item
    word thread;
    bool made_by_nq;
    std::u32string object_name, object_type, event_name, action, time;
    std::vector<std::u32string> parameters; // a line for each row that they take
};
event_line evt_describe_item(const slot& item);

bool evt_is_queued(std::uint16_t id); // the item with that number still waits

} // namespace zalvor
