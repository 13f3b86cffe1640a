// The suspended calls, each in a window that shows its function and the line that runs next. Mostly one window for each
// thread follows the latest call; see cfg_has_one_tracer. Otherwise each call of the latest suspension has one.
#pragma once

#include "codes/event.h"
#include "ide/documents/document.h"

namespace zalvor {

enum class whose_calls { running_thread, all_threads };
bool ed_open_trace_windows(whose_calls whose, bool takes_focus); // false: nothing is suspended

void ed_trace_workspace_event(ws_event event); // the windows follow the stack before each prompt

void ed_trace_show_frame_line(document& shown); // the line that it is at
void ed_trace_show_again(document& shown);      // the function, as it is now

// That level of the thread comes forward, the latest being 0. The thread must not be running code just then.
void ed_trace_show_level(const apl_thread& thread, std::size_t nth);
std::size_t ed_trace_level_shown(const document& shown); // SIZE_MAX: none

document* ed_trace_window_of(const apl_thread& thread); // the latest call that has one. Null: none

} // namespace zalvor
