// Calls without frames: which functions can do without one, their local names, and whose names they see.
#include "classes/oo_ctors.h"
#include "core/bytecode/arrays/bc_items.h"
#include "core/bytecode/arrays/bc_short.h"
#include "core/bytecode/bc_cache.h"
#include "core/bytecode/bc_machine.h"
#include "core/bytecode/bc_variables.h"
#include "core/bytecode/stored/bc_stored.h"
#include "core/calls/call_rules.h"
#include "core/doors/dfn_compile.h"
#include "core/doors/external.h"
#include "core/functions/dfn.h"
#include "core/functions/dfn_within.h"
#include "core/parse.h"
#include "memory/values/unshare.h"
#include "operators/op.h"

#include <ranges>

namespace zalvor {

namespace {

// The instruction remembers the number of a cache entry. That is only a hint, since the entry may
// belong to other code by now, so code and body are compared before it is used. The answer is the
// program's first routine, or null if there is no program or the routine needs a frame.
const bc_routine* routine_of(const bc_instruction* call, held code, word body) {
    const bc_cache_entry* entry = &bc_cache[call->cached];
    if (entry->code != code || entry->body != body) {
        entry = bc_find_program(code, body);
        if (!entry) return nullptr;
        call->cached = std::uint16_t(entry - bc_cache);
    }
    const bc_routine* const routine = entry->program ? entry->program->routines.data() : nullptr;
    return routine && !routine->needs_frame ? routine : nullptr;
}

// Tests the three stacks that a call grows: activations, bindings and cells. `names` is the most
// that the callee's header may bind. This has to come before push(), which checks nothing itself.
bool has_room(const bc_routine* routine, word names) {
    const bc_activation* const caller = bc.top;
    return caller + 1 != std::end(bc.activations) && bc.bindings_top + names <= std::end(bc.bindings) &&
           caller->window + caller->routine->cells + routine->cells <= std::end(bc.cells);
}

bool is_wanted(const bc_instruction* call) {
    // The answer of such a call is needed whatever the instruction says about it.
    if (bc_is_until(call->repeated)) return true;
    return call->wanted == bc_wanted::as_by_caller ? bc.top->wanted : call->wanted == bc_wanted::yes;
}

// Whether the caller has nothing left to do behind this call, and so may end first (call_rules.h). If the executor was
// asked for the call from outside, whoever asked has seen to that.
bool ends_its_caller(const bc_instruction* call) {
    // A repeated call has more rounds to run from the caller's window, and a trap of the caller
    // lasts until bc_leave ends it, so neither lets the caller go early.
    return call->wanted == bc_wanted::as_by_caller && call->repeated == bc_repeated::no && bc.top->routine->program &&
           !bc_latest_trap(bc.top) && (!bc_has_frame(bc.top) || dfn_may_end_early(bc.frame.as<dfn_frame>()));
}

// An argument, or its item whose turn it is.
inline bc_value argument(const bc_instruction* call, bc_operand which) {
    // In a for_each call the array stays in its cell for the rounds to come, and the counter picks
    // the item. Otherwise the operand itself is taken, and one that is absent goes the same way.
    bc_value* const window = bc.top->window;
    if (call->repeated != bc_repeated::for_each || !which.present()) return bc_take(window, which);
    return bc_item(window[which.cell], word(window[call->counter()].integer()));
}
inline bc_value left_argument(const bc_instruction* call) {
    // A reduction works from right to left through y: with the counter at 3, the left argument is
    // item 2 and the right one is the answer so far.
    if (call->repeated != bc_repeated::reduce) return argument(call, call->x);
    return bc_item(bc.top->window[call->y.cell], word(bc.top->window[call->counter()].integer() - 1));
}
bool goes_on_with_answer(const bc_instruction* call) {
    return call->repeated == bc_repeated::power || call->repeated == bc_repeated::reduce;
}
inline bc_value right_argument(const bc_instruction* call) {
    // The cell is emptied, so the reference passes to the callee and the next answer finds the
    // cell free.
    if (goes_on_with_answer(call)) return std::exchange(bc.top->window[call->latest()], bc_none);
    return argument(call, call->y);
}

// The callee has no names yet.
bc_activation* push(const bc_instruction* call, const bc_routine* routine) {
    // Takes the arguments out of the caller's window and makes the callee the top activation.
    // After this the call can no longer be declined, so callers do their tests first. The right
    // argument is fetched before the left.
    bc_activation* const caller = bc.top;
    bc_value omega = right_argument(call), alpha;
    if (bc_cell_of_answer(call) != call->to) {
        bc_value& waiting = caller->window[call->latest()] = omega; // in a cell, since fetching alpha may move it
        alpha = left_argument(call);
        omega = std::exchange(waiting, bc_none);
    } else {
        alpha = argument(call, call->x);
    }
    // The callee's window begins right behind the caller's cells: a caller with 12 cells at
    // position 100 gives the callee position 112. That is the sum has_room() tests.
    bc_value* const window = caller->window + caller->routine->cells;
    window[bc_window::omega] = omega;
    window[bc_window::alpha] = alpha;
    window[bc_window::nothing] = bc_none;
    bc_activation* const callee = caller + 1; // its slots are empty already
    callee->routine = routine;
    callee->window = window;
    // The address of the caller's cell, not a copy: the function stays in that cell during the
    // call, and bc_leave lets go of it there.
    callee->called = caller->window + call->f.cell;
    callee->call = call;
    // An activation's bindings run from here to the `bindings` of the one above it, or to
    // bindings_top for the top one. Hiding, ordering and dropping names all rely on these ranges
    // lying in order.
    callee->bindings = bc.bindings_top;
    callee->scope = nullptr;
    callee->caller = caller;
    callee->caller_waits = false;
    callee->wanted = is_wanted(call);
    callee->hides = callee->enclosed = false;
    callee->shows_elsewhere = caller->shows_elsewhere;
    // The cells may still hold bits of an earlier call, which an assignment would otherwise
    // release as the old value.
    if (routine->direct) std::ranges::fill(callee->own_cells(), bc_none); // otherwise the header has a value for each
    return bc.top = callee;
}

// Compositions have no names: what they call sees those of their caller.
bc_activation* with_names(bc_activation* a) {
    while (a->routine->composes) --a;
    return a;
}

// Keeps references to the space and level being left, so that bc_come_back can return to them. The
// settings are read again only if the space entered has other variables.
void go_elsewhere(bc_activation* callee, held place) {
    const held settings = reg.space_variables;
    callee->outer_space = pock_share(reg.current_space);
    callee->outer_level = pock_share(reg.previous_space);
    ns_enter_place(place);
    if (settings != reg.space_variables) bc_read_settings();
}

// When a call ends, its latest name goes first. Some names are in cells, others in the symbol table: the order between
// these two kinds only matters if a value may have a destructor.
bool names_need_order(const bc_activation* a) {
    const auto may_have_destructor = [](bc_value v) { return v.is_pocket() && !v->is_plain(); };
    // Plain arrays can go in either order, so the slow way is taken only if there are bindings as
    // well as an own cell with a pocket that isn't plain.
    return a->bindings != bc.bindings_top && std::ranges::any_of(a->own_cells(), may_have_destructor);
}

// Merges the two kinds from the latest name back. With own cells for names of order 0 and 2 and a
// binding of order 1, it releases 2, unbinds 1, then releases 0. Bindings older than the first own
// cell are left for drop_names().
void drop_names_in_order(const bc_activation* a) {
    const bc_routine& routine = *a->routine;
    std::span<bc_value> own = a->own_cells();
    while (!own.empty()) {
        const unsigned name = routine.program->own_names[routine.first_own_name + own.size() - 1];
        while (a->bindings != bc.bindings_top && bc_order_of(routine, bc.bindings_top[-1]) > bc_order_of(routine, name))
            bc_unbind(bc.bindings_top - 1);
        bc_release(own.back());
        own = own.first(own.size() - 1);
    }
}

// What let_go_of_call asks for (call_rules.h). No activation above this one has bound names.
struct call_with_cells {
    bc_activation* a;

    void drop_arguments() const {
        bc_release(a->window[bc_window::alpha]);
        bc_release(a->window[bc_window::omega]);
    }
    // After drop_names_in_order() the own cells hold nothing, so going over them again does no
    // harm. The last step unbinds everything from a->bindings upwards, which is why no later
    // activation may have bindings.
    void drop_names() const {
        if (a->routine->own_cells != 0) {
            if (names_need_order(a)) [[unlikely]]
                drop_names_in_order(a);
            for (bc_value& own : a->own_cells() | std::views::reverse) bc_release(own);
        } else if (a->routine->stored) {
            // A stored routine has its names in a range of lasting cells, which are released from
            // the highest down.
            for (bc_cell i = a->routine->lasting_to; i > a->routine->lasting_from;) bc_release(a->window[--i]);
        }
        if (a->bindings != bc.bindings_top) bc_unbind(a->bindings);
    }
};

// The activation stays where it is: the function begins again there, or the one that it calls lies above it.
void end_call(bc_activation* a) {
    let_go_of_call(call_with_cells{a});
    // bc_release empties only cells with pockets. A number would stay behind and look like the
    // value of a name when the function begins again.
    std::ranges::fill(a->own_cells(), bc_none);
}

// The new arguments must already be out of the window, each with a reference of its own, because
// end_call() releases the old arguments and the names they may have come from.
void begin_again(bc_activation* a, bc_value left, bc_value right) {
    end_call(a);
    a->window[bc_window::alpha] = left;
    a->window[bc_window::omega] = right;
}

// A call in last place becomes a jump back to the start: no activation is added, so such recursion
// doesn't use up the stacks.
void restart(const bc_instruction* call) {
    bc_value* const window = bc.top->window;
    const bc_value right = bc_take(window, call->y), left = bc_take(window, call->x);
    // The function's cell lies in the window that is about to be used again, so its reference has
    // to go now.
    bc_done_with(window, call->f);
    begin_again(bc.top, left, right);
}

// Whether the names of this call can be put out of sight. Those of a defined function stay, whoever is called.
bool has_own_scope(const bc_activation* a) { return a && !bc_has_frame(a) && a->routine->direct; }

// Whether the next call can have that scope: the names of the calls above it are put out of sight then. Settings such
// as ⎕IO belong to a space, and can only be put out of sight while that is the current one.
bool may_see_names_of(const bc_activation* scope) {
    bool elsewhere = false;
    const bc_activation* a = bc.top;
    for (; a != scope && has_own_scope(a); a = a->scope) {
        // The top activation has none above it to mark the end of its bindings.
        const bc_binding* const end = a == bc.top ? bc.bindings_top : a[1].bindings;
        const auto is_setting = [](const bc_binding& b) { return b.of_setting; };
        if (elsewhere && std::any_of<const bc_binding*>(a->bindings, end, is_setting)) return false;
        // The scope of a call may lie several activations below it. If one of those from `a` down
        // to that scope entered another space, the current space is no longer the one to which
        // settings further down belong.
        for (const bc_activation* between = a; a->scope && between != a->scope; --between)
            elsewhere |= !between->outer_space.empty();
    }
    return a == scope;
}

// Runs after push(), so it starts at the activation below the new one. The latest bindings are
// exchanged first: if two calls have bound the same name, taking out the later brings up the
// earlier one's value, which is taken out in its turn. bc_show_hidden goes the opposite way.
void see_names_of(bc_activation* scope) {
    bc_activation* const callee = bc.top;
    callee->scope = scope;
    if (bc.bindings_top == bc.bindings) return;
    for (bc_activation* a = callee - 1; a != scope && has_own_scope(a); a = a->scope) {
        // Remembers that something was put away, so that bc_leave does the reverse walk only when
        // it is needed.
        callee->hides |= a->bindings != a[1].bindings;
        bc_exchange(a->bindings, a[1].bindings, true);
    }
}

// The caller has a frame: the scopes are switched as for any call.
void switch_scope(const dfn_frame* function) {
    // If the function sees what the running one sees, nothing is switched. Otherwise the new scope
    // and the names brought in are kept in `bc`, since bc_switch_back needs both to undo this.
    dfn_frame* const running = bc.running.as<dfn_frame>();
    dfn_frame* const scope = dfn_scope_of_call(function, running);
    if (scope == running) return;
    bc.switched = true;
    bc_let_go(bc.scope);
    bc.scope = pock_share(held(scope));
    bc.brought_names = dfn_switch_scope(running, scope);
}

// ⎕FR may be among the names that a switch exchanges.
void enter_scope_from_frame(const dfn_frame* function) {
    switch_scope(function);
    if (bc.switched) bc_read_settings();
}

// Where functions stand in the text.

bool is_local(const dfn_frame* function) { return function->flags & bc_local_function::flag; }
bool is_enclosed(const dfn_frame* function) { return is_local(function) || dfn_static_link(function); }

// The call in which an enclosed function was defined. The first activation stands for all calls that have frames.
bc_activation* home_of(const dfn_frame* function) {
    return is_local(function) ? bc_local_function::home(function) : bc.activations;
}

// Follows the scopes outwards from the place of definition as long as the functions are enclosed.
// A function defined two levels inside `a` therefore still counts as a user of its names, even if
// it mentions none of them.
bool uses_names_of(const dfn_frame* function, const bc_activation* a) {
    if (!is_enclosed(function)) return false;
    const bc_activation* home = home_of(function);
    for (; home != a && !bc_has_frame(home) && home->enclosed; home = home->scope) {
    }
    // Where `a` has no frame, meeting it on the way is the whole answer. Where it has one, the
    // first activation stands for many frames, so the frames' own rule must decide.
    if (home != a || !bc_has_frame(a)) return home == a;
    const held around = is_local(function) ? bc.scope : held(dfn_static_link(function));
    return dfn_needs_scope(around, bc.frame.as<dfn_frame>());
}

// Identifies a stretch of text by its tokens and the place of its body in them. Both are compared,
// as one function's tokens may contain several bodies.
struct braces {
    held code;
    word body;
    bool operator==(const braces&) const = default;
};
// Without a called cell the activation runs the current frame's function.
const dfn_frame* direct_function_of(const bc_activation* a) {
    return (a->called ? bc_unbound(a->called->boxed()).function : bc.frame).as<dfn_frame>();
}
braces outermost_around(const dfn_frame* frame) {
    const dfn_frame* const outermost = dfn_outermost(frame);
    return {outermost->code, outermost->body};
}
braces outermost_around(const bc_activation* a) {
    while (!bc_has_frame(a) && a->enclosed) a = a->scope;
    // For the top activation the running frame is the one that counts, for those below it the
    // frame whose names are in sight.
    if (bc_has_frame(a)) return outermost_around((a == bc.top ? bc.frame : bc.scope).as<dfn_frame>());
    // For a stored routine the body is read from the function, not from the routine.
    return {bc_tokens_of(a), a->routine->stored ? direct_function_of(a)->body : a->routine->body};
}
bool stand_within_same_braces(const bc_activation* a, const dfn_frame* function) {
    // Different tokens settle it at once, and the walk outwards is saved.
    if (function->code != bc_tokens_of(a)) return false;
    return outermost_around(a) ==
           (is_local(function) ? outermost_around(home_of(function)) : outermost_around(function));
}

// What calls_that_end asks for (call_rules.h).
struct call_under_way {
    // Null when there is no further call to consider, which the conversion to bool reports.
    const bc_activation* a;
    const dfn_frame* function;
    bc_operands operands; // of that function

    explicit operator bool() const { return a; }
    // A call mustn't end while the new one can still look at its names. The function itself may do
    // so, and so may functions inside its operands: in f⍤g both f and g have to be looked at.
    bool lends_names() const {
        const auto uses_them = [&](const dfn_frame* f) { return uses_names_of(f, a); };
        return uses_them(function) || dfn_any_within(operands.left, uses_them) ||
               dfn_any_within(operands.right, uses_them);
    }
    // The next one down counts only if it has nothing left to do but wait; otherwise the row of
    // calls that can end stops here.
    call_under_way waiting() const { return {a->caller_waits ? a->caller : nullptr, function, operands}; }
};

// The calls below one that begins. The latest ones may end before it.
struct callers {
    unsigned ending = 0;            // how many end
    bc_activation* latest = bc.top; // of those that stay
    bool latest_waits = false;
};

// Whether the executor was asked for this call by a direct function that has a frame and only waits.
bool frame_waits_for_call() {
    return bc_called_from_outside(bc.top) && is_dfn(bc.frame) &&
           bc.frame.as<dfn_frame>()->flags & dfn_frame::tail_caller;
}

// Works out which calls end, but ends none of them. Finding none is an ordinary success: the
// defaults in `found` then describe a call that simply returns to the running one.
bool find_callers(const bc_instruction* call, held called, callers& found) { // false: one that ends has a frame
    const auto function = bc_unbound(called).function.as<dfn_frame>();
    if (!ends_its_caller(call) || !stand_within_same_braces(bc.top, function)) return true;
    const code_cell* const derived = bc_operated(called);
    const bc_operands operands = derived ? bc_operands{derived->left, derived->right} : bc_operands{};
    found.ending = calls_that_end(call_under_way{bc.top, function, operands});
    // The running call has passed ends_its_caller(), so if it has to stay for its names, it does
    // nothing but wait.
    found.latest_waits = true;
    // Follows `caller`, not the activation below, since calls that ended earlier may still lie
    // between. If C was called by B and B by A, and two end, `latest` is A and `latest_waits` is
    // what B had noted about A.
    for (unsigned i = 0; i < found.ending; ++i) {
        if (bc_has_frame(found.latest)) return false;
        found.latest_waits = found.latest->caller_waits;
        found.latest = found.latest->caller;
    }
    return true;
}

// Whose local names the function sees, by the rules of dfn_scope_of_call. False: the call cannot do without a frame.
bool find_scope(const dfn_frame* function, const bc_routine* routine, const callers& below, bc_activation*& scope) {
    // Compositions are skipped, because the names in sight belong to the call beneath them.
    bc_activation* const caller = with_names(below.latest);
    if (bc_has_frame(caller)) {
        scope = bc.activations;
        // Once calls are to end, the scope of the frames is not switched: it must be the right one
        // already.
        if (below.ending != 0)
            return held(dfn_scope_of_call(function, bc.running.as<dfn_frame>())) == bc.scope && may_see_names_of(scope);
        if (is_enclosed(function) || bc.running) enter_scope_from_frame(function);
        return true;
    }
    if (is_enclosed(function)) {
        // An enclosed function sees the names of the call in which it was defined, whoever calls
        // it. If that call has a frame, it must be the one whose names are in sight now.
        scope = home_of(function);
        return (is_local(function) || held(dfn_static_link(function)) == bc.scope) && may_see_names_of(scope);
    }
    // Recursion sees what the caller sees, not the caller's own names.
    if (routine == caller->routine && !caller->enclosed) {
        scope = caller->scope;
        return below.ending == 0 || may_see_names_of(scope);
    }
    // A function from elsewhere sees its caller's names. A null scope stands for a caller that is
    // a defined function, whose names stay in sight anyway.
    scope = caller->routine->direct ? caller : nullptr;
    // An operand that its operator calls must not see the operator's names, so the direct
    // functions on the way out are passed over.
    if (const auto [left, right] = bc_operands_of(caller); left && dfn_is_among(function, left, right)) {
        while (has_own_scope(scope)) scope = scope->scope; // it sees the names of no direct function
        if (scope && bc.scope && bc_has_frame(scope)) return false;
    } else if (below.ending == 0) {
        // The scope is the running call itself or none at all, so there is nothing to put out of
        // sight.
        return true;
    }
    return may_see_names_of(scope);
}

// The function that runs calls itself, seeing the same names.
bool calls_itself(const dfn_frame* function, const bc_routine* routine) {
    // The same routine isn't enough. An operator may have been given other operands, and an
    // enclosed function may have been defined by another call of the function around it; both
    // would see different names. Only a plain function with the same home may begin again in
    // place.
    const bc_activation* const a = bc.top;
    if (bc_has_frame(a) || routine != a->routine || is_enclosed(function) != a->enclosed) return false;
    if (function->kind_of() != dfn_frame::function) return false;
    if (!a->enclosed) return true;
    return home_of(function) == a->scope && (is_local(function) || held(dfn_static_link(function)) == bc.scope);
}

// Tries the cheapest way first: beginning again in the same activation. Otherwise room, the calls
// to end and the scope are settled before push(), because an answer of false must leave the
// arguments in their cells for whoever makes the call with a frame.
bool call_direct(const bc_instruction* call, const dfn_frame* function, const bc_routine* routine, bool elsewhere) {
    if (!elsewhere && ends_its_caller(call) && calls_itself(function, routine)) {
        restart(call);
        return true;
    }
    callers below{.latest_waits = frame_waits_for_call()};
    bc_activation* scope;
    if (!has_room(routine, 0)) return false;
    if (!elsewhere && !find_callers(call, bc.top->window[call->f.cell].boxed(), below)) return false;
    if (!find_scope(function, routine, below, scope)) return false;
    // The new call takes its arguments before the calls below end, since those may hold them in
    // their windows.
    bc_activation* const callee = push(call, routine);
    // From the latest down, so that none has bindings above it when its own are dropped. Their
    // activations stay in place beneath the new one.
    for (bc_activation* ended = callee - 1; below.ending != 0; --below.ending, ended = ended->caller) end_call(ended);
    // The calls that have ended took their bindings with them.
    for (bc_activation* a = callee; a->bindings > bc.bindings_top; --a) a->bindings = bc.bindings_top;
    // From here on the logical caller may lie further down than the activation just below, whose
    // window still holds the called function.
    callee->caller = below.latest;
    callee->caller_waits = below.latest_waits;
    // Read from its cell again: fetching the arguments may have moved the function to which the
    // parameter points.
    const bc_bound called = bc_unbound(callee->called->boxed());
    callee->names = pock_share(called.function.as<dfn_frame>()->names);
    callee->enclosed = is_enclosed(called.function.as<dfn_frame>());
    callee->shows_elsewhere |= bool(called.function.as<dfn_frame>()->flags & dfn_frame::builtin);
    see_names_of(scope);
    // Comes after see_names_of(), because settings can be put away only while their own space is
    // current. bc_leave keeps the reverse order.
    if (elsewhere) go_elsewhere(callee, called.place);
    return true;
}

// Whether a part of a composition stands in the same text as the running call, which could then
// end before it.
bool may_end_caller(held function) {
    return dfn_any_within(function, [](const dfn_frame* f) { return stand_within_same_braces(bc.top, f); });
}

bool call_composition(const bc_instruction* call, const bc_routine* routine, held function) {
    bc_activation* const caller = bc.top;
    if (caller->routine->stored || !has_room(routine, 0)) return false;
    // The composition's activation would keep the caller from ending, so the call is declined
    // where its last part might end the caller.
    if (ends_its_caller(call) && may_end_caller(bc_last_part(routine, function))) return false;
    bc_activation* const callee = push(call, routine);
    // A composition has no names of its own and borrows those of its caller, with a reference that
    // bc_leave gives back.
    callee->names = pock_share(caller->names);
    callee->scope = bc_has_frame(caller) || caller->routine->direct ? caller : nullptr;
    return true;
}

// Declines an operator that already has bytecode, and the case in which applying it makes it
// compile. Otherwise its operands are completed first, as the callee will read them.
bool may_operate(const code_cell* derived) {
    if (!derived || derived->code.as<dfn_frame>()->bytecode || bc_compiles_when(bc_automatic::operator_applied))
        return false;
    op_complete_operands(derived);
    return true;
}

// Compares the arguments of the call with the header. A function of two arguments fits a call with
// only the right one if its left argument is optional; a left argument for a function without one
// never fits, nor does an operator.
bool suits(const function_object* function, const bc_instruction* call) {
    const std::uint32_t flags = function->header_flags();
    if (flags & header::left_operand || bool(flags & header::right) != call->y.present()) return false;
    if (call->x.present() ? !(flags & header::left) : flags & header::left && !(flags & header::left_optional))
        return false;
    // Compiled functions are taken only with a right argument, and without a strand on either
    // side.
    if (function->compiled && (flags & (header::right_strand | header::result_strand) || !call->y.present()))
        return false;
    return function->attached.empty() || oo_attributes(function);
}

// Looks at the argument of this round where it lies, before push() takes it, because a wrong
// number of items must still be declined. It follows the same cases as right_argument().
bool fits_strand(const bc_instruction* call, unsigned names) {
    bc_value argument = bc.top->window[call->y.cell];
    if (goes_on_with_answer(call)) {
        argument = bc.top->window[call->latest()];
    } else if (call->repeated == bc_repeated::for_each) {
        // The item is read as a pocket, which only a nested array has; a simple one is declined.
        if (!argument.is_pocket() || !argument->is_nested() || argument->rank() == 0) return false;
        argument = bc_value::of(argument->items()[bc.top->window[call->counter()].integer()]);
    }
    return argument.is_pocket() && bc_has_items(argument, names);
}

name_class class_of_local(local_kind kind, held value) {
    if (kind == local_kind::label) return name_class::label;
    return value->is_array() ? name_class::variable : shadow_class_of_argument(value);
}

void give_bound_name(local_kind kind, bc_value value) { // to the one that was bound last
    // Boxed before the entry is looked up, so that no allocation comes between finding the entry
    // and writing to it.
    const held boxed = bc_box(value);
    const auto entry = bc.bindings_top[-1].entry.as<symtab_entry>();
    entry->value = boxed;
    entry->classify(class_of_local(kind, boxed));
}

// Goes through the header's names in order. A name has either a cell of its own or, where its cell
// is `nothing`, a binding in the symbol table. Under a header with the right strand (a b), the
// argument 3 4 gives item 0, the 3, to a and item 1, the 4, to b.
inline void localise_header(const bc_activation* callee) {
    const bc_program& program = *callee->routine->program;
    bc_value &left = callee->window[bc_window::alpha], &right = callee->window[bc_window::omega];
    word item = 0, number = 0;
    for (const planned_name& local : program.locals) {
        const word place = number++;
        if (local.kind == local_kind::system) [[unlikely]] {
            bc_bind_setting(local.index);
            continue;
        }
        const bc_cell own = program.local_cells[place];
        // Bound even if it gets no value, to hide an outer variable of that name. local_value()
        // also counts on one binding for each such cell.
        if (own == bc_window::nothing) bc_bind(callee, local.index);
        bc_value value;
        if (local.kind == local_kind::right)
            value = program.header & header::right_strand ? bc_item(right, item++) : std::exchange(right, bc_none);
        else if (local.kind == local_kind::left)
            value = std::exchange(left, bc_none);
        else if (local.kind == local_kind::label)
            value = bc_value::whole(std::int32_t(local.line));
        if (own != bc_window::nothing)
            callee->window[own] = value;
        else if (!value.empty())
            give_bound_name(local.kind, value);
    }
    // A strand was handed out item by item, so its array is still here. A single right name has
    // taken the whole argument, and the cell is empty.
    bc_release(right);
}

// What calls of defined functions and of constructors have in common after push(). The space is
// entered before the header's names are bound, so settings among them belong to the function's own
// space.
void enter_defined(bc_activation* callee, const function_object* function, held elsewhere) {
    callee->names = pock_share(function->names);
    callee->shows_elsewhere |= bool(function->lock() & function_object::never_suspended);
    if (elsewhere) go_elsewhere(callee, elsewhere);
    if (callee->routine->stored) return; // its names are cells
    try {
        localise_header(callee);
    } catch (...) { // the error is the caller's
        // The activation is already on top, so it is taken off with its names and its space before
        // the error goes on.
        bc_leave(callee);
        throw;
    }
}

bool call_defined(const bc_instruction* call, const bc_routine* routine, bool elsewhere) {
    const bc_program& program = *routine->program;
    // Room for as many bindings as the header has names, although those with cells won't need
    // theirs.
    if (!has_room(routine, program.locals.size())) return false;
    if (program.header & header::right_strand && !fits_strand(call, program.right_names)) return false;
    bc_activation* const callee = push(call, routine);
    // Read after push(), which may have moved the function.
    const bc_bound called = bc_unbound(callee->called->boxed());
    callee->wanted |= exec_is_cell(callee->called->boxed()); // a property has a value, wanted or not
    enter_defined(callee, called.function.as<function_object>(), elsewhere ? called.place : held{});
    return true;
}

// Asked before the instance exists: bc_construct can't decline, so room, routine and number of
// items have to be certain by then.
bool may_construct(const bc_instruction* call, const function_object* constructor, bc_value argument) {
    const bc_routine* const routine = constructor->compiled ? nullptr : routine_of(call, constructor->code, 0);
    if (!routine || !has_room(routine, routine->program->locals.size())) return false;
    return !(routine->program->header & header::right_strand) || bc_has_items(argument, routine->program->right_names);
}

// A new space would share the settings, which have to stay this one's own until they are put back.
bool has_bound_settings() {
    return std::any_of(bc.bindings, bc.bindings_top, [](const bc_binding& b) { return b.of_setting; });
}

// The argument may be missing. Nothing: it takes frames.
std::optional<plain_construction> construction_of(const bc_instruction* in, held of_class, bc_value argument) {
    if ((!argument.empty() && !bc_is_storable(argument)) || has_bound_settings()) return {};
    // A number in a cell has no pocket to show its shape, so the scalar zero stands in for it.
    const held of_its_shape = argument.is_number() ? reg.scalar_zero : argument.boxed();
    const std::optional<plain_construction> found = oo_plain_construction(of_class, of_its_shape);
    const held constructor = found ? found->constructor : held{};
    // The instruction behind this one is the call of the constructor, whose cache entry is filled
    // here as well. Without a constructor there is no call to test.
    if (constructor && !may_construct(in + 1, constructor.as<function_object>(), argument)) return {};
    return found;
}

bc_value passed_on(bc_value argument) { return argument.is_pocket() ? bc_read(argument.get()) : argument; } // counted

// Lays out the cells for the constructor's call, the next instruction: the function, its argument,
// and the new instance in `to`, where bc_construct looks for it.
void make_instance(const bc_instruction* in, const plain_construction& how, const slot& of_class, bc_value argument) {
    const bc_instruction* const call = in + 1;
    bc_value* const window = bc.top->window;
    window[call->f.cell] = bc_value::of(pock_share(how.constructor));
    window[call->y.cell] = argument;
    window[in->to] = bc_value::of(oo_create_instance(of_class, how.plan));
}

// Releases the function whose call has ended. If it is bound to another namespace, that is still the current one, which
// keeps it.
void let_go_of_called(held called, bool elsewhere) {
    if (called->count > 1) return void(--called->count);
    const auto cell = called.as<code_cell>();
    // The short way is only for a function bound to a place whose space is still current and which
    // has other references. Otherwise a part might reach zero here, and that takes a proper
    // release.
    if (!elsewhere || called->kind() != pocket_class::code_cell || cell->left->count == 1) return pock_release(called);
    --cell->left->count;
    --cell->right->count;
    ws_free(cell);
}

// The value of one of the header's names, not counted.
inline bc_value local_value(const bc_activation* a, unsigned place) {
    const bc_cell* const cells = a->routine->program->local_cells.data();
    if (cells[place] != bc_window::nothing) return a->window[cells[place]];
    const auto bound_before = std::count(cells, cells + place, bc_window::nothing);
    return bc_value::of(a->bindings[bound_before].entry.as<symtab_entry>()->value);
}

// Whole numbers are gathered in a short vector. If one item is something else, the counts differ
// and a nested array is built: 1 2 3 is packed at once, while 1 2.5 3 gathers two of three and
// goes the long way.
bc_value strand_of_results(const bc_activation* a, unsigned first, unsigned count) {
    bc_short numbers;
    for (unsigned i = 0; i < count; ++i) {
        const bc_value value = local_value(a, first + i);
        // A name without a value that can be stored makes the whole strand fail, and
        // bc_defined_result then declines.
        if (!bc_is_storable(value)) return bc_none;
        const bc_value number = value.is_pocket() ? bc_number_in(value.get()) : value;
        if (number.is_whole() && i < bc_short::most) numbers.items[numbers.count++] = std::int32_t(number.integer());
    }
    if (numbers.count == count) return numbers.packed();
    temp_entry strand{pock_new(element_type::nested, 1, count)};
    for (unsigned i = 0; i < count; ++i) {
        // Boxing may allocate, so the item is ready before the address of the strand's items is
        // taken.
        const held item = bc_box(bc_share(local_value(a, first + i)));
        strand->items()[i] = item;
    }
    pock_simplify(strand);
    return bc_value::of(strand.give());
}

} // namespace

// Tells which of two names of the same routine became local first; the numbers mean nothing
// between routines. For a defined function it is the place in the header, for a direct one the
// distance to the first instruction that makes the name local. A name not found comes after all
// others.
std::size_t bc_order_of(const bc_routine& routine, unsigned name, bool is_setting) {
    const bc_program& program = *routine.program;
    if (!routine.direct) {
        const auto is_it = [&](const planned_name& local) {
            return local.index == name && (local.kind == local_kind::system) == is_setting;
        };
        return std::size_t(std::ranges::find_if(program.locals, is_it) - program.locals.begin());
    }
    const auto makes_local = [&](const bc_instruction& in) {
        if (in.name != name) return false;
        if (is_setting) return in.op == bc_op::store_setting;
        return in.op == bc_op::store_local || in.op == bc_op::store_own_local || in.op == bc_op::define;
    };
    const auto from = program.instructions.begin() + routine.first;
    return std::size_t(std::find_if(from, program.instructions.end(), makes_local) - from);
}

bc_operands bc_operands_of(const bc_activation* a) {
    // Only the first routine of a program can belong to an operator; the functions inside it have
    // no operands of their own here.
    if (!a->routine->direct || a->routine != a->routine->program->routines.data()) return {};
    if (!a->called) return {bc.frame.as<dfn_frame>()->alpha_alpha, bc.frame.as<dfn_frame>()->omega_omega};
    const code_cell* const derived = bc_operated(a->called->boxed());
    return derived ? bc_operands{shadow_as_operand(derived->left), shadow_as_operand(derived->right)} : bc_operands{};
}

held bc_tokens_of(const bc_activation* a) {
    if (!a->called) return reg.code.value;
    const held function = bc_unbound(a->called->boxed()).function;
    return is_dfn(function) ? function.as<dfn_frame>()->code : function.as<function_object>()->code;
}

// Starts the same activation over with arguments made from its answer. begin_again() renews only
// arguments and names, so a call that has changed space, opened a structure or set a trap is
// refused, as is one while attention is raised.
bool bc_call_again(bc_activation* callee, bc_operand answer) {
    if (!callee->routine->direct || callee->outer_space || callee->structures || bc_latest_trap(callee) ||
        rt_attention.raised())
        return false;
    const std::optional<bc_next_arguments> next = bc_next_call(callee, answer);
    if (!next) return false;
    begin_again(callee, next->left, next->right);
    return true;
}

// Undoes go_elsewhere(). bc_leave runs it after letting go of the function and before hidden names
// return, since both steps depend on which space is current.
void bc_come_back(bc_activation* callee) {
    const held settings = reg.space_variables;
    ns_switch_with_previous(callee->outer_space, callee->outer_level);
    for (held* const current : {&callee->outer_space, &callee->outer_level})
        if (*current) --std::exchange(*current, held{})->count;
    if (settings != reg.space_variables) bc_read_settings();
}

// Repeats the walk of see_names_of(), then exchanges in the opposite order, so that the latest
// call's value of a name shared by two calls ends up in sight. The list has room for as many
// activations as there can be.
void bc_show_hidden(bc_activation* callee) {
    bc_activation* hidden[bc_machine_state::most_activations];
    unsigned count = 0;
    for (bc_activation* a = callee - 1; a != callee->scope && has_own_scope(a); a = a->scope) hidden[count++] = a;
    while (count-- != 0) bc_exchange(hidden[count]->bindings, hidden[count][1].bindings, false);
}

// Undoes switch_scope(): the running function sees its own names again, and the settings are read
// anew since the exchange may have changed them.
void bc_switch_back() {
    bc.switched = false;
    dfn_return_to_scope(bc.scope.as<dfn_frame>(), bc.running.as<dfn_frame>(), bc.brought_names);
    bc_let_go(bc.scope);
    bc.scope = pock_share(bc.running);
    bc_read_settings();
}

// Finds the routine for a function value, or null if the call takes a frame. It doesn't touch the
// arguments, so after a null the call can be made in another way.
const bc_routine* bc_callee(const bc_instruction* call, held called) {
    const held function = bc_unbound(called).function;
    if (is_dfn(function)) {
        const auto direct = function.as<dfn_frame>();
        if (direct->flags & bc_local_function::flag) {
            // A function defined by a call without a frame carries its routine along, so neither
            // the cache nor a search is needed.
            const bc_routine* const routine = bc_local_function::routine(direct);
            return routine->needs_frame ? nullptr : routine;
        }
        if (direct->flags & dfn_frame::has_stops) return nullptr;
        // What isn't a plain function is an operator with its operands, and those must be ready
        // before the call.
        if (direct->kind_of() != dfn_frame::function && !may_operate(bc_operated(called))) return nullptr;
        return direct->bytecode ? routine_of(call, direct->bytecode, direct->bytecode_entry)
                                : routine_of(call, direct->code, direct->body);
    }
    // A cell that is its own function isn't bound to a place: it is a composition, which gets a
    // routine made for its parts.
    if (called.is(pocket_class::code_cell) && function == called) return bc_composition(call, exec_unwrapped(function));
    const auto defined = function.as<function_object>();
    if (!is_tfn(function) || !suits(defined, call)) return nullptr;
    if (!defined->compiled) return routine_of(call, defined->code, 0);
    return bc_is_watched(defined) ? nullptr : routine_of(call, defined->compiled, bc_first_entry);
}

// Chooses among compositions, direct and defined functions. False means that nothing has been
// taken from the cells, so the same call can still be made with a frame.
[[gnu::flatten]] bool bc_call(const bc_instruction* call) {
    const held called = bc.top->window[call->f.cell].boxed();
    const auto [function, place] = bc_unbound(called);
    const bc_routine* const routine = bc_callee(call, called);
    if (!routine) return false;
    if (routine->composes) return call_composition(call, routine, exec_unwrapped(called));
    const bool elsewhere = place && place != ns_current_place();
    // A stored routine doesn't change space, so it is called only where its names already belong.
    if (elsewhere && routine->stored) return false;
    return routine->direct ? call_direct(call, function.as<dfn_frame>(), routine, elsewhere)
                           : call_defined(call, routine, elsewhere);
}

// Calls a routine of the same program: the running one itself if the flag is set, else the inner
// function numbered `target`. Neither needs a search or a cache entry. In last place, a call of
// itself begins again, while another one only notes that the caller waits.
[[gnu::flatten]] bool bc_call_inner(const bc_instruction* call) {
    bc_activation* const caller = bc.top;
    const bool itself = call->flag;
    const bc_routine* const routine = itself ? caller->routine : &caller->routine->program->routines[call->target];
    const bool ends_caller = caller->routine->direct && ends_its_caller(call);
    if (itself && ends_caller) {
        if (bc_has_frame(caller)) return false; // the token executor ends a call that has a frame
        restart(call);
        return true;
    }
    if (routine->needs_frame || !has_room(routine, 0)) return false;
    // An inner function sees the caller's names. A call of itself sees what the caller saw, and
    // under a defined function no direct scope exists.
    bc_activation* scope = caller;
    if (bc_has_frame(caller)) {
        if (itself && routine->direct) enter_scope_from_frame(bc.running.as<dfn_frame>());
    } else if (itself) {
        scope = caller->scope;
    } else if (!caller->routine->direct) {
        scope = nullptr;
    }
    bc_activation* const callee = push(call, routine);
    // Both routines belong to the same function value, so the new activation points to the cell
    // that the caller was called by.
    callee->called = caller->called;
    callee->names = pock_share(caller->names);
    callee->enclosed = itself ? caller->enclosed : caller->routine->direct;
    callee->caller_waits = ends_caller;
    see_names_of(scope);
    return true;
}

// Passes one argument through the registers to a function outside the workspace's own code. The
// cells are given up only after success, so a refusal leaves the call as it was.
bool bc_call_external(const bc_instruction* call) {
    bc_value* const window = bc.top->window;
    const external_function* const function = exec_external_function(window[call->f.cell].boxed());
    if (!function || !(function->header_flags() & header::right)) return false;
    const bc_value& right = window[call->y.cell];
    if (call->x.present() || !right.is_array() || call->repeated == bc_repeated::power) return false;
    reg.function = pock_share(function);
    // If the function declines, its argument must still be there: argument() would use up that of a plain call.
    reg.right.value = bc_box(call->repeated == bc_repeated::no ? bc_share(right) : argument(call, call->y));
    const bool called = ap_call_at_once();
    bc_let_go(reg.function);
    bc_drop(reg.right.give().get());
    if (!called) return false;
    for (const bc_operand used : {call->y, call->f}) bc_done_with(window, used);
    window[bc_cell_of_answer(call)] = bc_unbox(reg.result.give());
    return true;
}

bool bc_new_space(const bc_instruction* in) {
    bc_value* const window = bc.top->window;
    const bc_value names = window[in->y.cell];
    // Only an empty simple vector will do: no names to copy into the new space.
    const bool names_nothing = names.is_pocket() && names->is_plain() && names->rank() == 1 && names->shape()[0] == 0;
    if (!names_nothing || has_bound_settings()) return false;
    const held space = ns_create_space(nullptr);
    bc_done_with(window, in->y);
    window[in->to] = bc_value::of(space);
    return true;
}

// The right argument is either the class alone or a nested pair of class and constructor argument.
// Both parts are borrowed from it, so it is let go only after the instance has been made.
bool bc_new_instance(const bc_instruction* in) {
    bc_value* const window = bc.top->window;
    const bc_value y = window[in->y.cell];
    if (!y.is_pocket()) return false;
    const bool is_pair = y->is_nested() && y->rank() == 1 && y->shape()[0] == 2;
    const held of_class = is_pair ? y->items()[0] : y.boxed();
    const bc_value argument = is_pair ? bc_value::of(y->items()[1]) : bc_none;
    const std::optional<plain_construction> how = construction_of(in, of_class, argument);
    if (!how) return false;
    // The class gets a reference of its own while the instance is created, and the constructor's
    // argument one that outlives the pair.
    make_instance(in, *how, temp_entry{pock_share(of_class)}, passed_on(argument));
    bc_done_with(window, in->y);
    return true;
}

// Takes class and argument as two items, so no pair has to be built. The items are only looked at
// until the construction is certain; a refusal leaves both where they are.
bool bc_new_instance(const bc_instruction* in, const bc_list_item* pair) {
    bc_value* const window = bc.top->window;
    const bc_value of_class = bc_peek(window, pair[0]), argument = bc_peek(window, pair[1]);
    if (!of_class.is_pocket() || argument.empty()) return false;
    const std::optional<plain_construction> how = construction_of(in, of_class.boxed(), argument);
    if (!how) return false;
    const temp_entry taken{bc_take(window, pair[0].operand).boxed()}; // their cells may be those of the answer
    const bc_value passed = passed_on(argument);
    bc_done_with(window, pair[1].operand);
    make_instance(in, *how, taken, passed);
    return true;
}

// Runs the constructor inside the instance that the instruction before this one has made.
// may_construct() has already made sure of the routine, the room and the items.
[[gnu::flatten]] void bc_construct(const bc_instruction* call) {
    const bc_value* const window = bc.top->window;
    const auto constructor = window[call->f.cell].boxed().as<function_object>();
    const held place = oo_first_level(window[call[-1].to].boxed().as<space_record>())->place();
    enter_defined(push(call, routine_of(call, constructor->code, 0)), constructor, place);
}

// Takes the top activation away in a fixed order: traps and open structures, names and arguments,
// the function, the space, and last the names that were hidden. Its answer must be out of the
// window before, because the cells are released here.
[[gnu::flatten]] void bc_leave(bc_activation* callee) {
    while (bc_latest_trap(callee)) bc_end_trap();
    if (callee->structures) pock_release(callee->structures);
    let_go_of_call(call_with_cells{callee});
    --std::exchange(callee->names, held{})->count; // the function keeps it
    // The activation just below, not `callee->caller`: its window holds the function, even if that
    // call has already ended.
    bc_activation* const caller = callee - 1;
    const bool elsewhere = !callee->outer_space.empty();
    if (const bc_operand f = callee->call->f; !f.kept)
        let_go_of_called(std::exchange(caller->window[f.cell], bc_none).boxed(), elsewhere);
    if (elsewhere) bc_come_back(callee);
    if (callee->hides) bc_show_hidden(callee);
    bc.top = caller;
    // Names of frames are switched back only on arriving at a call with a frame; compositions on
    // the way don't count.
    if (bc.switched && bc_has_frame(with_names(caller))) bc_switch_back();
}

// Fetches the value of the header's result while the names still exist, so it comes before
// bc_leave. False means there is no answer to give here: a value is wanted and the name has none,
// or it holds something that can't be stored.
bool bc_defined_result(const bc_activation* a, bc_value& result) {
    const bc_program& program = *a->routine->program;
    result = bc_none;
    if (program.result_names == 0) return !a->wanted;
    if (program.header & header::result_strand) {
        result = strand_of_results(a, program.first_result, program.result_names);
        if (result.empty()) return false;
    } else {
        const bc_value value = local_value(a, program.first_result);
        if (!bc_is_storable(value)) return value.empty() && !a->wanted;
        // The result gets a reference of its own, as the name will lose its one when the call
        // ends.
        result = value.is_number() ? value : bc_read(value->is_array() ? value.get() : ns_deref_space(value.boxed()));
    }
    // A shy result that nobody wants is dropped, and the call counts as successful without a
    // value.
    if (!a->wanted && program.header & header::shy) bc_assign(result, bc_none);
    return true;
}

} // namespace zalvor
