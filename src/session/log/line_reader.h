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
// After an interrupt by Ctrl+C: takes in that key and what was typed before it, if they still wait as messages.
inline void (*sess_take_ctrl_c)() = nullptr;

void sess_new_log();   // empties it; the history stays
void sess_ask_again(); // the log has another text now: the prompt is written anew
void sess_set_print_width(int columns);

line_read ed_gui_read_line(const line_request& asked); // the session's input while it has a log

// Keys that open, close or change windows. False: it isn't one of them.
extern bool (*const ed_window_key)(key_code code);

// Asked for each key that a function key stands for. If an editor has the cursor, the key does its work there. False:
// the log is to take it.
extern bool (*const ed_other_text_key)(key_code code);

} // namespace zalvor
