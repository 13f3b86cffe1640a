#include "session/log/line_reader.h"

#include "codes/err.h"
#include "codes/event.h"
#include "codes/handlers.h"
#include "core/errors/qem.h"
#include "core/functions/stepping.h"
#include "core/threads/focus.h"
#include "memory/heap/memory1.h"
#include "memory/values/pockutil.h"
#include "platform/process.h"
#include "platform/windows/desktop/dialog.h"
#include "platform/windows/pump.h"
#include "runtime/clocks.h"
#include "runtime/exits.h"
#include "runtime/settings/cmdline.h"
#include "runtime/text/utf.h"
#include "runtime/version.h"
#include "runtime/waitwork.h"
#include "session/interrupt.h"
#include "session/keys/function_keys.h"
#include "session/keys/key_queue.h"
#include "session/log/kept_session.h"
#include "session/log/log_file.h"
#include "session/streams/session_stream.h"
#include "session/streams/standard_output.h"
#include "session/text/input_history.h"
#include "session/text/input_line.h"
#include "spaces/sysvars/quadvar.h"

#include <array>

namespace zalvor {

namespace {

std::optional<session_log> log;
bool typing = false;     // a prompt stands, and keys go to the log at once
bool asks_again = false; // the prompt is to be written anew
int line_is_ready = -1;  // an event: the interpreter has to look

std::optional<log_changes> set_aside; // what was half typed when the prompt let others write

// The log's file is read whenever nobody types.
std::optional<log_file_reader> earlier_sessions;
bool read_more_of_the_log() {
    constexpr int lines_at_a_time = 1000;
    if (earlier_sessions && !earlier_sessions->add_older_lines(*log, lines_at_a_time)) earlier_sessions.reset();
    return earlier_sessions.has_value();
}

// These end the line, or may run APL code: they wait until the interpreter reads them.
bool is_for_the_interpreter(const queued_key& pressed) {
    if (pressed.as_it_is) return false;
    switch (pressed.code) {
    case keycmd::enter:
    case keycmd::resume_all:
    case keycmd::edit:
    case keycmd::open_file:
    case keycmd::trace:
    case keycmd::cut_to_capsule:
    case keycmd::exit:
    case keycmd::jump:
    case keycmd::next_window:
    case keycmd::previous_window: return true;
    default: return pressed.code <= keycmd::function_key_0 && pressed.code > keycmd::as_it_is;
    }
}

std::optional<queued_key> next_key() {
    while (const auto played = ed_pfkey_next())
        if (!ed_other_text_key(*played)) return queued_key{*played};
    return evt_read_key();
}

void act_on(const queued_key& pressed) {
    if (pressed.as_it_is && !pressed.text.empty()) return sess_type_text(*log, pressed.text);
    if (ed_pfkey_play(pressed.code)) return;
    if (pressed.code == keycmd::toggle_insert) {
        ed_habits.inserts = !ed_habits.inserts;
        log->cursor_moved();
    } else if (pressed.code < 0 && ed_window_key(pressed.code)) {
        return; // it led to another window
    } else if (pressed.code == keycmd::resume_all) {
        thr_pause_others(false);
        sess_take_input(*log);
    } else if (pressed.code == logcmd::paste_dropped) {
        sess_paste(*log, pressed.text);
    } else if (pressed.code == keycmd::trace) {
        si_follow_next_line();
        sess_take_input(*log);
    } else {
        sess_key(*log, pressed.code);
    }
}

// A key that fails leaves the reader reading.
void take(const queued_key& pressed) {
    const std::uint32_t error = err_guard([&] { act_on(pressed); });
    if (error != 0 && error != err::interrupt)
        sess_ask_faces({.title = product_name, .text = utf32_from_utf16(sysfn_error_message(error))});
}

// Where the first of the keys was typed that wait for the prompt: all are meant for that place, whatever is clicked
// since.
struct typing_place {
    const text_line* line; // null: the newest
    int column;
};
std::optional<typing_place> first_typed_at;

void note_place_of_first_key() {
    const text_place at = log->text.cursor;
    if (!first_typed_at && evt_peek_key())
        first_typed_at = {at.line == log->head() ? nullptr : &log->text.lines[at.line], at.column};
}

void go_back_to_first_key() {
    const std::optional<typing_place> typed_at = std::exchange(first_typed_at, {});
    if (!typed_at || !evt_peek_key()) return;
    text_place place{log->head(), typed_at->column};
    for (int line = log->head(); typed_at->line && line >= 0; --line)
        if (&log->text.lines[line] == typed_at->line) place.line = line;
    if (place.line == log->text.cursor.line) return;
    log->text.selection = {};
    ed_set_cursor(log->text, place);
}

void serve_keys() {
    // While APL computes, keys wait until a line is asked for. One may look around and copy meanwhile.
    for (auto next = evt_peek_key(); !typing && next && sess_only_looks(next->code); next = evt_peek_key())
        take(*evt_read_key());
    if (!typing) {
        note_place_of_first_key();
        return log->cursor_moved(); // what is typed ahead shows
    }
    while (log->pending.empty()) {
        const queued_key* const next = evt_peek_key();
        if (si_step_is_asked()) break; // the session's loop takes it when it comes round
        if (!next) return;
        if (is_for_the_interpreter(*next)) break;
        take(*evt_read_key());
    }
    os_event_raise(line_is_ready);
    os_look_at_descriptors_next(); // what is typed behind an Enter may be for the editor that the line opens
}

unsigned met_interrupts = 0; // of the user

// One that stopped a running line also stops the lines that should run after it. False: there was none.
bool meet_earlier_interrupts() {
    if (std::exchange(met_interrupts, rt_interrupts) == rt_interrupts) return false;
    if (sess_take_ctrl_c) sess_take_ctrl_c();
    log->pending.clear();
    evt_drop_interrupted_keys();
    ed_pfkey_stop();
    return true;
}

bool inserted_before = true; // what ed_habits.inserts was before a line that is typed over

// Behind ⍞←'abc',⎕UCS 8 8 the cursor stands at the b, and what is typed for the next ⍞ strikes over the rest.
bool types_over(const line_request& asked) {
    return asked.kind == prompt_kind::character_input && !asked.offered.empty();
}

void go_on_typing(const log_changes& before) {
    const bool has_looked_away = !before.cursor.line && log->text.cursor.line != log->head();
    const text_place cursor = log->text.cursor;
    sess_begin_typing(*log);
    sess_put_back_changes(*log, before);
    if (has_looked_away) log->text.cursor = cursor;
    first_typed_at.reset(); // keys that came meanwhile go on there, and the next line has a place of its own
}

void start_typing(const line_request& asked) {
    const bool was_interrupted = meet_earlier_interrupts();
    typing = true;
    const auto before = asked.may_pause ? std::exchange(set_aside, {}) : std::nullopt;
    if (!before) {
        if (types_over(asked)) sess_change_line(*log, log->head(), std::u32string(asked.prompt));
        inserted_before = std::exchange(ed_habits.inserts, ed_habits.inserts && !types_over(asked));
        go_back_to_first_key();
        sess_history().start(set_aside.has_value());
        sess_begin_typing(*log, asked.offered, asked.cursor);
    } else {
        sess_history().go_on();
        go_on_typing(*before);
    }
    // Whoever has clicked on an old line only to be heard types the next one at the prompt.
    if (was_interrupted && !(log->text.lines[log->text.cursor.line].marks & log_mark::changed)) {
        sess_home(*log);
        ed_set_cursor(log->text, {log->head(), log->text.lines.length(log->head())}); // behind what was half typed
    }
    if (!evt_peek_key() && log->pending.empty()) exec_broadcast_ws_event(ws_event::idle);
}

void remember(std::u32string_view line, std::u32string_view prompt) {
    const std::u32string blanks(std::size_t(sess_prompt_column()), U' ');
    const std::u32string_view before = line.starts_with(prompt) ? prompt : blanks;
    sess_history().sess_history_add(line.starts_with(before) ? line.substr(before.size()) : line);
}

// A line that waited becomes an answer. One that was copied from the log has its question already.
std::u32string behind_question(std::u32string answer, std::u32string_view question) {
    const std::u32string blanks = le_blank_prompt();
    if (question.starts_with(blanks) && answer.starts_with(question)) return answer;
    if (log->pasted_at_prompt && answer.starts_with(blanks)) answer.erase(0, blanks.size());
    if (answer.starts_with(question)) return answer;
    return log->text.lines.text(log->head()).substr(0, std::size_t(log->prompt_length)) + answer;
}

log_changes make_room_for_output() {
    typing = false;
    log_changes typed = sess_log_changes(*log);
    sess_undo_all_changes(*log);
    sess_set_line(*log, log->head(), {});
    log->output_column = 0;
    return typed;
}

bool step_aside() {
    if (!typing) return false;
    set_aside = make_room_for_output();
    return true;
}

// While ⍞ asks, nobody else has a turn. What the user does in texts is carried out all the same, and may write.
void serve_user() {
    if (!ed_commands_wait(false)) return;
    const std::u32string prompt = log->text.lines.text(log->head()).substr(0, std::size_t(log->prompt_length));
    const log_changes typed = make_room_for_output();
    io_stream().at_fresh_line();
    thr_serve_user_here();
    io_end_pending_line();
    sess_set_line(*log, log->head(), prompt);
    io_stream().line_in_use();
    typing = true;
    go_on_typing(typed);
}

} // namespace

session_log* sess_log() { return log ? &*log : nullptr; }

void sess_log_seen() {
    if (log) log->was_told = false;
}

std::size_t sess_log_limit() {
    constexpr std::size_t least = 8 << 20;
    static const std::size_t limit = rt_startup_size(least, least, "LOG_SIZE");
    return limit;
}

session_log& sess_create_log() {
    log.emplace(sess_log_limit());
    line_is_ready = os_event_make();
    evt_keys_came = serve_keys;
    io_input_hook = ed_gui_read_line;
    io_step_aside_hook = step_aside;
    sess_remove_face(io_standard_output());
    sess_add_face(*log);
    sess_others_at_start = sess_begin_to_keep();
    earlier_sessions.emplace(sess_log_file_name());
    read_more_of_the_log();
    rt_on_exit(sess_save_log_at_end);
    return *log;
}

bool sess_is_typing() { return typing; }

void sess_paste_in_turn(std::u32string text) { evt_push_input_key(logcmd::paste_dropped, std::move(text)); }

void sess_new_log() {
    earlier_sessions.reset();
    sess_undo_all_changes(*log);
    sess_clear_log(*log);
    sess_forget_noted_lines();
    sess_ask_again();
}

void sess_ask_again() {
    asks_again = typing;
    if (typing) os_event_raise(line_is_ready);
}

void sess_set_print_width(int columns) {
    constexpr int narrowest = 42;
    temp_entry right;
    right.take(reg.right);
    reg.right.set(pock_from_int(std::max(narrowest, columns)));
    sysfn_sysvar_assign(sysvar::pw);
    reg.right.take(right);
}

void sess_read_whole_log() {
    while (read_more_of_the_log()) {
    }
}

line_read ed_gui_read_line(const line_request& asked) {
    io_input_descriptor = line_is_ready;
    if (!typing) start_typing(asked);
    const bool is_question = asked.kind == prompt_kind::character_input;
    // The log breaks a long question: only its end stands in the line that is typed.
    const std::size_t in_line = std::min(asked.prompt.size(), std::size_t(log->prompt_length));
    const std::u32string_view above = asked.prompt.substr(0, is_question ? asked.prompt.size() - in_line : 0);
    const double end = asked.seconds < 0 ? -1 : rt_elapsed_ms() + asked.seconds * 1000;
    const auto finish = [&](line_status status, std::u32string text = {}) {
        typing = false;
        note_place_of_first_key(); // of those behind this line
        if (types_over(asked)) ed_habits.inserts = inserted_before;
        return line_read{status, std::move(text), !log->pending.empty()};
    };
    for (;;) {
        os_event_clear(line_is_ready);
        const bool is_typed_now = log->pending.empty();
        while (log->pending.empty()) {
            const std::optional<queued_key> pressed = next_key();
            if (!pressed) break;
            take(*pressed);
        }
        if (si_step_is_asked()) os_event_raise(line_is_ready);
        if (std::exchange(asks_again, false)) return finish(line_status::line); // an empty one
        if (is_typed_now)
            log->pasted_at_prompt = !is_question;
        else if (is_question)
            log->pending.front() = behind_question(std::move(log->pending.front()), asked.prompt);
        if (std::optional<std::u32string> line = sess_next_input_line(*log)) {
            if (is_typed_now && !is_question) {
                rt_line_was_read();
                met_interrupts = rt_interrupts; // at the prompt, before this line and those typed behind it
            }
            if (asked.remember) remember(*line, asked.prompt);
            if (!line->starts_with(asked.prompt)) line->insert(0, above);
            return finish(line_status::line, std::move(*line));
        }
        if (io.exit_requested) return finish(line_status::again);
        if (ws_interrupt_pending) {
            meet_earlier_interrupts();
            sess_reset_after_error(*log);
            return finish(line_status::again);
        }
        if (read_more_of_the_log()) os_event_raise(line_is_ready); // come again soon
        sess_tell_what_waits();
        sess_note_lines(*log);
        if (asked.may_pause) return {line_status::paused, {}};
        serve_user();
        const double seconds = end < 0 ? -1 : std::max(0.0, end - rt_elapsed_ms()) / 1000;
        if (seconds == 0) return finish(line_status::late);
        rt_wait_for_work(std::array{line_is_ready}, seconds);
    }
}

} // namespace zalvor
