// Events that run without a ⎕DQ: those that come while the terminal's prompt waits, and those of the Session object.
// At the prompt each runs on a detour (core/doors/detour.h), which leads back to the prompt.
#pragma once

#include "codes/action.h"
#include "codes/event.h"

#include <cstdint>
#include <string_view>

namespace zalvor {

// They run before the next prompt, in this order.
inline struct {
    bool create = false, workspace_loaded = false;
} evt_pending_session_events;

// True while windows are painted just before the prompt: pictures that take long break off, and go on later.
inline bool evt_prompt_is_due = false;

// Commands of the graphical session, such as [WSSave], to which an event can be bound. They are done at once. NONCE
// ERROR when there is no such session.
inline void (*gui_session_command)(std::u16string_view name) = nullptr;
inline bool (*gui_session_command_rests)(std::u16string_view name) = nullptr; // true: it can't run now, as APL computes
void evt_run_session_command(std::int32_t object, std::int32_t event);

bool evt_runs_at_prompt();         // not between the lines of a script, which never waits for one
action evt_finish_session_event(); // with its frame on top

// SessionPrint and SessionTrace: a function that the Session object has for them shows the value. False: it has none.
struct session_output;
bool evt_session_output_event(const session_output& output);

struct fix_report;
void evt_script_compiler_error(const fix_report& report); // to the session's SessionScriptCompiler, if it has one

bool evt_may_log_out();       // a callback for ExitWindows may hold up the end of the desktop's session
void evt_keep_events_of_nq(); // in a workspace that has been loaded: what the user did in the saved one is past
// What a clear, the end of a line and the like mean to all events.
void evt_ws_event(ws_event event);

} // namespace zalvor
