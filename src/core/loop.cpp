// The executor's loop. exec_main_loop turns errors into actions; exec_step does what an action asks and then reads
// tokens, from the right, until something must run that is not in this statement.
#include "classes/oo_ctors.h"
#include "codes/handlers.h"
#include "core/assign.h"
#include "core/cells/resolve.h"
#include "core/doors/bytecode.h"
#include "core/doors/callin.h"
#include "core/doors/detour.h"
#include "core/errors/passed_on.h"
#include "core/functions/dfn.h"
#include "core/idioms/idiom.h"
#include "core/parse.h"
#include "core/safepoint.h"
#include "core/statements.h"
#include "core/threads/lifetime.h"
#include "memory/heap/memory1.h"
#include "operators/op.h"
#include "runtime/syserror.h"
#include "session/io.h"
#include "spaces/space.h"
#include "spaces/sysvars/quadvar.h"
#include "syntax/keywords.h"

#include <cstring>
#include <utility>

namespace zalvor {

#ifdef ZALVOR_CHECKS
namespace {

// A transfer is an action on its way back to the loop. The routines that pass it on must leave all this as it is.
struct handed_over {
    held left, right, result, function, pending_function, top, space;
    const std::uint8_t* token;
    exec_modes modes;

    // The snapshot holds bare handles and takes no share, so it keeps nothing alive. A register
    // that gets another pocket with an equal value counts as changed.
    static handed_over now() {
        return {reg.left.value, reg.right.value,   reg.result.value, reg.function, reg.pending_function,
                reg.si_top,     reg.current_space, token_pointer(),  exec.modes};
    }
    // All bytes are compared, padding included, so a new field must leave no gap between its
    // neighbours.
    bool operator==(const handed_over& other) const { return std::memcmp(this, &other, sizeof other) == 0; }
} on_its_way;
// Set from the first report of a transfer until the loop has checked it or exec_forget_transfer is
// called.
bool transfer_under_way = false;

} // namespace

// One transfer may be reported by several routines on its way up. Only the first report takes the
// snapshot; a later one would record what had been disturbed in between.
action exec_watch_transfer(action go) {
    if (!std::exchange(transfer_under_way, true)) on_its_way = handed_over::now();
    return go;
}

void exec_forget_transfer() { transfer_under_way = false; }

// The flag is cleared whatever the outcome, so the next transfer starts with a snapshot of its
// own. With no transfer under way, nothing is compared.
static void check_transfer() {
    if (std::exchange(transfer_under_way, false) && !(on_its_way == handed_over::now()))
        fatal_syserror(syserror::transfer_disturbed);
}
#else
void exec_forget_transfer() {}
static void check_transfer() {}
#endif

namespace {

// The low byte stands on the right, where reading begins. With 1 at low_end[-1] and 44 at
// low_end[0] the result is 1×256+44, or 300.
unsigned two_bytes(const std::uint8_t* low_end) { return unsigned(low_end[-1]) << 8 | low_end[0]; }

void begin_statement() {
    exec.modes.result_expected = 1;
    exec.modes.deep_resolution = 0;
    exec.returned = no_function;
}

// When the top frame is a statement list already, the separator opens no second one. act_none from
// the last call lets exec_step go on to read_tokens.
action start_line() {
    // Each statement of a line with diamonds ends in a separator, the last one too, and lines are read from the right.
    if (*token_pointer() == token::separator && si_top()->frame_class() != frame_kind::statements) {
        si_open_statement_list();
        PASS_ON(si_run_next_statement());
    }
    // Nothing of the previous statement may be left here: with target still set, a name in this
    // line would be read as a place to assign to instead of a value.
    pock_release(reg.function);
    exec.modes.target = 0;
    exec.modes.function_expression = no_function;
    begin_statement();
    return bc_run_statement();
}

// Triggers and destructors that wait for the end of a line. Those that can't even begin, for want of room, leave the
// user a line in which to make some.
bool deferred_wait_for_line = false;

// The user has given a line, so deferred work may be tried again when it ends. Reading starts at
// the last token: with 10 items, at offset 9.
action run_prepared_line() {
    deferred_wait_for_line = false;
    token_pointer() = reg.code->data() + reg.code->item_count() - 1;
    exec.modes.statement_value = si_top()->entry_type() == entry::evaluated_input;
    return action::act_start_line;
}

// For answers that come outside the loop of read_tokens. A state that is neither a value nor a
// function gives act_none, and so reading goes on.
action take_token_state(answer<token_state> read) {
    if (read.go != action::act_none) return read.go;
    if (read.value == token_state::value) return exec_take_value();
    if (read.value == token_state::function || read.value == token_state::monadic_operator) return exec_meet_function();
    return action::act_none;
}

// A value that was fetched by a transfer arrives here. If a dotted reference is on top, the value
// belongs to that, not to the statement. An empty result adds nothing, and reading goes on.
action value_ready() {
    exec.modes.current_single = 1;
    if (si_top()->is(entry::dotted)) return take_token_state(exec_dotted_reference(dotted_step::resume));
    return reg.result.empty() ? action::act_none : exec_take_value();
}

action display_result() {
    // The traversal is given act_display_result to continue with, so after a transfer this
    // function is entered again from its start.
    if (exec_cells_abound()) PASS_ON(idx_traverse_slot_value(reg.result, action::act_display_result));
    reg.right.take(reg.result);
    PASS_ON(io_display_value());
    reg.right.release();
    return exec_immediate_loop();
}

// What is run here comes back through act_return_to_session, so return_to_session looks again for
// more that waits. If starting it throws, the flag left behind makes the next return go to the
// prompt instead of trying the same thing again without end.
action run_deferred_before_prompt() {
    const ws_reserve room;
    exec.running = ws_interrupts_armed = true;
    exec.returned = no_function;
    deferred_wait_for_line = true; // and stays so if the next call throws
    const action next = exec_run_deferred(action::act_return_to_session);
    deferred_wait_for_line = false;
    return next;
}

// A line has ended, well or badly. Native code that waits for it gets the error, unless the user may look first.
action return_to_session() {
    // A session task other than reading a line is done once: the exchange puts read_line back
    // before the task starts.
    if (exec.at_session != session_task::read_line)
        return exec_immediate_loop(std::exchange(exec.at_session, session_task::read_line));
    const call_options* const call = exec_native_call();
    if (call) {
        // Even when the user may look first, the error goes to the native caller once the stack is
        // cut back to that call's own frame, since then nothing suspended is left to look at.
        const bool user_is_asked = call->may_suspend || si_context_kind(si_top()) == context_kind::evaluated_input;
        if (!user_is_asked || si_is_native_call_frame(si_top())) return exec_leave_native_call(err_number());
    } else {
        thr_leave_what_nobody_sees();
    }
    // This comes before the end of the thread is considered, so that triggers and destructors
    // which still wait get their turn first.
    if ((reg.pending_destructors || reg.pending_triggers || rt_attention.deferred) && !deferred_wait_for_line)
        PASS_ON(run_deferred_before_prompt());
    if (!call) PASS_ON(thr_end_if_unwound());
    return exec_immediate_loop();
}

// A value goes on to what waits for it: an operator's frame, or the statement.
action deliver_result() {
    // An operator such as each may need many results, so its frame takes this one before the
    // statement sees it. Otherwise the result becomes the right argument of what is still to be
    // read, and act_none lets reading go on.
    if (exec_operator_frame_on_top()) return action::act_resume_operator;
    exec_result_to_right();
    return action::act_none;
}

// As a target the answer is the variable's own entry from the table of system names, so that the
// assignment can change it. Otherwise it is the present value.
answer<token_state> system_variable(unsigned code) {
    if (exec.modes.target) return exec_value(pock_share(reg.system_names.as<pocket_list>()->begin()[code]));
    return exec_value(sysfn_sysvar_value(code));
}

answer<token_state> quad(unsigned code) {
    if (exec.modes.target) return system_variable(code);
    if (code == sysvar::quad) return si_evaluated_input();
    io_read_character_input();
    return token_state::value;
}

// ⍎ runs statements of its own: what these assign is no name of the direct function around it. `level` marks a
// suspended function: lines that are typed then aren't its own either.
bool statement_is_in_dfn() {
    // The walk goes down to the nearest direct function, but not past a context frame or the
    // beginning of the stack. If it stops at one of those, the answer is false.
    const si_frame* frame = si_top();
    while (!is_dfn(frame) && !si_begins_stack(frame) && frame->frame_class() != frame_kind::context)
        frame = frame->below();
    return is_dfn(frame) && !(static_cast<const dfn_frame*>(frame)->flags & dfn_frame::level);
}

// In a direct function the names to the left of ← become local, so their old values are used first.
answer<token_state> assignment_arrow() {
    // In a←1+2 the arrow finds 1 in left, + in function and 2 in right. The sum is made now, and 3
    // goes to left as the value to assign. Without a left argument, the function is left alone if
    // the arrow is itself an operand.
    if (statement_is_in_dfn() && !exec_is_behind_dot()) {
        const bool has_arguments = !reg.function.empty() && !reg.right.empty();
        if (has_arguments && !(reg.left.empty() && exec_arrow_is_operand())) {
            // Noted before exec_finish_pending works on the registers, because exec_own_result
            // must still be told which function gave the result.
            const word applied = reg.function.bits;
            PASS_ON(exec_finish_pending());
            exec_own_result(applied);
            reg.left.take(reg.result);
        }
        dfn_localise_assigned();
    }
    return exec_function(token::assign);
}

answer<token_state> branch_arrow() {
    // Only an arrow that is the whole statement leaves the suspension. With anything in a
    // register, as in →5, or anything still to its left, it is an ordinary branch.
    if (reg.function.empty() && reg.left.empty() && reg.right.empty() && exec_at_statement_start(token_pointer()))
        return exec_leave_suspension();
    return exec_function(token::branch);
}

// The names in (a b)←1 2 are targets like a single name, so the mode is carried into the group,
// unless the group ends in an operand. It is worked out before the frame is pushed and set again
// afterwards.
answer<token_state> open_parenthesised() { // read from the right: the closing one comes first
    if (exec.modes.function_expression) exec_misplaced_token();
    const bool target = exec.modes.target && !exec_group_ends_in_operand();
    si_push_arg_frame(group::parenthesis);
    // Reading has already stepped past the parenthesis, so its offset is one more: with the
    // pointer at 6, the parenthesis is at 7.
    si_top<argument_frame>()->bracket = token_pointer() + 1 - code_start();
    exec.modes.target = target;
    return token_state::next;
}

answer<token_state> open_bracketed() {
    if (exec.modes.function_expression) exec_misplaced_token();
    si_push_arg_frame(group::bracket);
    si_top<argument_frame>()->bracket = token_pointer() + 1 - code_start();
    // An index is always read for its value: in a[i]←5 only a is assigned to, not i.
    exec.modes.target = 0;
    return token_state::next;
}

// The constant stays in the name table's entry and the register takes a share of it, so running a
// line again does not build its constants anew.
answer<token_state> literal(unsigned index, bool single) {
    const held entry = (*reg.name_table.as<pocket_list>())[index];
    exec.modes.current_single = single;
    reg.result.share(entry.as<symtab_entry>()->value);
    return token_state::value;
}

// A token whose index did not fit one byte: its full index stands to its right.
answer<token_state> extended_token() {
    // From left to right stand the token's own short index, where it has one, then its code, the
    // high byte, the low byte and the extension. With the low byte at offset 20, the code is at
    // 18, and for a constant the short index at 17 is skipped.
    std::uint8_t*& next = token_pointer();
    std::uint8_t* const operand = next;
    const unsigned index = two_bytes(next);
    next -= 2;
    switch (const std::uint8_t code = *next--) {
    case token::first_name: return exec_eval_name(exec_name_entry(index), true);
    case token::numeric_vector:
    case token::constant: --next; return literal(index, code == token::constant);
    case token::comment_blanks: --next; return token_state::next;
    case token::block: next -= index + 1; return token_state::next;
    default: // only code that came from outside has others
        // The pointer goes back to where it stood on entry, so the error is placed at the
        // extension token and not somewhere inside it.
        next = operand;
        exec_syntax_error_here();
    }
}

// This relies on the declarations' codes being contiguous, from access to end_section. A code
// added within that range becomes a declaration.
bool is_declaration(unsigned code) { return code >= control::access && code <= control::end_section; }
// Asked only about declarations. Those not listed here are accepted, so a new one that can't stand
// in a function needs a case.
bool may_stand_in_function(unsigned code) {
    switch (code) {
    case control::implements: return oo_may_implement();
    case control::require:
    case control::class_:
    case control::interface:
    case control::namespace_:
    case control::property:
    case control::include:
    case control::using_: return false;
    default: return true;
    }
}

// Going left from the code stand the link's low byte, its high byte and the depth, four bytes in
// all. Bytes 2, 1, 44 before the code mean depth 2 and link 300.
answer<token_state> control_token() {
    const std::uint8_t* next = token_pointer();
    const unsigned code = next[0], link = unsigned(next[-2]) << 8 | next[-1];
    // The pointer has not been moved when dfn_control_token gets these, unlike the declarations
    // and the other keywords below.
    if (code >= control::open_brace && code <= control::line_end) {
        if (link == 0) exec_syntax_error_here();
        return dfn_control_token(code, link);
    }
    if (is_declaration(code)) { // it did its work when the function was fixed
        if (!may_stand_in_function(code)) exec_misplaced_token();
        token_pointer() -= 4;
        if (code == control::implements) PASS_ON(oo_call_base_constructor());
        return token_state::next;
    }
    // What stands to the right of the keyword is its argument and must be complete first. The
    // pointer still stands just left of the token's first byte, so that after a transfer the token
    // can be read again.
    PASS_ON(exec_finish_phrase());
    const unsigned depth = token_pointer()[-3];
    reg.right.take(reg.result);
    // Noted before the pointer moves by four, so that an error in the keyword's work is placed at
    // the keyword.
    exec.statement_offset = token_pointer() + 1 - code_start();
    token_pointer() -= 4;
    PASS_ON(ctrl_execute(code, link, depth));
    if (code == control::in || code == control::in_each) exec.modes.target = 1; // the names before :In get values
    return token_state::next;
}

} // namespace

// What each token does. In translated code that is for bytecode/translation/bc_phrase.cpp to say.
answer<token_state> exec_read_token() {
    // The pointer stands on the next unread byte. A token's code comes first and its operand bytes
    // follow to the left, so each case must take exactly its own bytes, or the next read begins in
    // the middle of a token.
    std::uint8_t*& next = token_pointer();
    const std::uint8_t code = *next--;
    switch (code) {
    // The index is part of the code itself: first_name+5 means index 5. Indexes too large for that
    // come through token::extension.
    case token::first_name... 255: return exec_name_token(code - token::first_name);
    case token::numeric_vector: return literal(*next--, false);
    case token::constant: return literal(*next--, true);

    case token::plus... token::circle:
    case token::tilde... token::not_equal:
    case token::depth... token::squad:
    case token::slash... token::backslash_first:
    case token::nest:
    case token::left_tack:
    case token::right_tack:
    case token::where: return exec_function(code);
    case token::system_function: return exec_function(system_function_code(*next--));

    case token::each:
    case token::spawn:
    case token::commute:
    case token::ibeam:
    // A fresh cell for each use, since the operand is stored in it.
    case token::key: reg.pending_function = op_new_code_cell(held::immediate(code)); return token_state::function;
    case token::power_operator:
    case token::over:
    case token::rank_operator:
    case token::at:
    case token::stencil:
    case token::product_dot: reg.pending_function = held::immediate(code); return exec_bind_dyadic_operator();
    case token::variant: reg.pending_function = held::immediate(variant_operator); return exec_bind_dyadic_operator();
    case token::system_operator:
        reg.pending_function = held::immediate(first_system_operator + *next--);
        return exec_bind_dyadic_operator();
    case token::jot: return exec_bind_jot();

    case token::assign: return assignment_arrow();
    case token::branch: return branch_arrow();
    case token::special_name: return exec_special_name(special(*next--));
    case token::system_variable: return system_variable(*next--);
    case token::niladic_name: return exec_niladic_name(*next--);
    case token::quad: return quad(sysvar::quad);
    case token::quote_quad: return quad(sysvar::quote_quad);
    case token::zilde: return exec_value(pock_empty_numeric());
    case token::root_space: return exec_value(pock_share(reg.root_space));
    case token::parent_space: return exec_value(exec_parent_space());

    case token::close_parenthesis: return open_parenthesised();
    case token::open_parenthesis: return exec_close_group();
    case token::close_bracket: return open_bracketed();
    case token::semicolon: return exec_index_item();
    case token::open_bracket: return exec_bracket_start();

    case token::line_start:
        // The start of a line ends a direct function's statement just as a diamond does, with
        // `resume` as the link. A suspended one is excluded, as the line was then typed by the
        // user.
        if (is_dfn(reg.si_top) && !(si_top<dfn_frame>()->flags & dfn_frame::level))
            return dfn_control_token(control::diamond, si_top<dfn_frame>()->resume);
        [[fallthrough]];
    case token::separator:
    case token::label_end: return exec_end_of_statement();
    case token::control: return control_token();
    case token::reference_end: return exec_dotted_reference(dotted_step::begin);
    case token::reference_dot: return exec_dotted_reference(dotted_step::after_function);
    case token::extension: return extended_token();

    case token::idiom: return exec_idiom();
    case token::comment:
    case token::keyword_text: next -= 2; return token_state::next;
    case token::comment_blanks: --next; return token_state::next;
    case token::opaque:
    // The length stands left of the code. For a length of 5 the pointer moves by 6: the five bytes
    // and the length itself.
    case token::block: next -= *next + 1; return token_state::next;
    case token::unrecognised: exec_syntax_error_here();
    case token::reserved_pair:
    case token::optional_open:
    case token::optional_close: exec_misplaced_token();
    default: exec_syntax_error_here(); // only code that came from outside has others
    }
}

namespace {

// Reads the statement on. Only a transfer ends this.
action read_tokens() {
    for (;;) {
        // Deferred work starts only between tokens, where the registers are consistent and
        // act_next_token is enough to take the statement up again.
        if (rt_attention.deferred) [[unlikely]]
            PASS_ON(exec_run_deferred(action::act_next_token));
        const answer<token_state> read = exec_read_token();
        if (read.go != action::act_none) [[unlikely]]
            return read.go;
        switch (read.value) {
        case token_state::value: PASS_ON(exec_take_value()); break;
        case token_state::function:
        case token_state::monadic_operator: PASS_ON(exec_meet_function()); break;
        default: break;
        }
    }
}

// A case that breaks has left the statement ready for its next token. A case that returns gives
// the loop another action, and the statement is not read on in this step.
action exec_step(action next) {
    switch (next) {
    case action::act_next_token: break;
    case action::act_value_ready:
        exec_check_result_given();
        PASS_ON(value_ready());
        break;
    case action::act_apply_pending: PASS_ON(exec_meet_function()); break;
    case action::act_result_given:
    case action::act_check_result:
        exec_check_result_given();
        PASS_ON(deliver_result());
        break;
    case action::act_resume_operator: {
        const action go = op_dispatch_derived();
        // act_none means that the work was done without a transfer and its result is in the
        // register. It is then delivered in a step of its own, like the result of a called
        // function.
        return go == action::act_none ? action::act_check_result : go;
    }
    case action::act_apply_code_cell:
    case action::act_apply_then_resume: {
        const action go = exec_apply_from_loop();
        return go == action::act_none ? action::act_check_result : go;
    }
    case action::act_run_bytecode: return bc_start();
    case action::act_resume_bytecode: return bc_resume();
    case action::act_call_function: return exec_call_function();
    case action::act_start_frame_call: return exec_call_value();
    case action::act_resume_value_walk: return idx_resume_value_walk();
    case action::act_resume_left_value:
    case action::act_resume_result_value: PASS_ON(exec_join_values()); break;

    case action::act_dotted_resume: PASS_ON(take_token_state(exec_dotted_reference(dotted_step::resume))); break;

    case action::act_run_line: return si_function_step(line_step::run_line);

    // An error that was passed on as an action, without a throw, ends up in the same handler as a
    // thrown one.
    case action::act_handle_error: return err_handle_any(err_passed_on());
    case action::act_save_ws:
    case action::act_sysfn_load:
    case action::act_clear_ws: return wsfile_run_action(next);
    case action::act_return_to_session:
    case action::act_top_level: return return_to_session();
    case action::act_next_thread: return thr_block_and_switch();
    case action::act_run_prepared_line: return run_prepared_line();
    case action::act_display_result: return display_result();

    case action::act_start_line: PASS_ON(start_line()); break;
    default: err_signal(err::nonce);
    }
    return read_tokens();
}

} // namespace

// The inner loop stays within one try block until something is thrown. The handler's action then
// replaces the one that failed, and the outer loop enters the block again. What err_handle_any
// itself throws is not caught here.
void exec_main_loop(action next) {
    while (next != action::act_leave_loop) {
        try {
            do {
                next = exec_step(next);
                check_transfer();
            } while (next != action::act_leave_loop);
        } catch (apl_error& error) {
            next = err_handle_any(std::move(error));
        } catch (...) {
            next = err_handle_any(err_from_exception());
        }
        check_transfer();
    }
}

} // namespace zalvor
