// Workspace events: what happens to the workspace as a whole, told to every module that keeps something of its own
// beside it.
#pragma once

namespace zalvor {

enum class ws_event : unsigned {
    initialised = 0,
    quitting = 1,
    teardown = 6,
    cleared = 7, // or loaded: the workspace is another one
    loaded = 8,  // or copied: values have come from a file
    saving = 9,
    saving_session = 10,
    session_restored = 11, // after a clear
    after_line = 12,
    idle = 13,      // the session waits for its user: time to bring what was written to the disk
    end_asked = 14, // the system wants the session to end
};

using ws_event_handler = void (*)(ws_event event);

// Every handler hears of it, whatever the others do; afterwards the first error among them is signalled.
void exec_broadcast_ws_event(ws_event event);

} // namespace zalvor
