// The window Threads: each APL thread with the line that it is at, what it waits for, and whether it is paused. From
// here the user pauses threads, lets them go on, and chooses the one that the session shows.
#pragma once

#include "core/threads/scheduler.h"

#include <string_view>

namespace zalvor {

enum class thread_command { // as menus send them
    toggle_paused = 61619,
    debug,
    pause_all,
    unpause_all,
    interrupt_later, // as soon as it runs again
    toggle_auto_refresh,
    toggle_pause_on_error,
    restart_all = 61627,
    toggle_interrupts, // whether they reach it
    refresh,
};
void dbg_thread_command(thread_command what, thread_id number = 0);

void dbg_register_threads(); // when the session starts
void dbg_show_threads();
void dbg_threads_refresh(); // nothing while it is closed

} // namespace zalvor
