// Ctrl+C and the system's requests to end. Handlers only raise flags; running code meets them at its next allocation,
// a reader or a delay wakes.
#pragma once

namespace zalvor {

void rt_catch_signals();
void rt_interrupt();                          // as Ctrl+C on the terminal does, from any thread
void rt_stop_running_code();                  // as Ctrl+C does, but it isn't the user who wants that
void rt_ask_for_end();                        // as the system does: the session ends at its next prompt
extern volatile unsigned rt_interrupts;       // of the user, so far
inline bool (*rt_user_stays)() = nullptr;     // asked at the prompt when the system wants the session to end
inline void (*rt_keep_texts)() = nullptr;     // of the user, when the session ends and he can't be asked about them
inline bool rt_user_is_asked = false;         // a question may wait for him although the session is to end
inline bool (*rt_hold_interrupt)() = nullptr; // true: it waits while a call by another program is served
void rt_signals_reset();                      // forgets an interrupt that nobody has met
void rt_line_was_read();                      // the same, if a user typed the line: he meant the prompt
void rt_forget_interrupts(unsigned seen);     // the same, but not if rt_interrupts has changed from `seen`

} // namespace zalvor
