#include "ide/tracer/trace_keys.h"

#include "core/functions/dfn.h"
#include "core/functions/stepping.h"
#include "core/siwalk.h"
#include "core/threads/focus.h"
#include "core/threads/view.h"
#include "ide/documents/opening.h"
#include "ide/tracer/trace_windows.h"
#include "platform/windows/screen.h"
#include "runtime/text/utf.h"
#include "session/log/session_log.h"

namespace zalvor {

namespace {

// The latest call alone can go on.
bool is_latest(const document& shown) {
    if (si_frame_can_step(si_top()) && si_level_tag(si_top()) == unsigned(shown.id)) return true;
    os_beep();
    return false;
}

void go_on(const document& shown, step how) {
    if (is_latest(shown)) si_ask_step(how);
}

void set_line(si_frame* level, int line) {
    if (is_dfn(level)) {
        const auto direct = static_cast<dfn_frame*>(level);
        if (const word statement = dfn_statement_offset(direct, unsigned(line))) direct->resume = statement;
    } else {
        static_cast<context_frame*>(level)->line = word(line);
    }
}

// Another line is the next to run. From the first it goes round to the last.
void move_line(document& shown, int by) {
    if (!is_latest(shown)) return;
    const int count = shown.own_lines.count > 0 ? shown.own_lines.count : shown.text.lines.count();
    const int line = (int(si_levels(1)[0].line) + by + count) % count;
    set_line(si_top(), line);
    ed_trace_show_frame_line(shown, int(si_levels(1)[0].line));
}

// The function is left, and its caller stands where it had called it.
void leave(document& shown) {
    if (!is_latest(shown)) return;
    const std::vector<si_level> levels = si_levels(2);
    si_cut_back_to(levels.size() > 1 ? levels[1].frame : si_base_frame());
    si_unwind_to_suspension(false);
}

// At the start of a line no name is meant, but the function. It is edited beside the call, which goes on in what has
// been fixed.
bool edit_function(const document& shown) {
    if (shown.text.cursor.column != 0 || shown.name.empty()) return false;
    const document_home home(shown);
    ed_open_window(utf32_from_utf16(shown.name), {.line = shown.execution_line});
    return true;
}

} // namespace

bool ed_trace_key_command(document& shown, key_code code) {
    switch (code) {
    case keycmd::enter: return go_on(shown, step::over), true;
    case keycmd::trace: return go_on(shown, step::into), true;
    case keycmd::run_to_exit: return go_on(shown, step::out), true;
    case keycmd::resume: return go_on(shown, step::on), true;
    case keycmd::resume_all: thr_pause_others(false); return go_on(shown, step::on), true;
    case keycmd::edit: return edit_function(shown);
    case keycmd::backward: return move_line(shown, -1), true;
    case keycmd::forward: return move_line(shown, 1), true;
    case keycmd::home: return ed_trace_show_frame_line(shown, int(si_levels(1)[0].line)), true;
    case keycmd::exit:
    case keycmd::quit:
    case keycmd::abort_changes: return leave(shown), true;
    default: return false;
    }
}

bool ed_trace_log_key(key_code code) {
    if (code == keycmd::resume) {
        if (si_frame_can_step(si_top())) si_ask_step(step::on);
        return true;
    }
    if (code != keycmd::trace) return false;
    const edited_text& text = sess_log()->text;
    const bool is_blank = text.lines.text(text.cursor.line).find_first_not_of(U' ') == std::u32string::npos;
    return is_blank && text.selection.empty() && ed_open_trace_windows(true);
}

} // namespace zalvor
