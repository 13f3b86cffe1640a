// The session shows one thread at a time: the one with the focus has the prompt, and other suspended threads wait for
// it. Threads can be paused meanwhile.
#pragma once

#include "core/threads/scheduler.h"

namespace zalvor {

apl_thread& thr_focus_thread();
void thr_set_debug_focus(apl_thread& thread);
void thr_focus_to_suspended();               // the running thread is busy: the prompt goes to one that isn't
void thr_pass_focus_on(apl_thread& leaving); // it ends
void thr_forget_focus();

// The user has done something that has to be carried out. A prompt looks at once, and so does a ⎕ED that waits: the
// given one, or any. Whatever else a thread waits for isn't his, and goes on.
void thr_wake_for_user(apl_thread* asked = nullptr);
bool thr_serves_user(const apl_thread& thread); // it waits at its prompt, or in a ⎕ED

// The running thread comes to the prompt. A transfer: other threads run first, or another one has the prompt.
action thr_before_prompt();
bool thr_prompt_is_overdue();                  // the others have had time enough
inline volatile bool thr_user_insists = false; // his latest interrupt came soon after the one before
void thr_ask_for_prompt();                     // the next prompt comes without waiting for the others
action thr_wait_for_line(int descriptor);      // then the session's loop begins again
void thr_line_was_read();

bool thr_session_switch(thread_id number); // false: that thread can't be shown now. It is interrupted if it must
void thr_interrupt(apl_thread& thread);    // whatever it does: it has the next turn
void thr_interrupt_dotnet_call();          // that the shown thread waits for, if it does
void thr_repause(apl_thread& left);        // pauses the thread shown before, if the option of thr_pause_on_error is on

void thr_set_paused(apl_thread& thread, bool on);
void thr_pause_others(bool on);
void thr_pause_on_error();      // all but the running thread, if the user has ticked "Pause the Others on Error"
void thr_unpause_after_error(); // then they go on

} // namespace zalvor
