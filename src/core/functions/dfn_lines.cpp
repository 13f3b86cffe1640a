// Direct functions that stand in several lines of a definition: which line one is at, and how it gets to another.
#include "core/functions/dfn.h"
#include "core/functions/function.h"
#include "core/functions/siwalk.h"
#include "core/parse.h"
#include "core/statements.h"
#include "syntax/ctrl_match.h"
#include "syntax/keywords.h"

namespace zalvor {

namespace {

bool has_lines(held code) { return code.is(pocket_class::code); }

unsigned line_at(held code, word offset) { return exec_line_of_offset(code.as<code_pocket>(), offset); }

held function_of(si_frame* f) {
    if (f->frame_class() != frame_kind::context) return f;
    const bool is_call = f->entry_type() == entry::running || f->entry_type() == entry::suspended;
    return is_call ? static_cast<context_frame*>(f)->function : held{};
}

// Where a suspended one goes on: 0 when it's empty.
word place_to_resume(const dfn_frame* frame) { return frame->resume ? frame->resume : frame->body; }

} // namespace

own_lines tfn_own_lines(held function) {
    if (is_tfn(function)) return {0, function.as<function_object>()->lines()->line_count() - 1};
    if (!is_dfn(function) || !has_lines(function.as<dfn_frame>()->code)) return {};
    const auto direct = function.as<dfn_frame>();
    const auto bytes = direct->code.as<std::uint8_t>();
    const word closing = ctrl_closing_brace(bytes, unsigned(direct->body));
    return {line_at(direct->code, ctrl_link(bytes + closing)), line_at(direct->code, closing)};
}

unsigned dfn_line_at(const dfn_frame* frame, word offset) {
    if (!has_lines(frame->code)) return 0;
    const word at = frame->flags & dfn_frame::level ? place_to_resume(frame) : offset;
    return at ? line_at(frame->code, at) : 0;
}

bool dfn_same_definition(const dfn_frame* a, const dfn_frame* b) {
    return a->code == b->code && (has_lines(a->code) || dfn_same_outermost(a, b));
}

si_frame* dfn_home_frame(si_frame* frame, bool defining_function) {
    if (!is_dfn(frame)) return frame;
    const held code = static_cast<dfn_frame*>(frame)->code;
    si_frame* home = frame;
    for (si_frame* f = frame; f && f->frame_class() != frame_kind::bottom; f = f->below()) {
        if (!defining_function && si_begins_stack(f)) break;
        const held function = function_of(f);
        if (is_dfn(function)) {
            const auto dfn = function.as<dfn_frame>();
            if (f != frame && dfn->flags & dfn_frame::level) return home;
            if (dfn_same_definition(dfn, static_cast<dfn_frame*>(frame)))
                home = f;
            else if (dfn->kind_of() == dfn_frame::function)
                return home;
        } else if (function.is(pocket_class::function)) {
            return function.as<function_object>()->code == code && defining_function ? f : home;
        }
    }
    return home;
}

// The delimiters of a direct function are linked in a ring: the opening brace, the end of each statement, the closing
// brace. This goes round once from the end of the line. The last delimiter that comes right behind the opening brace or
// the end of another line is the one that ends the line's first statement.
word dfn_statement_offset(dfn_frame* frame, unsigned line) {
    if (!has_lines(frame->code)) return 0;
    code_pocket* const code = frame->code.as<code_pocket>();
    const word start = code->lines()[line].offset() - 1;
    word statement = 0, at = start;
    do {
        const std::uint8_t* const keyword = code->at(at);
        if (keyword[1] != token::control) return 0;
        const word next = ctrl_link(keyword);
        if (*keyword == control::open_brace || *keyword == control::line_end) statement = next;
        at = next;
    } while (at != start && at != 0);
    return at == start ? statement : 0;
}

action dfn_restart_frame() {
    dfn_frame* const frame = si_top<dfn_frame>();
    const word at = place_to_resume(frame);
    if (at == 0) {
        dfn_leave_frame();
        return action::act_check_result;
    }
    frame->flags &= ~word(dfn_frame::level);
    reg.code.share(frame->code);
    pock_release(reg.name_table);
    reg.name_table = pock_share(si_top<dfn_frame>()->names);
    token_pointer() = dfn_statement_before(at);
    return action::act_start_line;
}

action dfn_restart_at_line(std::int64_t line) {
    dfn_frame* const frame = si_top<dfn_frame>();
    const own_lines own = tfn_own_lines(si_function_of(frame));
    // →⎕LC goes on also in the first line, whose number is 0. A trap's →0 leaves.
    const bool is_typed = !(frame->type & suspended_by_session);
    if (is_typed && line == own.number_of(dfn_line_at(frame, place_to_resume(frame)))) return dfn_restart_frame();
    const bool exists = line > 0 && line <= own.last - own.first;
    if (const word statement = exists ? dfn_statement_offset(frame, own.first + unsigned(line)) : 0) {
        frame->resume = statement;
        return dfn_restart_frame();
    }
    dfn_leave_frame();
    return action::act_check_result;
}

} // namespace zalvor
