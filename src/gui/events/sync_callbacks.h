// Events whose answer a window procedure needs before it can go on. The callback runs at once, in a loop of its own and
// in the thread of its object. Traps outside don't see its errors: they are shown, and end it. Afterwards any object
// may have gone.
#pragma once

#include "gui/events/event_queue.h"
#include "platform/windows/geometry.h"

#include <string>

namespace zalvor {

enum class callback_outcome {
    ran,
    refused, // not now: queue the event, or act as if it had no callback
    failed,
    interrupted,
};
enum class when_busy : bool { run, refuse }; // a function runs, and is not waiting for events

// For an event that is bound to a function. That gets `left`, if there is one, in place of the binding's argument.
callback_outcome evt_run_callback_now(const raised_event& event, slot& result, when_busy busy = when_busy::run,
                                      const slot* left = nullptr);
bool evt_default_from_result(const slot& result); // all but a single 0 allow it

// True: the window goes on with its default. Only a function that is bound has a say.
bool evt_handle_event_action(const raised_event& event);
// If a function is bound to the event, it runs at once. Without one, or if it can't run now, the event is queued, and
// the answer is `refused`.
callback_outcome evt_tell_now(const raised_event& event);
bool evt_get_tip_text(object_number object, int row, int column, std::u32string& text);

enum class verdict { go_on, stop, ask_later };
// The user scrolls: `code` is a scroll_action, and `position` where it leads. The callback may change both.
verdict evt_ask_two_ints(object_number object, gui_event::number event, int& code, int& position);
// While the user drags a window: the callback may refuse the rectangle or change it. ask_later: the event is queued.
verdict evt_configure_now(object_number object, rect& wanted);

} // namespace zalvor
