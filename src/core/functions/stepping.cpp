#include "core/functions/stepping.h"

#include "core/bytecode/bytecode.h"
#include "core/errors/unwind.h"
#include "core/exec.h"
#include "core/functions/dfn.h"
#include "core/statements.h"
#include "core/threads/focus.h"
#include "memory/heap/memory1.h"

#include <optional>

namespace zalvor {

unsigned si_stepping = 0;

namespace {

std::optional<step> asked;
bool next_line_is_followed = false, has_stopped = false;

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
    if (on != bool(si_stepping)) bc_watchers += on ? 1 : -1;
    si_stepping = on;
}

bool may_be_followed(si_frame* level) {
    if (is_dfn(level))
        return si_is_users_function(level) && !(static_cast<dfn_frame*>(level)->flags & dfn_frame::builtin);
    constexpr auto closed = function_object::never_suspended | function_object::hidden;
    return !(static_cast<context_frame*>(level)->function.as<function_object>()->lock() & closed);
}

exec_modes* saved_modes(si_frame* f) {
    if (is_dfn(f)) return &static_cast<dfn_frame*>(f)->caller_modes;
    if (f->frame_class() == frame_kind::context) return &static_cast<context_frame*>(f)->modes;
    return f->frame_class() == frame_kind::arguments ? &static_cast<argument_frame*>(f)->modes : nullptr;
}

// What the caller's statement has still to call doesn't stop either.
void leave_statement_of_caller(si_frame* level) {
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

} // namespace

bool si_frame_can_step(const si_frame* level) {
    return level == si_top() && si_is_level(level) && si_is_suspended(level);
}

void si_ask_step(step how) { asked = how; }
bool si_step_is_asked() { return asked.has_value(); }

action si_take_step() {
    const step how = *std::exchange(asked, {});
    watch_levels(how != step::on);
    if (!si_frame_can_step(si_top())) return action::act_return_to_session;
    follow(si_top(), how == step::over || how == step::into);
    if (how == step::out) leave_statement_of_caller(si_top());
    if (how == step::on) follow_none(si_top());
    exec.modes.trace_into = how == step::into;
    exec.running = true;
    ws_interrupts_armed = !thr_self().has(thread_flag::masks_interrupts);
    thr_line_was_read();
    if (is_dfn(si_top())) return dfn_restart_frame();
    const auto level = si_top<context_frame>();
    level->set_entry_type(entry::running);
    si_restore_frame_space(level);
    return si_function_step(line_step::restart);
}

void si_follow_next_line() {
    next_line_is_followed = true;
    watch_levels(true);
}

void si_start_followed_line() { exec.modes.trace_into = std::exchange(next_line_is_followed, false); }

void si_end_steps() {
    if (!next_line_is_followed && si_top()->frame_class() == frame_kind::bottom && thr_all().size() == 1)
        watch_levels(false);
}

unsigned si_level_tag(const si_frame* level) {
    if (is_dfn(level)) return static_cast<const dfn_frame*>(level)->flags >> direct_tag_shift & tag_mask;
    return static_cast<const context_frame*>(level)->tracer & tag_mask;
}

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
    exec.modes.trace_into = 0;
    const bool is_entered = saved_modes(si_top())->trace_into; // by the statement that calls it
    follow(si_top(), is_entered && may_be_followed(si_top()));
}

bool si_is_followed(const si_frame* level) {
    if (is_dfn(level)) return static_cast<const dfn_frame*>(level)->flags & dfn_frame::followed;
    return static_cast<const context_frame*>(level)->tracer & context_frame::followed;
}

bool si_has_stopped() { return std::exchange(has_stopped, false); }

void si_stop_for_step() {
    has_stopped = true;
    err_signal(err::step_stop);
}

} // namespace zalvor
