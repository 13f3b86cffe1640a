/*
 * Carries out the keywords of control structures. ctrl_execute picks a step from the keyword and
 * the one it links to, and run does it: act_none goes on with the next token, while other actions
 * jump, branch or wait. The value beside a keyword comes in reg.right, and must be used up or
 * released before a jump. What a structure has to remember is in a frame of the running function,
 * found by nesting depth. As jumps can enter and leave structures anywhere, steps look for their
 * frame first, which also drops deeper ones.
 */
#include "core/structures/ctrl.h"

#include "codes/handlers.h"
#include "codes/messages/general_messages.h"
#include "codes/messages/object_messages.h"
#include "core/exec.h"
#include "core/structures/ctrl_frames.h"
#include "core/structures/ctrl_jumps.h"
#include "core/structures/ctrl_loops.h"
#include "core/structures/ctrl_statement.h"
#include "core/structures/ctrl_steps.h"
#include "core/structures/ctrl_traps.h"
#include "core/threads/hold.h"
#include "core/watch/aplmon.h"
#include "memory/values/pockutil.h"
#include "spaces/doors/net_doors.h"
#include "spaces/space.h"

namespace zalvor {

namespace {

// A keyword links to another one of its structure, mostly the next: see syntax/ctrl_match.h. Lines are read from the
// right, and that of an :ElseIf or a :Case has a clause_end at its right end: there the clause above ends.
using enum control::keyword;
using control::clause_end;

// ctrl_test runs for conditional routes alone, and empties reg.right before the jump. With a route
// that jumps when false, a 0 jumps, since false equals false, and a 1 goes on.
action follow(ctrl_route route) {
    if (route.is == ctrl_route::kind::nothing) return action::act_none;
    const bool jumps =
        route.is == ctrl_route::kind::jump || ctrl_test() == (route.is == ctrl_route::kind::jump_when_true);
    return jumps ? ctrl_go_to(route.to) : action::act_none;
}

// There may be no frame of this depth, when a jump has led into the structure past its opener;
// then nothing is popped.
void end_structure(unsigned depth) {
    no_value();
    if (ctrl_structure_of(depth)) ctrl_pop_frame();
}

// :Select keeps its value.
action begin_select(word link, unsigned depth) {
    need_value();
    ctrl_keep_value(reg.right, link, depth);
    return keyword_at(link) == else_ ? ctrl_jump_past(link) : ctrl_enter_clause(link);
}

// The links lead on to the closing keyword and from there back to the opener, so when the loop
// stops, last is the closing keyword and at the opener. Starting from an :Else, that gives :EndIf
// and :If, and the jump goes past :EndIf.
action leave_clause(word at, unsigned depth) {
    word last = at;
    while (!is_opener(keyword_at(at))) {
        last = at;
        at = link_at(at);
    }
    if (keyword_at(at) == trap) ctrl_end_traps(depth);
    if (keyword_at(at) != if_ && ctrl_structure_of(depth)) ctrl_pop_frame(); // :If keeps nothing
    return ctrl_jump_past(last);
}

// Compares by the dyadic function of token::depth. The kept value is shared, not taken, because
// later clauses need it again. The caller must have made sure that the frame exists. ctrl_test
// leaves reg.right empty for the next item.
bool matches_selection(unsigned depth) { // the value in reg.right
    reg.left.share((*ctrl_structure_of(depth))[0]);
    if (handler_table[token::depth].dyadic() != action::act_none) err_signal(err::nonce);
    reg.left.release();
    reg.right.take(reg.result);
    return ctrl_test();
}

bool matches_any(unsigned depth) { // of the items in reg.right
    if (!reg.right->is_array()) return matches_selection(depth);
    temp_entry cases;
    cases.take(reg.right);
    // Stops at the first match: for a kept 3 and the cases 1 3 5, the 5 is not compared. An empty
    // list matches nothing.
    for (word i = 0, count = cases->item_count(); i < count; ++i) {
        reg.right.set(pock_item_at(cases, i));
        if (matches_selection(depth)) return true;
    }
    return false;
}

action case_clause(word link, unsigned depth, bool list) {
    need_value();
    if (!ctrl_structure_of(depth, structure_frame::value_size)) { // no value is kept: a jump has led here
        reg.right.release();
        return leave_clause(link, depth);
    }
    if (list ? matches_any(depth) : matches_selection(depth)) return action::act_none;
    // No match: try the next condition, or run the :Else clause. Otherwise link is the closing
    // keyword, and its own link the opener; the structure ends here, as the jump goes past the
    // keyword that would have ended it.
    switch (keyword_at(link)) {
    case clause_end: return ctrl_enter_clause(link);
    case else_: return ctrl_jump_past(link);
    default:
        ctrl_pop_frame();
        if (keyword_at(link_at(link)) == trap) ctrl_end_traps(depth);
        return ctrl_jump_past(link);
    }
}

// Loops are left or continued from within other structures.
void enter_loop_level(word opener) {
    no_value();
    // Drops deeper frames but keeps that of the loop: leaving a loop of depth 1 from a :With of
    // depth 2 ends the :With, and with it the change of space.
    ctrl_find_frame(depth_at(opener));
    ctrl_end_traps(depth_at(opener));
}

action ctrl_continue(word opener) {
    enter_loop_level(opener);
    const unsigned kind = keyword_at(opener);
    if (kind == in || kind == in_each) {
        const word end_for = link_at(link_at(opener));
        const action go = ctrl_for_next(end_for, depth_at(opener), false);
        // With act_none there is no jump back into the loop. Execution is still in the middle of
        // the body, so it has to be sent past the end.
        return go == action::act_none ? ctrl_jump_past(end_for) : go;
    }
    return ctrl_go_to(ctrl_test_of_loop(opener));
}

action end_loop(word opener) {
    enter_loop_level(opener);
    if (ctrl_structure_of(depth_at(opener))) ctrl_pop_frame();
    return ctrl_go_to(ctrl_end_of_structure(link_at(opener)));
}

action ctrl_hold_begin(word link, unsigned depth) {
    need_value();
    ctrl_push_frame(link, depth, structure_frame::value_size); // first: an older one may hold the same tokens
    const bool has_else = keyword_at(link) == else_;
    const answer<bool> taken = thr_hold(reg.right.get(), !has_else);
    // The tokens stay in reg.right for the second reading. That one replaces the frame pushed
    // above, which isn't marked holds_tokens yet, so dropping it releases no holds.
    if (taken.go != action::act_none) {
        token_pointer() += control_token_size; // the keyword is read again
        return taken.go;
    }
    if (!taken.value) {
        reg.right.release();
        return ctrl_jump_past(link);
    }
    // Marked only now that the tokens are held: from here on, popping the frame or jumping out of
    // the structure releases them.
    structure_frame& s = *ctrl_structure_of(depth);
    s[0] = reg.right.give();
    s.type |= structure_frame::holds_tokens | structure_frame::ends_by_jump;
    return action::act_none;
}

action ctrl_hold_end(unsigned depth) {
    // Popping the frame releases the tokens, which must come before thr_after_hold.
    end_structure(depth);
    return thr_after_hold();
}

void ctrl_with_begin(word link, unsigned depth) {
    need_value();
    if (!ns_is_space(reg.right.value)) err_signal(err::domain);
    // Both spaces are saved before the change, for ctrl_pop_frame to return to. A wrong argument
    // is refused earlier, so it leaves no frame behind.
    structure_frame& s = *ctrl_push_frame(link, depth, structure_frame::with_size);
    s[0] = pock_share(reg.current_space);
    s[1] = pock_share(reg.previous_space);
    s.type |= structure_frame::ends_by_jump;
    const held space = ns_deref_space(reg.right.value);
    ctrl_change_space(space,
                      space == reg.current_space ? reg.previous_space : held{}); // a method keeps its private names
    reg.right.release();
}

void ctrl_dispose(unsigned depth) {
    no_value();
    structure_frame* const s = ctrl_structure_of(depth, structure_frame::disposable_size);
    if (!s) return;
    // A share of its own keeps the value alive when the frame goes. If a jump out of the structure
    // has already disposed of it, the flag is off and it isn't done twice.
    const temp_entry value{pock_share((*s)[0])};
    const bool disposes = s->type & structure_frame::disposes;
    s->type &= ~structure_frame::disposes; // or ctrl_pop_frame would do it, and drop the errors
    ctrl_pop_frame();
    if (disposes) net_dispose_value(value.value);
}

action run(ctrl_step what, word link, unsigned depth) {
    switch (what) {
    // err_signal doesn't return, so this doesn't run on into the next case.
    case ctrl_step::refused: err_signal(err::syntax);
    // This range follows the order in which ctrl_step declares its members; one inserted between
    // these two would be treated as a plain route.
    case ctrl_step::nothing... ctrl_step::jump_past:
    case ctrl_step::skip: return follow(ctrl_plain_route(what, link));
    case ctrl_step::select_nothing:
        need_value();
        reg.right.release();
        return ctrl_jump_past(link);
    case ctrl_step::for_first: return ctrl_for_first(link, depth);
    case ctrl_step::for_begin: return ctrl_for_begin(link, depth);
    case ctrl_step::for_each_begin: return ctrl_for_each_begin(link, depth);
    case ctrl_step::for_next: no_value(); return ctrl_for_next(link_at(link_at(link)), depth, false);
    case ctrl_step::pop: end_structure(depth); return action::act_none;
    case ctrl_step::pop_and_jump_past: end_structure(depth); return ctrl_jump_past(link);
    case ctrl_step::select: return begin_select(link, depth);
    case ctrl_step::case_: return case_clause(link, depth, false);
    case ctrl_step::case_list: return case_clause(link, depth, true);
    case ctrl_step::leave_function:
        no_value();
        // Leaving the function is done as a branch to 0.
        reg.right.set(pock_bool_zero());
        exec.modes.result_expected = 0;
        return si_branch();
    case ctrl_step::go_to:
        need_value();
        exec.modes.result_expected = 0;
        PASS_ON(si_branch());
        reg.right.release();
        return action::act_none;
    case ctrl_step::continue_loop: return ctrl_continue(link);
    case ctrl_step::leave_loop: return end_loop(link);
    case ctrl_step::trap_begin:
        need_value();
        ctrl_end_traps(depth); // a jump has left them
        ctrl_trap_begin(link, depth);
        return action::act_none;
    case ctrl_step::trap_end:
        end_structure(depth);
        ctrl_end_traps(depth);
        return action::act_none;
    case ctrl_step::leave_clause: return leave_clause(link, depth);
    case ctrl_step::hold_begin: return ctrl_hold_begin(link, depth);
    case ctrl_step::hold_end: return ctrl_hold_end(depth);
    case ctrl_step::with_begin: ctrl_with_begin(link, depth); return action::act_none;
    case ctrl_step::disposable_begin:
        need_value();
        if (!ns_is_space(reg.right.value) && !reg.right->is_nested())
            err_signal(err::domain, why::array_of_refs_required);
        // Comes before the frame is pushed, so that an error here leaves no structure to end.
        net_begin_disposable(reg.right);
        ctrl_keep_value(reg.right, link, depth, structure_frame::disposable_size);
        ctrl_structure_of(depth)->type |= structure_frame::disposes | structure_frame::ends_by_jump;
        return action::act_none;
    case ctrl_step::disposable_end: ctrl_dispose(depth); return action::act_none;
    case ctrl_step::with_end: end_structure(depth); return action::act_none;
    }
    err_signal(err::nonce);
}

} // namespace

// The two shared scalars are recognised by address, without reading them. Anything else must be an
// array of one item, whatever its shape: a one-item vector will do, while 1 0 and an empty vector
// are length errors. The register is released only on success.
bool ctrl_test() {
    constexpr auto message = why::boolean_singleton_value_required;
    if (reg.right.empty()) err_signal(err::syntax, message);
    bool result;
    if (reg.right.value == reg.scalar_one) {
        result = true;
    } else if (reg.right.value == reg.scalar_zero) {
        result = false;
    } else {
        pock_require_array(reg.right, message);
        if (reg.right->item_count() != 1) err_signal(err::length, message);
        local_acc reader(reg.right, value_type::boolean, message);
        reader.next();
        result = reader.boolean;
    }
    reg.right.release();
    return result;
}

// A link of 0 means that the keyword has no partner. This is checked before keyword_at(link) is
// read, as the step depends on both keywords.
action ctrl_execute(unsigned code, word link, unsigned depth) {
    if (!reg.function.empty() || code >= control::count) err_signal(err::syntax);
    if (link == 0) err_signal(err::syntax, why::unmatched_control_structure);
    const aplmon_measure measure(aplmon_category::control_structure);
    PASS_ON(run(ctrl_step_of(code, keyword_at(link)), link, depth));
    return action::act_none;
}

} // namespace zalvor
