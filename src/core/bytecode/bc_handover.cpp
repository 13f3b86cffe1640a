// From the bytecode executor to the token executor. All local names get their outer values back; then the calls are
// made again, the outermost first and this time with frames, and each statement is set up as far as it had come.
#include "arrays/select/selassi.h"
#include "classes/oo_ctors.h"
#include "core/bytecode/arrays/bc_functions.h"
#include "core/bytecode/bc_variables.h"
#include "core/bytecode/stored/bc_stored.h"
#include "core/doors/bytecode.h"
#include "core/doors/detour.h"
#include "core/functions/dfn.h"
#include "core/parse.h"
#include "core/safepoint.h"
#include "core/statements.h"
#include "core/structures/ctrl_traps.h"
#include "operators/op.h"
#include "operators/reduce/fold.h"
#include "syntax/scan.h"

namespace zalvor {

namespace {

bc_binding* end_of_bindings(const bc_activation* a) { return a == bc.top ? bc.bindings_top : a[1].bindings; }

// Afterwards the bindings hold the local values.
void restore_outer_names() {
    for (bc_activation* a = bc.top; !bc_has_frame(a); --a) {
        bc_exchange(a->bindings, end_of_bindings(a), true);
        if (a->outer_space) bc_come_back(a);
        if (a->hides) bc_show_hidden(a);
    }
    if (bc.switched) bc_switch_back();
}

void let_go_of_frames() {
    bc_activation& first = bc.activations[0];
    if (first.structures) bc.frame.as<context_frame>()->structures = std::exchange(first.structures, held{});
    for (held* kept : {&first.names, &bc.frame, &bc.running, &bc.scope}) bc_let_go(*kept);
    if (bc.pending_function) reg.pending_function = std::exchange(bc.pending_function, held{});
    exec.modes.result_expected = bc.result_expected;
}

void release_cells() {
    while (bc.trap_count != 0) bc_forget_trap();
    for (bc_value* cell = bc.top->window + bc.top->routine->cells; cell != bc.cells;) bc_release(*--cell);
    for (bc_activation* a = bc.top; !bc_has_frame(a); --a) {
        pock_release(a->names);
        pock_release(a->structures);
    }
    pock_release(bc.bytecode);
    pock_release(bc.spare_structure);
    bc.top = nullptr;
    bc_running = false;
}

// An interrupt waits until the frames stand; after an error, so may a full workspace.
class handing_over {
    const bool armed_ = std::exchange(ws_interrupts_armed, false);
    std::optional<ws_reserve> room_;

  public:
    explicit handing_over(bc_reason why) {
        if (why >= bc_reason::error) room_.emplace();
    }
    ~handing_over() {
        while (bc.bindings_top != bc.bindings) {
            bc_binding& b = *--bc.bindings_top;
            pock_release(b.value);
            pock_release(b.entry);
        }
        release_cells();
        ws_interrupts_armed = armed_;
    }
};

held value_of(const bc_list_item& item, const bc_value* window) { return bc_box(bc_share(bc_peek(window, item))); }

void restore_statement(const bc_activation* a, const bc_statement& statement) {
    if (a->routine->direct) {
        si_top<dfn_frame>()->resume = statement.resume;
    } else {
        const bool has_lines = reg.code->kind() == pocket_class::code;
        if (has_lines) si_top<context_frame>()->line = statement.line;
        if (statement.remaining >= 0) {
            const auto code = reg.code.value.as<code_pocket>();
            token_pointer() = has_lines ? code->at(code->lines()[statement.line].offset())
                                        : reg.code->data() + reg.code->item_count() - 1;
            si_open_statement_list();
            si_top<statement_frame>()->remaining = std::uint32_t(statement.remaining);
        }
        exec.modes.statement_value = exec.modes.traced = 0;
    }
    exec.modes.result_expected = 1;
    exec.modes.function_expression = exec.returned = no_function;
}

void restore_registers(const bc_level& level, const bc_value* window, bool with_arguments) {
    reg.function = bc_make_function(level.function, window);
    exec.statement_offset = level.statement_offset;
    exec.modes.target = level.target;
    if (!with_arguments) return;
    reg.right.set(level.selects ? pock_share(held(exec_name_entry(level.place))) : value_of(level.right, window));
    if (level.selects) selassi_take_place(reg.right);
    for (const bc_list_item& part : level.left) {
        reg.result.set(value_of(part, window));
        const bool strand = !reg.left.empty();
        if (strand && exec_form_strand(part.single, exec.modes.pending_single, false) != action::act_none)
            err_signal(err::nonce);
        reg.left.take(reg.result);
        exec.modes.pending_single = part.single && !strand;
    }
}

// A level has those around it restored first. They are few, since the translation limits how deep parentheses nest.
void restore_level(const bc_activation* a, std::uint32_t number, bool with_arguments) {
    const bc_level& level = a->routine->program->levels[number];
    if (level.outer != bc_nowhere) restore_level(a, level.outer, true);
    switch (level.by) {
    case bc_level::opening::statement: break;
    case bc_level::opening::semicolon:
        reg.result.take(reg.left);
        exec_push_index_item();
        break;
    case bc_level::opening::parenthesis:
    case bc_level::opening::bracket:
        si_push_arg_frame(level.by == bc_level::opening::bracket ? group::bracket : group::parenthesis);
        si_top<argument_frame>()->bracket = level.opened_at;
        break;
    }
    restore_registers(level, a->window, with_arguments);
}

void expect_result(const bc_instruction* call) {
    if (call->wanted == bc_wanted::no) exec.modes.result_expected = 0;
    if (call->wanted != bc_wanted::as_by_caller) return;
    const auto frame = si_top<dfn_frame>();
    frame->flags |= dfn_frame::produced_value;
    exec.modes.result_expected = frame->caller_modes.result_expected;
}

// The name at the token pointer is read: a niladic function, or a property.
void begin_niladic_call(const bc_instruction* call, const bc_value& cell) {
    const auto called = [&] { return bc_unbound(cell.boxed()); };
    const bool is_property = exec_is_cell(cell.boxed());
    if (!is_property) expect_result(call);
    if (*token_pointer() == token::reference_end)
        exec_skip_to_last_segment(temp_entry{pock_share(called().place ? called().place : reg.current_space)});
    token_pointer() -= tok_token_bytes(token_pointer());
    exec.modes.current_single = 1;
    if (is_property) {
        if (reg.function.empty()) exec.statement_offset = word(token_pointer() + 1 - code_start());
        exec_begin_detour(entry::detour, action::act_value_ready, &reg.result);
        ns_enter_place(called().place);
        reg.function = pock_share(called().function);
    } else {
        reg.pending_function = pock_share(called().function);
        exec_begin_niladic_call(temp_entry{pock_share(called().place)});
    }
}

// ⎕NEW: the instruction before this call has made the instance.
void begin_construction(const bc_instruction* call, const bc_value* window) {
    const bc_instruction& making = call[-1];
    expect_result(&making);
    const temp_entry instance{pock_share(window[making.to].boxed())},
        constructor{pock_share(window[call->f.cell].boxed())},
        place{pock_share(oo_first_level(instance.value.as<space_record>())->place())};
    oo_begin_construction(instance, constructor, place);
}

// In f⍣g: `call` is that of f, that of g, or the until_next behind them. For the latter the result register gets the
// answer of g.
void stand_in_until(const bc_instruction* call, const bc_value* window) {
    const auto give = [&](slot& s, bc_cell cell) { s.set(bc_box(bc_share(window[cell]))); };
    give(reg.right, call->y.cell);
    if (call->repeated == bc_repeated::until_test) give(reg.result, call->x.cell);
    op_power_go_on_until(call->repeated == bc_repeated::until_test);
    if (call->op != bc_op::until_next) return;
    reg.left.release();
    reg.right.release();
    pock_release(reg.function);
    give(reg.result, call->to);
}

// How many answers f\ has had before this call. They go into the result register. The instructions of f\ are
// `beginning`, the call, `power_next` and `each_next`, whose cells hold the answers.
word take_answers_of_beginnings(const bc_instruction* call, bc_value* window) {
    if (call[-1].op != bc_op::beginning) return 0;
    const bc_instruction& next = call[2];
    const word count = word(window[next.counter()].integer());
    bc_nest_answers(window[next.to], count);
    reg.result.set(std::exchange(window[next.to], bc_none).boxed());
    return count;
}

} // namespace

void bc_stand_in_repeated_call(const bc_instruction* call, bc_value* window) {
    const auto give = [&](slot& s, bc_cell cell) { s.set(bc_box(bc_share(window[cell]))); };
    const word count = word(window[call->counter()].integer());
    switch (call->repeated) {
    case bc_repeated::no:
    case bc_repeated::until:
    case bc_repeated::until_test: break;
    case bc_repeated::for_each:
        bc_nest_answers(window[call->to], count);
        reg.result.set(std::exchange(window[call->to], bc_none).boxed());
        give(reg.left, call->x.cell);
        give(reg.right, call->y.cell);
        bc_is_by_cells(call) ? op_cells_go_on_at(count) : op_each_go_on_at(count);
        break;
    case bc_repeated::power:
        give(reg.right, call->latest());
        op_power_go_on(count - 1);
        break;
    case bc_repeated::reduce:
        op_fold_go_on(count, take_answers_of_beginnings(call, window));
        give(reg.right, call->latest());
        break;
    }
}

namespace {

void stand_in_call(const bc_activation* a, const bc_instruction* call) {
    const bc_point& point = a->routine->program->points[call->point];
    restore_statement(a, a->routine->program->statements[point.statement]);
    // The arguments of a plain call come with its own frame: see push_frame.
    restore_level(a, point.level, call->repeated != bc_repeated::no || !call->y.present());
    token_pointer() = code_start() + point.token;
    if (!call->y.present()) return begin_niladic_call(call, a->window[call->f.cell]);
    exec.statement_offset = point.failing;
    if (point.pending != bc_window::nothing) {
        reg.pending_function = pock_share(a->window[point.pending].boxed());
        token_pointer() = code_start() + point.behind_pending;
    }
    if (point.for_guard) si_top<dfn_frame>()->flags |= dfn_frame::taking_guard;
    if (call->op == bc_op::construct) return begin_construction(call, a->window);
    expect_result(call);
    if (bc_is_until(call->repeated)) return stand_in_until(call, a->window);
    bc_stand_in_repeated_call(call, a->window);
}

// The function in its register may be bound to a place.
void go_to_its_place() {
    const held place = bc_unbound(reg.function).place;
    if (place.empty()) return;
    if (place != ns_current_place()) {
        ns_push_space_frame();
        ns_enter_place(bc_unbound(reg.function).place);
    }
    pock_install(reg.function, bc_unbound(reg.function).function);
}

void give_local_value(bc_binding& b) {
    const auto entry = b.entry.as<symtab_entry>();
    if (bc_local_function::is(b.value)) bc_local_function::adopt(b.value.as<dfn_frame>(), reg.si_top);
    std::swap(bc_value_in_force(b), b.value);
    entry->type = (entry->type & ~symtab_entry::class_bits) | (b.flags & symtab_entry::class_bits);
}

void localise_in_direct(bc_binding& b) {
    if (b.of_setting) {
        dfn_localise_sysvar(b.name);
    } else {
        exec_name_entry(b.name); // the table may speak of another space
        dfn_localise_name(b.name);
    }
    give_local_value(b);
}

// The names that the activation has kept in cells get their values; its frame is on top. Those of a direct function
// become local in their order with its bindings, of which this gives the first that comes later.
bc_binding* give_own_names(const bc_activation* a) {
    bc_binding* next = a->bindings;
    if (a->routine->own_cells == 0) return next;
    const std::uint16_t* name = a->routine->program->own_names.data() + a->routine->first_own_name;
    for (bc_value& own : a->own_cells()) {
        const unsigned index = *name++;
        if (own.bits == bc_elsewhere.bits || (own.empty() && a->routine->direct)) continue;
        if (a->routine->direct) {
            const std::size_t place = bc_order_of(*a->routine, index);
            while (next != end_of_bindings(a) && bc_order_of(*a->routine, *next) < place) localise_in_direct(*next++);
        }
        exec_name_entry(index); // the table may speak of another space
        if (a->routine->direct) dfn_localise_name(index);
        symtab_entry* const entry = exec_name_entry(index);
        if (entry->classified() == name_class::label) continue;
        entry->classify(name_class::undefined);
        pock_release(entry->value);
        if (!own.empty()) bc_replace_value(entry, std::exchange(own, bc_none));
    }
    return next;
}

// A call's frame is pushed with arguments that only have the right form. What ⍵, ⍺ and the local names hold by now
// comes into it afterwards.
void give_stand_in_arguments(const bc_activation* a) {
    const bc_program& program = *a->routine->program;
    reg.left.set(a->call->x.present() ? pock_bool_zero() : held{});
    const bool has_right = a->call->op == bc_op::construct ? program.header & header::right : a->call->y.present();
    reg.right.set(has_right ? pock_bool_zero() : held{});
    if (a->routine->direct || !(program.header & header::right_strand)) return;
    reg.right.set(pock_new(element_type::int8, 1, program.right_names));
    std::fill_n(reg.right->data(), program.right_names, 0);
}

// Its frame is on top. The names of a direct function become local in their order with its error guards.
void begin_traps(const bc_activation* a, bc_binding* next) {
    const auto localise_up_to = [&](bc_binding* end) {
        if (a->routine->direct) std::for_each(std::exchange(next, end), end, localise_in_direct);
    };
    for (bc_trap& trap : std::span(bc.traps, bc.trap_count)) {
        if (trap.owner != a) continue;
        localise_up_to(trap.later_bindings);
        bc_exchange_diagnostics(trap); // for the trap's frame keeps the ⎕DMX of when the trap began
        reg.right.set(bc_box(bc_share(trap.error_numbers)));
        a->routine->direct ? dfn_set_error_guard(trap.begun->function)
                           : ctrl_trap_begin(trap.begun->function, trap.begun->name);
        if (trap.has_caught)
            ctrl_disarm_latest_trap();
        else if (trap.is_left)
            ctrl_leave_latest_trap();
        bc_exchange_diagnostics(trap);
    }
    localise_up_to(end_of_bindings(a));
}

void push_direct_frame(const bc_activation* a) {
    dfn_push_call();
    for (const auto& [cell, word] :
         {std::pair{bc_window::omega, &dfn_frame::omega}, {bc_window::alpha, &dfn_frame::alpha}}) {
        held value = bc_box(bc_share(a->window[cell]));
        std::swap(si_top<dfn_frame>()->*word, value);
        pock_release(value);
    }
}

void adopt_operands(const bc_activation* a) { // the braces that it has given to an operator; its frame is on top
    for (const bc_value value : std::span(a->window, a->routine->cells))
        if (value.is_pocket() && bc_local_function::is(value.boxed()))
            if (const auto function = value.boxed().as<dfn_frame>(); bc_local_function::home(function) == a)
                bc_local_function::adopt(function, reg.si_top);
}

// Makes the frame of the call, whose function is in the function register. A composition has none of its own: see
// bc_stand_in_composition.
void push_frame(bc_activation* a) {
    if (a->routine->composes) return;
    go_to_its_place();
    give_stand_in_arguments(a);
    if (a->routine->stored) {
        a->routine->direct ? dfn_push_call() : si_push_call();
        reg.left.release();
        reg.right.release();
    } else if (a->routine->direct) {
        push_direct_frame(a);
    } else {
        si_push_call();
        std::for_each(a->bindings, end_of_bindings(a), give_local_value);
        si_top<context_frame>()->structures = std::exchange(a->structures, held{});
    }
    adopt_operands(a);
    begin_traps(a, give_own_names(a));
}

void stand_in_operator(const bc_activation& called) { // or whoever else has asked for the call
    bc_leave_to_operator(called.call->repeated);
    reg.function = pock_share(called.called->boxed());
}

// An operator is in the midst of its calls, and this one needs a frame.
bool is_under_way(const bc_instruction* call, const bc_value* window) {
    if (call->op == bc_op::until_next) return true;
    if (call->op != bc_op::call && call->op != bc_op::call_inner) return false;
    return bc_is_until(call->repeated) || call->repeated == bc_repeated::power ||
           call->repeated == bc_repeated::reduce ||
           (call->repeated == bc_repeated::for_each && window[call->counter()].integer() != 0);
}

// In a part that declines or fails, or whose call is about to begin.
action stand_in_part(const bc_activation* a, const bc_instruction* at) {
    if (at->op == bc_op::result) return action::act_check_result; // the last part has given none
    const bool begins = at->repeated == bc_repeated::for_each && !is_under_way(at, a->window);
    bc_stand_in_composition(a, begins ? a->routine->entry : at);
    return action::act_apply_then_resume;
}

action stand_at(const bc_instruction* at, bc_reason why) {
    const bc_activation* const a = bc.top;
    if (a->routine->composes) return stand_in_part(a, at);
    if (why == bc_reason::declined && is_under_way(at, a->window)) {
        stand_in_call(a, at);
        return at->op == bc_op::until_next ? action::act_resume_operator : action::act_apply_then_resume;
    }
    const bc_program& program = *a->routine->program;
    const bc_point& point = program.points[at->point];
    const bc_statement& statement = program.statements[point.statement];
    restore_statement(a, statement);
    token_pointer() = code_start() + point.token;
    switch (why) {
    case bc_reason::error: exec.statement_offset = point.failing; return action::act_none;
    case bc_reason::result: reg.result.set(bc_box(bc_take(a->window, at->y))); return action::act_check_result;
    case bc_reason::attention: token_pointer() = code_start() + statement.first_token; break;
    case bc_reason::error_to_repeat:
    case bc_reason::declined:
        if (point.level != bc_nowhere) restore_level(a, point.level, true);
        if (reg.function.bits != token::open_bracket || reg.left.empty()) break;
        reg.result.take(reg.left); // brackets that apply to it do so before the next token is read
        exec.modes.current_single = exec.modes.pending_single;
        return action::act_resume_result_value;
    }
    if (at->op == bc_op::exit || (at->op == bc_op::leave && at->flag)) return action::act_run_line;
    return why == bc_reason::attention ? action::act_start_line : action::act_next_token;
}

} // namespace

void bc_rest() {
    if (bc.bindings_top != bc.bindings) bc_unbind(bc.bindings);
    if (bc.switched) bc_switch_back();
    let_go_of_frames();
    release_cells();
}

action bc_hand_over(const bc_instruction* at, bc_reason why) {
    if (why == bc_reason::attention && at->op == bc_op::result && !at->y.present())
        why = bc_reason::result; // behind the last statement none is left to begin
    const bc_program* const program = bc.top->routine->program;
    const bool begins_line = program && program->statements[program->points[at->point].statement].begins_line;
    const bool stored = bc.top->routine->stored;
    action next;
    {
        const handing_over meanwhile(why);
        if (why >= bc_reason::error) {
            si_cut_back_to(bc.frame.as<si_frame>());
            for (unsigned i = 1; i < register_count; ++i) register_at(i).release();
            pock_release(reg.function);
        }
        restore_outer_names();
        let_go_of_frames();
        begin_traps(bc.activations, give_own_names(bc.activations));
        for (bc_activation* a = bc.activations; a != bc.top; push_frame(++a)) {
            if (a->routine->stored)
                bc_stored_stand_in_call(a, a[1].call);
            else if (a->routine->composes)
                bc_stand_in_composition(a, a[1].call);
            else if (a->routine->program)
                stand_in_call(a, a[1].call);
            else
                stand_in_operator(a[1]);
        }
        next = stored ? bc_stored_stand_at(at, why) : stand_at(at, why);
    }
    if (stored) return bc_stored_go_on(*at, why);
    if (why == bc_reason::result && program) dfn_leave_frame();
    if (next != action::act_start_line) return next;
    return exec_safe_point(next, begins_line ? err::interrupt_at_line : err::interrupt);
}

} // namespace zalvor
