/*
 * Ties suspended calls to windows by a tag on the stack frame that holds the window's id, so a
 * window is found by walking the stack. After a line, ed_trace_workspace_event counts the stops,
 * picks an occasion and has ed_open_trace_windows go through the traced levels; show_level takes
 * the call's own window, then a free one, then a new one. While a thread runs on, a timer closes
 * the windows of calls that have resumed, and ran_on hands that fact to the next event. A window
 * with the user's changes is not free for another call.
 */
#include "ide/tracer/trace_windows.h"

#include "codes/ide_notices.h"
#include "core/doors/callin.h"
#include "core/errors/unwind.h"
#include "core/functions/dfn.h"
#include "core/functions/function.h"
#include "core/functions/siwalk.h"
#include "core/functions/stepping.h"
#include "core/threads/view.h"
#include "ide/documents/look/document_marks.h"
#include "ide/documents/opening.h"
#include "ide/options/trace_depth.h"
#include "ide/panes/text_pane.h"
#include "ide/session/session_window.h"
#include "ide/tracer/stopped_program.h"
#include "platform/windows/pump.h"
#include "platform/windows/window.h"
#include "runtime/settings/session_options.h"
#include "session/display/source_text.h"

#include <algorithm>
#include <ranges>
#include <unordered_map>

namespace zalvor {

namespace {

// The level must exist: the walk stops at it, and the result is indexed without a check.
si_level level_of(const apl_thread& thread, std::size_t nth) { // good until the next allocation
    return si_levels_of(thread, nth + 1)[nth];
}

// The calls of the latest suspension, down to the next one.
std::size_t count_traced(const apl_thread& thread) {
    if (!si_steppable_level(thread)) return 0;
    if (cfg_has_one_tracer()) return 1;
    const std::vector<si_level> levels = si_levels_of(thread);
    if (levels.empty()) return 0;
    // The search starts behind the latest level, so that the suspension being shown doesn't end
    // its own run of calls.
    const auto next = std::find_if(levels.begin() + 1, levels.end(), [](const si_level& one) { return one.suspended; });
    // At least one window is left to use, however many are open: with two fewer open than
    // most_windows the limit is 2, and with all of them open it is still 1.
    const std::size_t most = most_windows - std::min(most_windows - 1, ed_windows().size());
    return std::min(std::size_t(next - levels.begin()), most);
}

bool shows_calls_of(const document& one, const apl_thread& thread) {
    return one.role == window_role::trace && one.thread == thread.number;
}

// The tag may name a window that is gone or has another use, so role and thread are checked before
// it is believed.
document* window_of(const apl_thread& thread, const si_frame* level) {
    document* const shown = ed_window_by_id(int(si_level_tag(level)));
    return shown && shows_calls_of(*shown, thread) ? shown : nullptr;
}

// One whose call has ended can show another. What the user has changed in one stays.
document* free_window(const apl_thread& thread, std::size_t traced) {
    // Only the first `traced` levels keep their windows. With 1, the window of an older call is
    // free although that call still stands; with SIZE_MAX the whole stack counts.
    const std::vector<si_level> levels = si_levels_of(thread, traced);
    for (const auto& one : ed_windows()) {
        if (!shows_calls_of(*one, thread) || one->is_changed()) continue;
        const auto is_shown = [&](const si_level& level) { return window_of(thread, level.frame) == one.get(); };
        if (std::ranges::none_of(levels, is_shown)) return one.get();
    }
    return nullptr;
}

void show_function(document& shown, const si_level& level) {
    // Direct functions are seen in the definition that holds them.
    const temp_entry function{pock_share(si_function_of(dfn_home_frame(level.frame, true)))};
    // Stepping within one function ends here, so the text isn't loaded again for each line. A
    // window with a single line is loaded in any case.
    if (shown.record()->traced == function.value && shown.text.lines.count() > 1) return;
    pock_install(shown.record()->traced, function.value);
    if (symtab_entry* const own = tfn_own_name(function.value)) {
        shown.name = own->text();
        pock_install(shown.record()->home, own->owner ? own->owner : ns_current_place());
    } else {
        // A function without a name of its own has no owner to take the home from, so the current
        // place serves.
        shown.name.clear();
        pock_install(shown.record()->home, ns_current_place());
    }
    ed_load_value(shown, function);
    shown.colours = code_class::code;
    shown.locked = view_only::on_request;
    shown.text.can_grow = false;
    // The old number belonged to another text. If it stayed and happened to equal the new line,
    // ed_trace_show_frame_line would take that line for shown already.
    shown.execution_line = document_face::no_line;
    ed_load_markers(shown);
    ed_tell_faces(shown, [](document_face& face) { face.kind_changed(); });
}

bool has_windows() {
    return std::ranges::any_of(ed_windows(), [](const auto& one) { return one->role == window_role::trace; });
}

// ---- while the program runs on

std::unordered_map<thread_id, bool> ran_on; // threads whose windows have closed since; whether one had the focus

// Calls that somebody steps through stop again, and keep theirs.
std::vector<si_frame*> resumed_calls(const apl_thread& thread) {
    std::vector<si_frame*> resumed;
    for (const si_level& level : si_levels_of(thread)) {
        // Levels come latest first, so what has been gathered up to here are the calls above the
        // latest suspension.
        if (level.suspended) break;
        // One followed call is enough to keep the windows of the whole thread for now.
        if (si_is_followed(level.frame)) return {};
        resumed.push_back(level.frame);
    }
    return resumed;
}

bool user_is_in_log() { // where the document that he has left stays the current one
    const window_id pane = pane_with_last_focus();
    return pane != window_id::none && pane == swin_session_window();
}

void close_windows_of_resumed_calls() { // and of those that have ended since
    const exec_context aside;
    for (const apl_thread* const thread : thr_all()) {
        // Clearing the tags makes these windows free, and the loop below then finds them. With
        // nothing resumed the loop doesn't start, and the thread keeps its windows.
        const std::vector<si_frame*> resumed = resumed_calls(*thread);
        for (si_frame* const call : resumed)
            if (const document* const shown = window_of(*thread, call); shown && !shown->is_changed())
                si_set_level_tag(call, 0);
        while (document* const unused = resumed.empty() ? nullptr : free_window(*thread, SIZE_MAX)) {
            // The entry is made even when the value is false: its mere presence tells the next
            // event that windows were open. The test comes before the removal, while the window
            // can still be the current one.
            ran_on[thread->number] |= unused == ed_current_window() && !user_is_in_log();
            ed_remove_window(*unused);
        }
    }
}

// A function that was mended while its call stands: the call goes on with the new text.
bool shows_old_text(const document& shown) {
    const std::size_t nth = ed_trace_level_shown(shown);
    // A window that isn't locked is passed over, so the text in it isn't replaced under the user's
    // hands.
    if (nth == SIZE_MAX || shown.locked == 0) return false;
    const held function = si_function_of(level_of(*thr_find(shown.thread), nth).frame);
    if (!disp_has_lines(function)) return false;
    const std::vector<std::u32string> lines = disp_function_lines(function);
    const auto differs = [&](std::size_t line) { return lines[line] != shown.text.lines.text(int(line)); };
    // The counts are compared first, so the check line by line doesn't ask the window for a line
    // that it lacks.
    return std::ssize(lines) != shown.text.lines.count() ||
           std::ranges::any_of(std::views::iota(std::size_t(0), lines.size()), differs);
}

void show_new_texts() {
    const exec_context aside;
    // The ids are gathered first, since showing a text again may remove a window from the list
    // being walked.
    std::vector<int> old;
    for (const auto& one : ed_windows())
        if (one->role == window_role::trace && shows_old_text(*one)) old.push_back(one->id);
    for (const int id : old) ed_trace_show_again(*ed_window_by_id(id));
}

// Soon after a thread has begun to run: most stop again at once, and their windows are not to flicker.
void watch_program() {
    constexpr double soon = 0.3;
    static bool will_look = false;
    // Clock and listener are static: the first call sets both up, and later calls change nothing.
    static const window_id clock = os_create_window({}, [](message& m) {
        return m.handle([&](msg::timer& it) {
            os_kill_timer(m.to, it.id);
            will_look = false;
            close_windows_of_resumed_calls();
        });
    });
    static const notice_listener news(notice::threads | notice::name_fixed, [](unsigned raised) {
        if (raised & notice::name_fixed) show_new_texts();
        const bool may_run = raised & notice::threads && has_windows();
        // One look is pending at a time. Notices at 0 and 0.2 seconds lead to a single look at
        // 0.3, as the second doesn't start the timer again.
        if (may_run && !std::exchange(will_look, true)) os_set_timer(clock, 1, soon);
    });
}

// ----

document& show_level(const apl_thread& thread, std::size_t nth, std::size_t traced, bool takes_focus) {
    document* shown = window_of(thread, level_of(thread, nth).frame);
    if (!shown) shown = free_window(thread, traced);
    const bool is_new = !shown;
    if (is_new) {
        shown = &ed_add_window(window_role::trace);
        shown->thread = thread.number;
    }
    // From here on window_of finds this window for the call. The level is asked for again at each
    // use, because what loads or opens a window may allocate.
    si_set_level_tag(level_of(thread, nth).frame, unsigned(shown->id));
    // A changed window keeps its text and is only tied to the call.
    if (!shown->is_changed()) show_function(*shown, level_of(thread, nth));
    if (is_new && ed_show_window) ed_show_window(*shown, takes_focus);
    if (is_new) watch_program();
    ed_trace_show_frame_line(*shown);
    return *shown;
}

void close_free_windows(const apl_thread& thread, std::size_t traced) {
    while (document* const gone = free_window(thread, traced)) ed_remove_window(*gone);
}

void forget_ended_threads() { // others may get their numbers
    std::erase_if(ran_on, [](const auto& one) { return !thr_find(one.first); });
    const auto is_orphan = [](const auto& one) {
        return one->role == window_role::trace && !one->is_changed() && !thr_find(one->thread);
    };
    // Each removal changes the list, so the search begins again from its start.
    for (auto gone = std::ranges::find_if(ed_windows(), is_orphan); gone != ed_windows().end();
         gone = std::ranges::find_if(ed_windows(), is_orphan))
        ed_remove_window(**gone);
}

// Where each call has a window, whoever steps into one or out of it goes on in another.
void follow_steps(int from) {
    // With one window for the thread, the latest call has the window that the step came from, and
    // nothing has to come forward.
    document* const latest = ed_trace_window_of(thr_self());
    if (latest && latest->id != from) ed_tell_faces(*latest, [](document_face& face) { face.brought_forward(); });
}

// In the running thread, since this was last asked there. The expression of a trap may have failed in a function that
// it had suspended itself.
struct stops {
    bool is_new, are_fewer;
};
stops count_stops() {
    static std::unordered_map<thread_id, std::ptrdiff_t> counted;
    // The count covers the whole stack and is compared with the one of the previous line: from 1
    // to 2 there is a new stop, from 2 to 1 there are fewer. A thread that is asked for the first
    // time starts from 0.
    const std::ptrdiff_t now = std::ranges::count(si_levels_of(thr_self()), true, &si_level::suspended);
    const std::ptrdiff_t before = std::exchange(counted[thr_current_number()], now);
    return {si_has_suspended() || now > before, now < before};
}

// Why the running thread's windows open after a line, or show other calls.
enum class occasion { none, step, error, calls_have_changed };

occasion occasion_after_line(stops stopped, bool had_windows, bool has_run_on) {
    // A step comes before an error, so a step that ends in an error is still treated as a step.
    if (si_has_stopped()) return occasion::step;
    if (cfg_options.trace_on_error && stopped.is_new && trace_depth_check()) return occasion::error;
    // A level that the user has chosen stays until something has run, or has been given up.
    const bool has_changed = stopped.is_new || stopped.are_fewer || has_run_on || !ed_trace_window_of(thr_self());
    return had_windows && has_changed ? occasion::calls_have_changed : occasion::none;
}

bool wants_focus(occasion why, bool had_windows) {
    // For an error the option alone decides, whether or not windows were open.
    if (why == occasion::error) return cfg_options.focus_trace_on_error != 0;
    return why == occasion::step && !had_windows; // else the user is where he steps
}

} // namespace

std::size_t ed_trace_level_shown(const document& shown) {
    const si_frame* const frame = ed_traced_frame(shown);
    if (!frame) return SIZE_MAX;
    const std::vector<si_level> levels = si_levels_of(*thr_find(shown.thread));
    const auto at = std::ranges::find(levels, frame, &si_level::frame);
    return at == levels.end() ? SIZE_MAX : std::size_t(at - levels.begin());
}

void ed_trace_show_frame_line(document& shown) {
    const std::size_t nth = ed_trace_level_shown(shown);
    if (nth == SIZE_MAX) return;
    const si_level level = level_of(*thr_find(shown.thread), nth);
    const int own_line = si_is_behind_lines(level) ? 0 : int(level.line); // as whenever a call has only to be left
    const int line = std::min(own_line + shown.own_lines.first, shown.text.last_line());
    // An unchanged line leaves the cursor where the user has put it.
    if (shown.execution_line == line) return;
    shown.execution_line = line;
    ed_set_cursor(shown.text, {line, 0});
    ed_show_cursor(shown.text, true);
    ed_tell_faces(shown, [line](document_face& face) { face.execution_line(line); });
}

void ed_trace_show_again(document& shown) {
    // The record gives up its function first, so that show_function doesn't take the text for up
    // to date and return early.
    pock_release(shown.record()->traced);
    const std::size_t nth = ed_trace_level_shown(shown);
    if (nth == SIZE_MAX) return ed_remove_window(shown);
    show_function(shown, level_of(*thr_find(shown.thread), nth));
    ed_trace_show_frame_line(shown);
}

bool ed_open_trace_windows(whose_calls whose, bool takes_focus) {
    std::vector<apl_thread*> threads = whose == whose_calls::running_thread ? std::vector{&thr_self()} : thr_all();
    std::ranges::reverse(threads);
    bool any = false;
    for (const apl_thread* const thread : threads) {
        const std::size_t traced = count_traced(*thread);
        // A stop in one of the threads is enough for the result, even if the others have none.
        any |= traced != 0;
        // The innermost comes last, and so in front.
        for (std::size_t nth = traced; nth-- > 0;)
            show_level(*thread, nth, traced, takes_focus && nth == 0 && thread == &thr_self());
        // This comes after the levels have been shown, so that free windows are used again before
        // the rest are closed. With nothing traced, the thread's unchanged windows all go.
        close_free_windows(*thread, traced);
    }
    forget_ended_threads();
    return any;
}

void ed_trace_show_level(const apl_thread& thread, std::size_t nth) {
    // A level beyond the stack is ignored: level 2 needs three levels.
    if (nth >= si_levels_of(thread, nth + 1).size()) return;
    document* shown = window_of(thread, level_of(thread, nth).frame);
    if (!shown && cfg_has_one_tracer() && (shown = ed_trace_window_of(thread)) && !shown->is_changed()) {
        // The old call loses its tag before the new one gets it. With the id on both frames,
        // ed_trace_window_of would stop at whichever call is later.
        si_set_level_tag(ed_traced_frame(*shown), 0);
        si_set_level_tag(level_of(thread, nth).frame, unsigned(shown->id));
        show_function(*shown, level_of(thread, nth));
        ed_trace_show_frame_line(*shown);
    } else if (!shown) {
        // SIZE_MAX lets the windows of all levels count as taken, so none is pulled away from a
        // call that still stands.
        shown = &show_level(thread, nth, SIZE_MAX, true);
    }
    ed_tell_faces(*shown, [](document_face& face) { face.brought_forward(); });
}

document* ed_trace_window_of(const apl_thread& thread) {
    for (const si_level& level : si_levels_of(thread))
        if (document* const shown = window_of(thread, level.frame)) return shown;
    return nullptr;
}

void ed_trace_workspace_event(ws_event event) {
    if (!ed_show_window || event != ws_event::after_line) return;
    // Counted before the cases are told apart, since the next line is measured against this count.
    const stops stopped = count_stops();
    if (stopped.is_new) dbg_program_has_stopped();
    // Taking the entry out makes it work once: the next line starts without it.
    const auto ran = ran_on.extract(thr_current_number());
    const bool had_focus = ran && ran.mapped() && !err_is_interrupt(err_number()); // the user is where he interrupts
    const bool had_windows = has_windows() || ran;
    const occasion why = occasion_after_line(stopped, had_windows, !ran.empty());
    if (why == occasion::none) return forget_ended_threads();
    // Noted before windows are opened, because that may make another one current.
    const document* const current = why == occasion::step ? ed_current_window() : nullptr;
    const int stepped_in = current && shows_calls_of(*current, thr_self()) ? current->id : 0;
    ed_open_trace_windows(whose_calls::running_thread, had_focus || wants_focus(why, had_windows));
    if (stepped_in != 0) follow_steps(stepped_in);
}

} // namespace zalvor
