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
inline bool rt_user_is_asked = false;         // and waited for. All other questions end when the system wants that
inline bool (*rt_hold_interrupt)() = nullptr; // true: it waits for the end of what runs for somebody else
void rt_signals_reset();                      // forgets an interrupt that nobody has met
void rt_line_was_read();                      // does so where somebody types: it was meant for the prompt
void rt_forget_interrupts(unsigned seen);     // forgets one, but not what the user has made since he had made so many

} // namespace zalvor
