// A session with a log: what it says goes there, and its lines come from there.
#pragma once

#include "session/io.h"
#include "session/log/session_log.h"

namespace zalvor {

// From here on the session has one, with the lines of earlier sessions. Whoever shows it adds himself as a face.
session_log& sess_create_log();
std::size_t sess_log_limit();        // in bytes
void sess_read_whole_log();          // the lines of earlier sessions that are still to come
inline int sess_others_at_start = 0; // sessions that ran already

bool sess_is_typing(); // else keys wait, and so does a text that is pasted
void sess_paste_in_turn(std::u32string text);
inline void (*sess_take_ctrl_c)() = nullptr; // the key of an interrupt, if it is still to come, and all typed before it

void sess_new_log();   // empties it; the history stays
void sess_ask_again(); // its text is another one: the prompt comes anew
void sess_set_print_width(int columns);

line_read ed_gui_read_line(const line_request& asked); // the session's input while it has a log

// Keys that open, close or change windows. False: it isn't one of them.
extern bool (*const ed_window_key)(key_code code);

// What a function key types goes to the text that has the cursor. False: that is the log.
extern bool (*const ed_other_text_key)(key_code code);

} // namespace zalvor
