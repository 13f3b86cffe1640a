// An error in code that the bytecode executor runs may be caught by a :Trap or an error guard in such code. Then the
// program goes on at once, at the :Else for example. Whatever is not so simple is declined: the frames are made, and
// core/errors handles the error from the start.
#include "core/bytecode/arrays/bc_short.h"
#include "core/bytecode/bc_structures.h"
#include "core/errors/caught.h"
#include "core/errors/dmx.h"
#include "core/errors/unwind.h"
#include "core/functions/dfn.h"
#include "core/functions/function.h"
#include "memory/heap/memory1.h"
#include "spaces/doors/signal_doors.h"

#include <ranges>

namespace zalvor {

namespace {

bc_trap* trap_for(std::uint32_t number, const bc_activation* failing) { // the latest that takes it
    for (bc_trap& trap : std::span(bc.traps, bc.trap_count) | std::views::reverse) {
        bc_short numbers;
        if (trap.has_caught || trap.is_left || trap.owner > failing || !numbers.read(trap.error_numbers)) continue;
        if (std::ranges::any_of(numbers.all(), [=](std::int32_t n) { return err_is_meant_by(n, number); }))
            return &trap;
    }
    return nullptr;
}

// Calls that are written in the text of their caller have no function of their own.
bool has_own_function(const bc_activation* a) { return !a->routine->composes && a->call->op != bc_op::call_inner; }
held own_function(const bc_activation* a) { return bc_unbound(a->called->boxed()).function; }

// It does not stand in the text of another function.
bool stands_alone(const dfn_frame* function) {
    return !dfn_static_link(function) && !bc_local_function::is(function) && tfn_own_lines(function).first == 0;
}

bool find_in_stack(held& function) { // that of the nearest call with a frame
    constexpr unsigned near = 16;
    si_frame* f = si_top();
    for (unsigned steps = 0; steps < near && !si_begins_stack(f); ++steps, f = f->below()) {
        if (is_dfn(f)) {
            function = f;
            return stands_alone(function.as<dfn_frame>());
        }
        if (f->frame_class() != frame_kind::context) continue;
        function = f->is_context(entry::running) ? static_cast<context_frame*>(f)->function : held{};
        return is_tfn(function) && function.as<function_object>()->code == reg.code.value;
    }
    return false;
}

// The function in whose text the call stands, like si_function_of for one with a frame. False: it isn't found nearby.
bool find_function(const bc_activation* a, held& function) {
    const held code = bc_tokens_of(a);
    for (; !bc_has_frame(a); --a) {
        if (!has_own_function(a)) continue;
        if (bc_tokens_of(a) != code) return false;
        function = own_function(a);
        if (!is_dfn(function) || stands_alone(function.as<dfn_frame>())) return true;
        if (!code.is(pocket_class::code)) return false; // a typed line may hold several functions
    }
    return reg.code.value == code && find_in_stack(function);
}

bool record_location(const bc_activation* a, const bc_instruction* failing) {
    held function;
    if (a->routine->composes || bc.top->shows_elsewhere || !find_function(a, function)) return false;
    if (!tfn_own_name(function)) function = {};
    err_record_location({temp_entry{pock_share(function)}, temp_entry{pock_share(bc_tokens_of(a))},
                         temp_entry{pock_share(a->names)}, a->routine->program->points[failing->point].failing,
                         a->routine->direct ? unsigned(entry::dfn) : unsigned(entry::running)});
    return true;
}

void release_statement(const bc_activation* a) { // what it has in cells
    for (bc_value& cell :
         std::span(a->window, a->routine->cells - a->routine->own_cells).subspan(bc_window::first_free))
        bc_release(cell);
}

void return_to(const bc_trap& trap) {
    for (; bc.top != trap.owner; bc_leave(bc.top)) release_statement(bc.top);
    release_statement(bc.top);
    while (&trap != &bc.traps[bc.trap_count - 1]) bc_end_trap();
    if (trap.owner->routine->direct) bc_unbind(trap.later_bindings);
}

// Since the latest traps began nothing has been caught, so they began with the ⎕DMX that is in force.
void keep_diagnostics() {
    for (bc_trap& trap : std::span(bc.traps, bc.trap_count) | std::views::reverse) {
        if (trap.has_diagnostics) return;
        trap.has_diagnostics = true;
        trap.diagnostics = pock_share(thr_running()->diagnostics);
    }
}

const bc_instruction* catch_in(const bc_activation* a, const bc_instruction* failing, const apl_error& error) {
    if (a->routine->stored) return nullptr;
    si_cut_back_to(bc.frame.as<si_frame>()); // an operator may have pushed its own
    if (!err_may_be_caught_at_once(error)) return nullptr;
    bc_trap* const trap = trap_for(err_number(), a);
    if (!trap || trap->begun->target == 0) return nullptr;
    const ws_reserve room;
    bool recorded = false;
    if (err_guard([&] { recorded = record_location(a, failing); }) != 0 || !recorded) return nullptr;
    const bc_instruction& begun = *trap->begun;
    if (!trap->owner->routine->direct && !bc_pop_structures(trap->owner, begun.name)) return nullptr;

    err_release_registers();
    return_to(*trap);
    keep_diagnostics();
    trap->has_caught = true;
    dmx_record_error(error);
    if (!begun.flag) bc_end_trap(); // else an :Else or an error guard's expression runs under it
    return &begun + std::int32_t(begun.target);
}

} // namespace

const bc_instruction* bc_catch(const bc_instruction* failing, const apl_error& error) {
    return bc.trap_count == 0 ? nullptr : catch_in(bc.top, failing, error);
}

const bc_instruction* bc_catch_signal(const bc_instruction* signal) {
    const bc_activation* const a = bc.top;
    const bc_value number = a->window[signal->y.cell];
    const bool is_plain_call = !bc_has_frame(a) && a->caller == a - 1 && !a->caller_waits;
    if (bc.trap_count == 0 || !is_plain_call || !number.is_whole()) return nullptr;
    if (number.integer() <= 0 || !err_is_plain(std::uint32_t(number.integer()))) return nullptr;
    return catch_in(a - 1, a->call, err_signalled(std::uint32_t(number.integer())));
}

} // namespace zalvor
