// How the thumb of a scroll bar or track bar follows what the user does, and the events that come first.
#pragma once

#include "gui/events/methods.h"
#include "platform/windows/controls/controls.h"

namespace zalvor {

struct scroll_request {
    scroll_action code;
    int position; // where the thumb is to go
};

// Where the code takes it from `now`; only thumb_set heeds the request's position.
int swin_scroll_position(scroll_range range, int now, scroll_request request);

// True: go on, with the request as the callback has left it. False: refused, or queued to come back as a method.
bool swin_ask_scroll(object_number object, gui_event::number event, scroll_request& request);
scroll_request swin_request_in(const method_call& call);

} // namespace zalvor
