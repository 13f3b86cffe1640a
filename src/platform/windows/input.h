// Who gets keys and clicks. Focus, capture and the state of keys are our records, as of the input that was taken last.
#pragma once

#include "platform/windows/drawing/bitmap.h"
#include "platform/windows/message.h"

#include <optional>

namespace zalvor {

// Sends `focus_lost` and `focus_gained`, after activating the top-level window. Nothing for a disabled window.
// The layer has no Tab order: a key that nobody wants does nothing. A click gives a stock control the focus.
void os_set_focus(window_id window);
window_id os_focus();
window_id os_last_focus(window_id top_level);         // who has it there, or had it last
bool os_focus_clicked_since_act(window_id top_level); // by the user, after the act that is being answered
void os_set_last_focus(window_id window); // it has the focus as soon as its top-level window is active again
void os_activate(window_id window);       // its top-level window comes to the front
window_id os_active_window();
void os_observe_focus(std::function<void(window_id from, window_id to)> observer); // for good

void os_set_capture(window_id window); // it gets the mouse wherever that is; none: nobody does
window_id os_capture();
void os_take_all_input(window_id pop_up); // keys and the mouse, also over other programs, for as long as it shows

void os_end_letter_search();                     // in a list: the user has done something of which it doesn't hear
bool os_key_is_down(key code);                   // mouse buttons too
bool os_key_is_locked(key code);                 // Caps Lock, Num Lock
std::u32string os_key_for_character(char32_t c); // as users read it: "Shift+E"; empty when no key types it
inline bool os_right_alt_types_symbols = false;  // those of APL, unless the desktop's keyboard types them by itself
// Whether a window is a program's and not the session's. There the right Alt key types no symbol where the desktop's
// keyboard has a letter, such as the Polish ą.
inline bool (*os_is_of_a_program)(window_id window) = nullptr;
// For a letter with Alt that chooses nothing: the Latin one of its key, as Russian and Greek keyboards type none.
std::optional<msg::key_down> os_latin_choice(const msg::key_down& press);
int os_buttons_held();
bool os_input_waits();

// The session's log may have moved on by the time a click is served. What is meant is what the user saw.
struct shown_log {
    std::int64_t first_line = 0, last_line = 0; // by numbers that they keep while others come or go above them
    bool has_prompt = false;
};
inline shown_log os_shown_log;               // as it was painted last
inline std::optional<shown_log> os_seen_log; // as it was when the input came that is served now; nothing: it is none

point os_pointer(); // on the screen
void os_move_pointer(point on_screen);
window_id os_window_at(point on_screen); // the innermost that shows and is enabled

// Lets the user move or size a window while the left button stays down.
void os_begin_placing(window_id window, zone by);

// clang-format off
enum class cursor_shape {
    inherited, arrow, text, wait, busy_arrow, cross, up_arrow, hand, help, forbidden, blank,
    size_all, size_across, size_down, size_falling, size_rising, split_across, split_down,
};
// clang-format on
struct cursor {
    cursor_shape shape = cursor_shape::inherited;
    image picture = {}; // in place of the shape
    point hot_spot = {};
};
void os_set_cursor(window_id window, const cursor& over_it);
void os_set_overriding_cursor(const cursor& everywhere); // `inherited` ends it
void os_set_drag_cursor(const cursor& everywhere);       // `inherited` ends it; it goes before the overriding one

// Blinks in a plain window while that has the focus. An empty one: none.
void os_set_caret(window_id window, rect place);

// As if the user did it: these join the queue of input, and find their target when they are taken.
void os_type_first(std::u32string_view text); // before all the input that still waits
void os_simulate_key(key code, std::u32string text = {}, shift_state shift = {}); // pressed and released
void os_simulate_mouse(window_id over, msg::mouse_down press);
void os_simulate_mouse(window_id over, msg::mouse_up release);
void os_simulate_mouse(window_id over, msg::mouse_move move);
void os_simulate_mouse(window_id over, msg::mouse_wheel turn);
void os_simulate_click(window_id over, point at, button which = button::left);

} // namespace zalvor
