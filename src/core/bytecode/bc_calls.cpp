// Calls without frames: which functions can do without one, their local names, and whose names they see.
#include "core/bytecode/bc_cache.h"
#include "core/bytecode/bc_machine.h"
#include "core/bytecode/bc_stored.h"
#include "core/functions/dfn.h"
#include "spaces/shadow.h"
#include "spaces/sysvars/quadvar.h"

namespace zalvor {

namespace {

// What a binding saves of a name's type and puts back later; the other bits are left alone by
// binding, unbinding and exchanging.
constexpr word local_flags = symtab_entry::class_bits | symtab_entry::localised | symtab_entry::is_public;

// Each call instruction remembers the place of the entry it used last. Entries can be replaced, so
// code and body are compared before that place is believed, and a search follows if they differ.
// Null means that there is no program, or that its routine needs a frame.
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

// To be asked before push, which checks nothing itself. A callee's window begins where the
// caller's cells end, so a caller with 10 cells and a callee with 6 need 16 from the start of the
// caller's window. `names` is the number of bindings the call will add at once.
bool has_room(const bc_routine* routine, word names) {
    const bc_activation* const caller = bc.top;
    return caller + 1 != std::end(bc.activations) && bc.bindings_top + names <= std::end(bc.bindings) &&
           caller->window + caller->routine->cells + routine->cells <= std::end(bc.cells);
}

bool is_wanted(const bc_instruction* call) {
    return call->wanted == bc_wanted::as_by_caller ? bc.top->wanted : call->wanted == bc_wanted::yes;
}

// A call for each item does not count, since the caller has to go on with the items that follow.
bool is_tail_call(const bc_instruction* call) { return call->wanted == bc_wanted::as_by_caller && !call->for_each; }

// An argument, or its item whose turn it is.
inline bc_value argument(const bc_instruction* call, bc_operand which) {
    bc_value* const window = bc.top->window;
    if (!call->for_each || !which.present()) return bc_take(window, which);
    // Cell to + 1 holds the number of the current item.
    return bc_item(window[which.cell], word(window[call->to + 1].integer()));
}

inline bc_activation* push(const bc_instruction* call, const bc_routine* routine, bc_value alpha, bc_value omega) {
    bc_activation* const caller = bc.top;
    bc_value* const from = caller->window;
    // The windows lie end to end in bc.cells. The callee starts with the caller's function and
    // names_word, which is right for an inner function of the same code; call_direct and
    // call_defined overwrite both. bindings_top is recorded as the point down to which the
    // callee's names are later unbound.
    bc_value* const window = from + caller->routine->cells;
    window[bc_window::omega] = omega;
    window[bc_window::alpha] = alpha;
    window[bc_window::nothing] = bc_none;
    bc_activation* const callee = caller + 1;
    *callee = {routine, window, caller->function, call, bc.bindings_top, nullptr, caller->names_word, is_wanted(call),
               false,   false};
    return bc.top = callee;
}

inline bc_activation* push(const bc_instruction* call, const bc_routine* routine) {
    bc_value omega = argument(call, call->y);
    if (!call->for_each) return push(call, routine, argument(call, call->x), omega);
    bc_value& waiting = bc.top->window[call->to + 2] = omega; // fetching the other item may move it
    const bc_value alpha = argument(call, call->x);
    // The waiting cell is emptied as its value passes to the callee's window, so that the value
    // does not have two owners.
    return push(call, routine, alpha, std::exchange(waiting, bc_none));
}

// A function that ends by calling itself begins again.
bool restart(const bc_instruction* call) {
    bc_value* const window = bc.top->window;
    // Both new arguments are taken before the old ones are released, because the call may pass on
    // an old one, for instance with ⍺ and ⍵ exchanged. Window and activation are used again, so
    // this recursion needs no more room however deep it goes.
    const bc_value omega = bc_take(window, call->y), alpha = bc_take(window, call->x);
    bc_done_with(window, call->f);
    bc_unbind(bc.top->bindings);
    bc_release(window[bc_window::omega]);
    bc_release(window[bc_window::alpha]);
    window[bc_window::omega] = omega;
    window[bc_window::alpha] = alpha;
    return true;
}

// The names of a defined function stay in sight.
bool has_own_scope(const bc_activation* a) { return a && !bc_has_frame(a) && a->routine->direct; }

// Puts out of sight the names bound between the callee and the scope it is to see. The names of
// activation a are the bindings from a->bindings up to a[1].bindings. Going on from a->scope and
// not from a - 1 passes over activations whose names were already hidden when a was called;
// exchanging those again would bring them back. bc_show_hidden follows the same path in reverse.
void see_names_of(bc_activation* scope) {
    bc_activation* const callee = bc.top;
    callee->scope = scope;
    if (bc.bindings_top == bc.bindings) return;
    for (bc_activation* a = callee - 1; a != scope && has_own_scope(a); a = a->scope) {
        callee->hides |= a->bindings != a[1].bindings;
        bc_exchange(a->bindings, a[1].bindings, true);
    }
}

// The caller has a frame: the scopes are switched as for any call.
void switch_scope(const dfn_frame* function) {
    dfn_frame* const running = bc.running.as<dfn_frame>();
    dfn_frame* const scope = dfn_scope_of_call(function, running);
    // The callee sees what the running function sees already, so nothing is switched and nothing
    // has to be undone.
    if (scope == running) return;
    // Tells that bc_switch_back is due. It needs bc.scope and bc.brought_names as they are set
    // here.
    bc.switched = true;
    si_release_shared(bc.scope);
    bc.scope = pock_share(held(scope));
    bc.brought_names = dfn_switch_scope(running, scope);
}

// ⎕FR may be among the names that a switch exchanges.
void enter_scope_from_frame(const dfn_frame* function) {
    switch_scope(function);
    if (bc.switched) bc.decimal = decimal_arithmetic();
}

// Whether the scopes lead from here to an activation with a frame. A null scope on the way, as
// under a defined function, ends the search with false.
bool sees_first_scope(const bc_activation* a) {
    while (a && !bc_has_frame(a)) a = a->scope;
    return a != nullptr;
}

// An inner function has the function and names_word of its caller, so this yields the code of the
// whole function around it.
held code_of(const bc_activation* a) {
    if (a->names_word == register_names_word) return reg.code.value;
    const held function = a->function->boxed();
    return is_dfn(function) ? function.as<dfn_frame>()->code : function.as<function_object>()->code;
}

bool is_large(bc_value v) {
    // A block of 1024 words is not yet large, one of 1025 is.
    constexpr std::int64_t most_words = 1024;
    return v.is_pocket() && v->block_words() > most_words;
}

// Chooses the activation whose names the callee may see, then pushes the callee and hides what
// lies between. Each refusal comes before the scope is switched or anything is pushed, so after
// false the call can still be made in another way.
bool call_direct(const bc_instruction* call, const dfn_frame* function, const bc_routine* routine) {
    if (!has_room(routine, 0)) return false;
    bc_activation* const caller = bc.top;
    const dfn_frame* const enclosing = dfn_static_link(function);
    bc_activation* scope = bc.activations;
    if (bc_has_frame(caller)) {
        if (enclosing || bc.running) enter_scope_from_frame(function);
    } else if (enclosing) {
        // The callee needs the names of the function around it. Without a frame to switch from,
        // that works only if these are the names bc.scope already stands for and the caller's
        // scopes lead back to them.
        if (held(enclosing) != bc.scope || !sees_first_scope(caller)) return false;
        if (is_tail_call(call) && is_large(caller->window[bc_window::omega])) return false; // it would be let go
    } else if (routine == caller->routine && !caller->enclosed) {
        if (is_tail_call(call)) return restart(call);
        // A recursive call sees what its caller sees, but not the caller's own names.
        scope = caller->scope;
    } else {
        // The callee may be the function around the caller, whose earlier call would then end here.
        if (is_tail_call(call) && caller->enclosed && function->code == code_of(caller)) return false;
        // Null lets see_names_of stop at once at a defined caller, whose names stay visible.
        scope = caller->routine->direct ? caller : nullptr;
    }
    bc_activation* const callee = push(call, routine);
    // Points to the caller's cell and not to the function, so the cell must keep the function
    // until the callee ends.
    callee->function = caller->window + call->f.cell;
    callee->names_word = dfn_names_word;
    callee->enclosed = enclosing != nullptr;
    see_names_of(scope);
    return true;
}

// The header needs a right argument and must have none of the refused flags. With left and
// left_optional both set it suits calls with and without a left argument; with left alone it suits
// only calls that have one, and without left only those that have none.
bool suits(const function_object* function, bool monadic) {
    const std::uint32_t flags = function->header_flags();
    if (flags & (header::left_operand | header::right_strand | header::result_strand) || !(flags & header::right))
        return false;
    if (monadic ? flags & header::left && !(flags & header::left_optional) : !(flags & header::left)) return false;
    return function->attached.empty();
}

// A missing list is refused here, because call_defined and localise_header read the list without
// asking.
bool has_plain_names(local_frame* names) {
    return names && std::all_of(names->begin(), names->end(), [](const local_entry& e) {
               return local_kind(e.flags) != local_kind::system && bc_is_here(e.name.as<symtab_entry>());
           });
}

void localise_header(bc_activation* callee) { // the arguments are in their registers
    for (const local_entry& planned : *callee->function->boxed().as<function_object>()->locals.as<local_frame>()) {
        const auto entry = planned.name.as<symtab_entry>();
        // Binding comes first: it puts the outer value away and leaves the name empty. The result
        // and ordinary locals stay that way, while labels and arguments get their values below.
        bc_bind(entry);
        const auto kind = local_kind(planned.flags);
        if (kind == local_kind::label) {
            // The function keeps its planned value for later calls, so a label shares it; an
            // argument is handed over from its register instead.
            entry->value = pock_share(planned.value);
            entry->classify(name_class::label);
        } else if (kind == local_kind::left || kind == local_kind::right) {
            entry->value = (kind == local_kind::left ? reg.left : reg.right).give();
            entry->classify(shadow_class_of_argument(entry->value));
        }
    }
}

bool call_defined(const bc_instruction* call, const function_object* function, const bc_routine* routine) {
    const bool stored = routine->stored;
    // Checked before the registers are written. Header names take one binding each; a stored
    // routine binds none here.
    if (!has_room(routine, stored ? 0 : function->locals.as<local_frame>()->entries)) return false;
    // Found before push, which moves bc.top on to the callee.
    const bc_value* const cell = bc.top->window + call->f.cell;
    if (!stored) {
        // localise_header takes the arguments from these registers, so the callee's window gets
        // bc_none for both.
        reg.right.value = bc_box(argument(call, call->y));
        reg.left.value = bc_box(argument(call, call->x));
    }
    bc_activation* const callee = stored ? push(call, routine) : push(call, routine, bc_none, bc_none);
    callee->function = cell;
    callee->names_word = defined_names_word;
    if (!stored) localise_header(callee);
    return true;
}

} // namespace

// The outer value moves into the binding without being counted again, while the entry itself gains
// a reference that bc_unbind takes back. There must be room for the binding, which has_room checks
// for header names.
void bc_bind(symtab_entry* entry) {
    ++entry->count;
    *bc.bindings_top++ = {entry, std::exchange(entry->value, held{}), entry->type & local_flags};
    entry->type = (entry->type & ~symtab_entry::class_bits) | symtab_entry::localised;
}

// The name table outlasts the binding, so the entry stays.
void bc_unbind(bc_binding* down_to) {
    while (bc.bindings_top != down_to) {
        // The newest binding goes first, so a name bound twice ends with its outermost value: x is
        // 1, is bound and set to 2, then bound again and set to 3; unbinding gives back 2, then 1.
        const bc_binding& b = *--bc.bindings_top;
        const auto entry = b.entry.as<symtab_entry>();
        const held local = std::exchange(entry->value, b.value);
        entry->type = (entry->type & ~local_flags) | b.flags;
        --entry->count;
        if (local.is_pocket()) bc_drop(local.get());
    }
}

// Swaps names with their saved values, last to first on the way out and first to last on the way
// back. The order matters when a name is bound twice. With saved values 1 and 2 and the name at 3,
// going out leaves the name at 1 and the bindings holding 2 and 3; going back restores 1 and 2,
// with 3 in the name.
void bc_exchange(bc_binding* first, bc_binding* end, bool out) {
    for (std::ptrdiff_t i = 0; i < end - first; ++i) {
        bc_binding& b = out ? end[-1 - i] : first[i];
        const auto entry = b.entry.as<symtab_entry>();
        std::swap(entry->value, b.value);
        entry->type = (entry->type & ~local_flags) | std::exchange(b.flags, entry->type & local_flags);
    }
}

// Undoes see_names_of for this callee. The scopes can be followed only from the inside outwards,
// but the names must come back outermost first, so the path is collected and then walked
// backwards. callee->scope must still be what it was at the call.
void bc_show_hidden(bc_activation* callee) {
    bc_activation* hidden[bc_machine_state::most_activations];
    unsigned count = 0;
    for (bc_activation* a = callee - 1; a != callee->scope && has_own_scope(a); a = a->scope) hidden[count++] = a;
    while (count-- != 0) bc_exchange(hidden[count]->bindings, hidden[count][1].bindings, false);
}

void bc_switch_back() {
    bc.switched = false;
    dfn_return_to_scope(bc.scope.as<dfn_frame>(), bc.running.as<dfn_frame>(), bc.brought_names);
    si_release_shared(bc.scope);
    // From here bc.scope again holds a share of the running function, in place of the scope that
    // switch_scope put there.
    bc.scope = pock_share(bc.running);
    bc.decimal = decimal_arithmetic();
}

// Finds the routine for a call without a frame, or null if the function cannot do without one.
// Functions with stops are refused, as are direct ones of another kind than function.
const bc_routine* bc_callee(const bc_instruction* call, held function) {
    if (is_dfn(function)) {
        const auto direct = function.as<dfn_frame>();
        if (direct->kind_of() != dfn_frame::function || direct->flags & dfn_frame::has_stops) return nullptr;
        // A function that has bytecode is looked up by that and its entry, others by their code
        // and body.
        return direct->bytecode ? routine_of(call, direct->bytecode, direct->bytecode_entry)
                                : routine_of(call, direct->code, direct->body);
    }
    const auto defined = function.as<function_object>();
    if (!is_tfn(function) || !suits(defined, !call->x.present())) return nullptr;
    if (defined->compiled)
        return bc_is_watched(defined) ? nullptr : routine_of(call, defined->compiled, bc_first_entry);
    const bc_routine* const routine = routine_of(call, defined->code, 0);
    return routine && has_plain_names(defined->locals.as<local_frame>()) ? routine : nullptr;
}

// What the cell holds is known only when the call runs, so the routine is looked up each time.
// After false no arguments have been taken and nothing has been pushed.
bool bc_call(const bc_instruction* call) {
    const held function = bc.top->window[call->f.cell].boxed();
    const bc_routine* const routine = bc_callee(call, function);
    if (!routine) return false;
    return routine->direct ? call_direct(call, function.as<dfn_frame>(), routine)
                           : call_defined(call, function.as<function_object>(), routine);
}

bool bc_call_inner(const bc_instruction* call) {
    bc_activation* const caller = bc.top;
    const bool itself = call->flag;
    const bc_routine* const routine = itself ? caller->routine : &caller->routine->program->routines[call->target];
    // Comes before has_room because restarting takes no new room. A caller with a frame is left
    // out and gets an ordinary push.
    if (itself && is_tail_call(call) && !bc_has_frame(caller)) return restart(call);
    if (routine->needs_frame || !has_room(routine, 0)) return false;
    bc_activation* scope = caller;
    if (!bc_has_frame(caller))
        scope = itself ? caller->scope : caller->routine->direct ? caller : nullptr;
    else if (itself && routine->direct)
        enter_scope_from_frame(bc.running.as<dfn_frame>());
    // A function within a direct one is enclosed; one calling itself stays as it was.
    push(call, routine)->enclosed = itself ? caller->enclosed : caller->routine->direct;
    see_names_of(scope);
    return true;
}

// Reads the result from the name the header gives it, so it must run while the callee's names are
// still bound. False means that no usable value was found: the name holds something other than an
// array variable, or nothing was set though a result is wanted.
bool bc_defined_result(const bc_activation* a, bc_value& result) {
    const auto function = a->function->boxed().as<function_object>();
    result = bc_none;
    for (const local_entry& planned : *function->locals.as<local_frame>()) {
        const auto entry = planned.name.as<symtab_entry>();
        if (local_kind(planned.flags) != local_kind::result || entry->classified() == name_class::undefined) continue;
        if (entry->classified() != name_class::variable || !entry->value->is_array()) return false;
        // A shy result that nobody wants stays bc_none, and the call still succeeds.
        if (a->wanted || !(function->header_flags() & header::shy)) result = bc_read(entry->value.get());
        return true;
    }
    return !a->wanted;
}

} // namespace zalvor
