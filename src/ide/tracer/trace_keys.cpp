#include "ide/tracer/trace_keys.h"

#include "classes/oo_core.h"
#include "core/doors/callin.h"
#include "core/errors/unwind.h"
#include "core/functions/dfn.h"
#include "core/functions/function.h"
#include "core/functions/siwalk.h"
#include "core/functions/stepping.h"
#include "core/threads/focus.h"
#include "core/threads/view.h"
#include "data/source/source_links.h"
#include "ide/documents/closing.h"
#include "ide/documents/commands/command_queue.h"
#include "ide/documents/fixing.h"
#include "ide/documents/look/document_marks.h"
#include "ide/documents/newer_values.h"
#include "ide/documents/opening.h"
#include "ide/tracer/trace_windows.h"
#include "platform/windows/screen.h"
#include "runtime/settings/session_options.h"
#include "runtime/text/utf.h"
#include "session/completion/value_tips.h"
#include "session/log/session_log.h"

namespace zalvor {

namespace {

// The thread whose latest call the window shows: that alone can go on. Null: it is another one, or runs.
apl_thread* thread_to_step(const document& shown) {
    apl_thread* const thread = thr_find(shown.thread);
    const si_frame* const level = thread ? si_steppable_level(*thread) : nullptr;
    if (level && si_level_tag(level) == unsigned(shown.id)) return thread;
    os_beep();
    return nullptr;
}

// What comes is seen in the log, and typed below it, wherever the cursor stood before.
void ask_step(apl_thread& thread, step how) {
    if (session_log* const log = sess_log()) sess_home(*log);
    si_ask_step(thread, how);
}

void go_on(const document& shown, step how) {
    if (apl_thread* const thread = thread_to_step(shown)) ask_step(*thread, how);
}

void set_line(si_frame* level, int line) {
    if (is_dfn(level)) {
        const auto direct = static_cast<dfn_frame*>(level);
        const unsigned line_of_code = tfn_own_lines(si_function_of(level)).first + unsigned(line);
        if (const word statement = dfn_statement_offset(direct, line_of_code)) direct->resume = statement;
    } else {
        static_cast<context_frame*>(level)->line = word(line);
    }
}

// Another line is the next to run. From the first it goes round to the last.
void move_line(document& shown, int by) {
    const apl_thread* const thread = thread_to_step(shown);
    if (!thread) return;
    const int count = shown.own_lines.count > 0 ? shown.own_lines.count : shown.text.lines.count();
    const int line = shown.execution_line - shown.own_lines.first + by;
    set_line(thr_top(*thread), line < 0 ? count - 1 : std::min(line, count - 1));
    ed_trace_show_frame_line(shown);
}

// Functions are left, and the caller that stays stands where it had called the first of them.

si_frame* caller_of_latest() {
    const std::vector<si_level> levels = si_levels_of(thr_self(), 2);
    return levels.size() > 1 ? levels[1].frame : si_base_frame();
}

si_frame* first_call_of_line() {
    si_frame* first = si_top();
    for (const si_level& level : si_levels_of(thr_self())) {
        if (level.suspended && level.frame != si_top()) break; // an earlier line has called it
        if (si_is_users_function(level.frame)) first = level.frame;
    }
    return first;
}

void leave_calls(apl_thread* thread, si_frame* (*who_stays)()) {
    if (!thread) return;
    const auto leave = [=] {
        si_cut_back_to(who_stays());
        si_unwind_to_suspension(false);
    };
    if (thread == &thr_self()) return leave();
    { // a stack can only be cut back while its thread runs
        const thr_borrowed there(*thread);
        leave();
    }
    thr_wake(*thread);
}

void cut_to_first_call(apl_thread* thread) {
    const bool may_go = thread && si_steppable_level(*thread) && !exec_native_call(); // which would wait for them
    may_go ? leave_calls(thread, first_call_of_line) : os_beep();
}

// ---- mending a function where it has stopped

// What stands in a script is edited there, and so is what has another name by now or is open in an editor.
bool can_be_edited_here(const document& shown) {
    const held function = shown.record()->traced;
    if (shown.name.empty() || src_reference_of(function) || ns_deref_space(shown.record()->home)->class_info)
        return false;
    if (ed_editor_of_call(shown)) return false;
    const document_home home(shown);
    const symtab_entry* const entry = sym_lookup(shown.name, insert::no);
    return entry && entry->value == function;
}

bool name_is_meant(const document& shown) { // and not the function itself, as at a line's start or end
    const std::u32string& line = shown.text.lines.text(shown.text.cursor.line);
    const std::size_t column = std::size_t(shown.text.cursor.column);
    return column > 0 && column < line.size() && sess_name_at_caret(line, column);
}

// The name may have lost its function while the call stands. What is edited then begins with the text of the call.
void edit_by_name(const document& shown) {
    const document_home home(shown);
    const symtab_entry* const entry = sym_lookup(shown.name, insert::no);
    const bool is_lost = !entry || !entry->value;
    document* const opened = ed_open_window(utf32_from_utf16(shown.name), {.line = std::max(0, shown.execution_line)});
    if (!opened || !is_lost || opened->is_changed() || opened->name != shown.name) return;
    ed_load_value(*opened, temp_entry{pock_share(shown.record()->traced)});
    opened->unchanged = document::never;
    ed_set_cursor(opened->text, {std::clamp(shown.execution_line, 0, opened->text.last_line()), 0});
    ed_tell_faces(*opened, [](document_face& face) { face.kind_changed(); });
}

bool edit_function(document& shown) {
    if (name_is_meant(shown)) return false;
    if (shown.name.empty()) return false;
    if (!thread_to_step(shown)) return true;
    if (can_be_edited_here(shown)) {
        shown.locked = 0;
        shown.localised = ed_localisations(shown);
        shown.text.can_grow = true;
        ed_note_value(shown);
        ed_tell_faces(shown, [](document_face& face) { face.kind_changed(); });
    } else {
        edit_by_name(shown);
    }
    return true;
}

bool end_of_editing(document& shown, key_code code) {
    key_code how = code;
    switch (code) {
    case keycmd::fix_and_exit:
    case keycmd::exit: how = cfg_options.confirm_fix ? ed_ask_close(shown) : keycmd::exit; break;
    case keycmd::quit: how = cfg_options.confirm_abort ? ed_ask_close(shown, code) : keycmd::quit; break;
    case keycmd::abort_changes: how = ed_ask_close(shown); break;
    default: return false;
    }
    if (how == 0 || (how == keycmd::exit && !ed_fix_object(shown, how))) return true;
    std::vector<int> shows_it{shown.id}; // another call of the function shows it, too
    for (const auto& one : ed_windows())
        if (one->role == window_role::trace && !one->is_changed() && one.get() != &shown) shows_it.push_back(one->id);
    for (const int id : shows_it) ed_trace_show_again(*ed_window_by_id(id));
    return true;
}

// Whoever steps on has mended the function.
bool fix_and_step(document& shown, key_code code) {
    if (code != step_over_key && code != keycmd::trace) return false;
    const int id = shown.id;
    end_of_editing(shown, keycmd::exit);
    const document* const call = ed_window_by_id(id);
    if (call && call->locked != 0) go_on(*call, code == keycmd::trace ? step::into : step::over);
    return true;
}

} // namespace

bool ed_trace_key_command(document& shown, key_code code) {
    if (shown.locked == 0) return end_of_editing(shown, code) || fix_and_step(shown, code);
    switch (code) {
    case keycmd::enter: go_on(shown, step::over); return true;
    case keycmd::trace: go_on(shown, step::into); return true;
    case keycmd::run_to_exit: go_on(shown, step::out); return true;
    case keycmd::resume: go_on(shown, step::on); return true;
    case keycmd::resume_all: thr_resume_all(); return true;
    case keycmd::edit: return edit_function(shown);
    case keycmd::backward: move_line(shown, -1); return true;
    case keycmd::forward: move_line(shown, 1); return true;
    case keycmd::home: ed_trace_show_frame_line(shown); return true;
    case keycmd::exit:
    case keycmd::quit:
    case keycmd::abort_changes: leave_calls(thread_to_step(shown), caller_of_latest); return true;
    case keycmd::cut_to_capsule: cut_to_first_call(thr_find(shown.thread)); return true;
    default: return false;
    }
}

bool ed_trace_log_key(key_code code) {
    if (code == keycmd::resume) {
        if (si_steppable_level(thr_self())) ask_step(thr_self(), step::on);
        return true;
    }
    if (code == keycmd::resume_all) {
        thr_resume_all();
        return true;
    }
    if (code == keycmd::cut_to_capsule) {
        cut_to_first_call(&thr_self());
        ed_queue_work([] {}, work_needs::prompt); // the session's loop comes round, and the windows follow
        return true;
    }
    if (code != keycmd::trace) return false;
    const edited_text& text = sess_log()->text;
    const bool is_blank = text.lines.text(text.cursor.line).find_first_not_of(U' ') == std::u32string::npos;
    if (!is_blank || !text.selection.empty() || !ed_open_trace_windows(whose_calls::all_threads, true)) return false;
    if (document* const latest = ed_trace_window_of(thr_self()))
        ed_tell_faces(*latest, [](document_face& face) { face.brought_forward(); });
    return true;
}

} // namespace zalvor
