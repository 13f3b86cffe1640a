/*
 * Lets suspended code go on by single steps. A request waits in a thread's next_step until that
 * thread itself takes it, and taking it turns it into marks: a bit in the frame of a level that is
 * to stop, and trace_into in the modes for functions still to be called. A called function gets
 * its bit from the modes that its caller saved. One switch for all threads, si_stepping, sums
 * these marks up, so it has to be worked out again after a step has changed them and before code
 * runs on.
 */
#include "core/functions/stepping.h"

#include "core/doors/bytecode.h"
#include "core/exec.h"
#include "core/functions/dfn.h"
#include "core/statements.h"
#include "core/threads/focus.h"
#include "core/threads/view.h"
#include "memory/heap/memory1.h"
#include "runtime/settings/session_options.h"

#include <cstdlib>

namespace zalvor {

namespace {

// A debug setting: what is typed goes step by step through all that it calls, and nobody is asked.
const bool always_steps = std::getenv("ZALVOR_STEP") != nullptr;

bool next_line_is_followed = false, has_stopped = false;

// A tag takes the low 8 bits of tracer in a defined function's frame, but bits 8 to 15 of flags in
// a direct one's: tag 5 is stored there as 0x500.
constexpr word tag_mask = most_level_tag;
constexpr unsigned direct_tag_shift = 8;

void follow(si_frame* level, bool on) {
    if (is_dfn(level)) {
        word& flags = static_cast<dfn_frame*>(level)->flags;
        flags = on ? flags | dfn_frame::followed : flags & ~word(dfn_frame::followed);
    } else {
        word& tracer = static_cast<context_frame*>(level)->tracer;
        tracer = on ? tracer | context_frame::followed : tracer & ~word(context_frame::followed);
    }
}

// Translated code would not stop.
void watch_levels(bool on) {
    // The count moves only when the switch does, so that repeated calls stay balanced: on, on, off
    // adds 1, 0 and -1.
    if (on != bool(si_stepping)) bc_watchers += on ? 1 : -1;
    si_stepping = on;
}

bool may_be_followed(const si_frame* level) {
    if (is_dfn(level))
        return !(static_cast<const dfn_frame*>(level)->flags & (dfn_frame::builtin | dfn_frame::runs_bytecode));
    const auto call = static_cast<const context_frame*>(level);
    constexpr auto closed = function_object::never_suspended | function_object::hidden;
    return !call->runs_bytecode && !(call->function.as<function_object>()->lock() & closed);
}

// What a frame keeps here are the modes of the statement that made the call, not those of the
// function that runs in it. Null for a frame that keeps none.
exec_modes* saved_modes(si_frame* f) {
    if (is_dfn(f)) return &static_cast<dfn_frame*>(f)->caller_modes;
    if (f->frame_class() == frame_kind::context) return &static_cast<context_frame*>(f)->modes;
    return f->frame_class() == frame_kind::arguments ? &static_cast<argument_frame*>(f)->modes : nullptr;
}

// What the caller's statement has still to call doesn't stop either.
void leave_statement_of_caller(si_frame* level) {
    // Clears trace_into in each frame from this level down to the next one, then marks that next
    // level. The walk ends where the thread's stack begins, so a parent thread's level gets no
    // mark.
    for (si_frame* f = level; f && !si_begins_stack(f); f = f->below()) {
        if (f != level && si_is_level(f)) return follow(f, true);
        if (exec_modes* const modes = saved_modes(f)) modes->trace_into = 0;
    }
}

void follow_none(si_frame* from) {
    for (si_frame* f = from; f; f = f->below()) {
        if (si_is_level(f)) follow(f, false);
        if (exec_modes* const modes = saved_modes(f)) modes->trace_into = 0;
    }
}

// All threads count, because si_stepping is shared: one thread that has finished its steps must
// not switch off another's.
bool any_level_is_followed() { // of any thread
    for (const apl_thread* thread : thr_all())
        for (const si_frame* f = thr_top(*thread); f; f = f->below())
            if (si_is_level(f) && si_is_followed(f)) return true;
    return false;
}

void look_whether_anybody_steps() {
    watch_levels(always_steps || next_line_is_followed || exec.modes.trace_into || any_level_is_followed());
}

} // namespace

// Has to be defined below always_steps, since initialization within a file follows the order of
// definition.
unsigned si_stepping = always_steps; // bc_watchers begins with 1 then, too

// Another thread must be in the suspended state; the running one waits when exec.running is off.
// Only the top frame is looked at, so a suspended level further down doesn't count.
si_frame* si_steppable_level(const apl_thread& thread) {
    si_frame* const top = thr_top(thread);
    const bool waits = thread.state() == thread_state::suspended || (&thread == &thr_self() && !exec.running);
    return waits && si_is_level(top) && si_is_suspended(top) ? top : nullptr;
}

// The request is stored before the thread is woken, so that it is there when the thread looks for
// it.
void si_ask_step(apl_thread& thread, step how) {
    thread.next_step = how;
    thr_wake(thread);
}

bool si_step_is_asked() { return thr_self().next_step.has_value(); }

action si_take_step() {
    // Needs a request to be there, as si_step_is_asked tells. It is used up even if there turns
    // out to be no level to go on with.
    const step how = *std::exchange(thr_self().next_step, {});
    si_frame* const level = si_steppable_level(thr_self());
    if (!level) return action::act_return_to_session;
    // `out` and `on` take the mark off this level; with `out` the caller's level gets one instead.
    follow(level, how == step::over || how == step::into);
    if (how == step::out) leave_statement_of_caller(level);
    if (how == step::on) {
        follow_none(level);
        thr_unpause_after_error();
    }
    exec.modes.trace_into = how == step::into;
    // Reads the marks and trace_into, so it comes after both have been set.
    look_whether_anybody_steps();
    exec.running = true;
    ws_interrupts_armed = !thr_self().has(thread_flag::masks_interrupts);
    thr_line_was_read();
    if (is_dfn(si_top())) return dfn_restart_frame();
    const auto call = si_top<context_frame>();
    call->set_entry_type(entry::running);
    si_restore_frame_space(call);
    return si_function_step(line_step::restart);
}

void si_follow_next_line() {
    next_line_is_followed = true;
    watch_levels(true);
}

// The exchange stands first so that the flag is used up even when always_steps would decide alone.
void si_start_followed_line() { exec.modes.trace_into = std::exchange(next_line_is_followed, false) || always_steps; }
void si_forget_followed_line() { next_line_is_followed = false; }
void si_end_steps() { look_whether_anybody_steps(); }

unsigned si_level_tag(const si_frame* level) {
    if (is_dfn(level)) return static_cast<const dfn_frame*>(level)->flags >> direct_tag_shift & tag_mask;
    return static_cast<const context_frame*>(level)->tracer & tag_mask;
}

// The tag must not exceed most_level_tag: it isn't masked, and higher bits would change their
// neighbours in the word.
void si_set_level_tag(si_frame* level, unsigned tag) {
    const unsigned shift = is_dfn(level) ? direct_tag_shift : 0;
    word& place = is_dfn(level) ? static_cast<dfn_frame*>(level)->flags : static_cast<context_frame*>(level)->tracer;
    place = (place & ~(tag_mask << shift)) | word(tag) << shift;
}

void si_forget_steps() {
    for (si_frame* f = si_top(); f; f = f->below()) {
        if (!si_is_level(f)) continue;
        si_set_level_tag(f, 0);
        follow(f, false);
    }
}

void si_enter_followed_level() {
    // The new level's own calls must not inherit the wish to step into; the caller's setting is
    // still in the frame, where the next line reads it.
    exec.modes.trace_into = 0;
    const bool is_entered = saved_modes(si_top())->trace_into; // by the statement that calls it
    follow(si_top(), is_entered && may_be_followed(si_top()));
}

bool si_is_followed(const si_frame* level) {
    if (is_dfn(level)) return static_cast<const dfn_frame*>(level)->flags & dfn_frame::followed;
    return static_cast<const context_frame*>(level)->tracer & context_frame::followed;
}

bool si_is_passed_over(code_pocket* code, unsigned line) {
    const code_pocket::line row = code->lines()[line];
    constexpr std::uint32_t marks = code_pocket::line::stop | code_pocket::line::trace | code_pocket::line::monitor;
    if (cfg_options.skip_lines == 0 || row.bits & marks) return false;
    if (row.bits & code_pocket::line::no_statement) return cfg_options.skip_lines & skip_flag::declarations;
    // Tokens are walked from the line's last one backwards. If only comments lie before the line's
    // start, `last` has moved and the option for comments decides; if it hasn't moved, the line is
    // empty.
    const std::uint8_t* last = code->at(row.offset());
    if (*last == token::control && last[-1] == control::line_end) last -= tok_token_bytes(last); // within braces
    const std::uint8_t* const end = last;
    while (*last == token::comment || *last == token::comment_blanks || *last == token::extension)
        last -= tok_token_bytes(last);
    return *last == token::line_start &&
           cfg_options.skip_lines & (last == end ? skip_flag::empty : skip_flag::comments);
}

bool si_has_stopped() { return std::exchange(has_stopped, false); }

// The stop is an error. That takes a direct function within one line off the stack, unless it is marked as suspended.
void si_stop_for_step() {
    // Everything is set before err_signal, which doesn't come back.
    has_stopped = true;
    if (always_steps) thr_self().next_step = step::into;
    if (is_dfn(si_top())) si_top<dfn_frame>()->flags |= dfn_frame::level;
    err_signal(err::step_stop);
}

void thr_resume_all() {
    for (apl_thread* thread : thr_all()) {
        thr_set_paused(*thread, false);
        if (si_steppable_level(*thread)) si_ask_step(*thread, step::on);
    }
}

} // namespace zalvor
