/*
 * Carries out stored bytecode instructions in their general form: it fetches names, builds
 * functions, steps loops, indexes, branches and hands calls to the interpreter. bc_stored_step()
 * does an instruction or declines it. For a declined one, bc_stored_stand_at() sets the position,
 * loads the registers and saves the cells in a compiled frame, and bc_stored_go_on() picks the
 * next action. bc_resume() later rebuilds the activation from that frame and puts the result into
 * the waiting cell. They share the window of cells, the registers in `reg` and the frame on top of
 * the stack, and much of the order below comes from who reads that top frame when.
 */
#include "core/bytecode/stored/bc_stored.h"

#include "arrays/select/selassi.h"
#include "codes/handlers.h"
#include "codes/messages/tool_messages.h"
#include "core/bracket.h"
#include "core/bytecode/arrays/bc_functions.h"
#include "core/bytecode/arrays/bc_index.h"
#include "core/bytecode/arrays/bc_items.h"
#include "core/bytecode/arrays/bc_strand.h"
#include "core/bytecode/bc_cache.h"
#include "core/bytecode/bc_variables.h"
#include "core/doors/bytecode.h"
#include "core/doors/detour.h"
#include "core/functions/dfn.h"
#include "core/parse.h"
#include "core/safepoint.h"
#include "core/statements.h"
#include "core/structures/ctrl.h"
#include "memory/constants.h"
#include "memory/values/fsup.h"
#include "memory/values/items.h"
#include "operators/op.h"
#include "spaces/shadow.h"
#include "spaces/space.h"
#include "spaces/sysvars/quadvar.h"

namespace zalvor {

// Stored code comes with workspaces, perhaps damaged ones. A remainder, as in `% first_address`, keeps a number from it
// within the bounds that it must have.

namespace {

// `slots` counts the bytecode and the cells, but not the three plain words behind them. With 5
// cells it is 6: cells[0] to cells[4] hold values, and entry, next and answer lie at cells[5],
// cells[6] and cells[7].
struct compiled_frame : slots_frame { // entry::compiled; the cells follow, then the position
    held bytecode;
    held cells[];

    static constexpr unsigned plain_words = 3;
    word cell_count() const { return slots - 1; }
    word& entry() { return cells[cell_count()].bits; }
    word& next() { return cells[cell_count() + 1].bits; }   // the number of the instruction
    word& answer() { return cells[cell_count() + 2].bits; } // the cell that takes the result register
};

// Values.

[[noreturn]] void class_has_changed(const symtab_entry* entry) {
    err_signal(err::syntax, why::nameclass_changed_since_compilation, u": " + std::u16string(entry->text()));
}

// Sorts a name by its present class, in the loader's terms. Operators are looked at inside their
// code cell, if they have one. Any other class gives bc_kind::name, which the loader admits for no
// fetch, so the comparison in outer_value() fails for it.
bc_kind kind_of(const symtab_entry* entry) {
    const held value = entry->value;
    switch (entry->classified()) {
    case name_class::label:
    case name_class::variable:
    case name_class::space: return bc_kind::variable;
    case name_class::function:
        return is_tfn(value) && !(value.as<function_object>()->header_flags() & header::right) ? bc_kind::niladic
                                                                                               : bc_kind::function;
    case name_class::op: {
        const held op = value->kind() == pocket_class::code_cell ? value.as<code_cell>()->code : value;
        const bool dyadic = is_dfn(op) ? op.as<dfn_frame>()->kind_of() == dfn_frame::dyadic_operator
                                       : is_tfn(op) && op.as<function_object>()->header_flags() & header::right_operand;
        return dyadic ? bc_kind::dyadic_operator : bc_kind::monadic_operator;
    }
    default: return bc_kind::name;
    }
}

held outer_value(symtab_entry* entry, bc_kind kind) {
    if (!bc_is_here(entry)) entry = sym_lookup(std::u16string(entry->text()), insert::yes);
    entry = ns_resolve_alias(entry);
    // The code was compiled for one kind of name and would misuse another, so a change since then
    // ends in an error.
    if (kind_of(entry) != kind) class_has_changed(entry);
    temp_entry value{pock_share(entry->value)};
    if (kind == bc_kind::variable) {
        exec_resolve_cell(value);
        if (ns_is_space(value.value)) value.share(ns_deref_space(value.value));
    } else {
        value.share(exec_unwrapped(value.value));
        // kind_of() has looked through the code cell of an operator, and here its contents are
        // handed out in the same way.
        const bool waits = kind >= bc_kind::monadic_operator && value.is(pocket_class::code_cell);
        if (waits) value.share(value.value.as<code_cell>()->code);
    }
    return value.give();
}

// The derived function that a defined operator runs for lies below its names.
const code_cell* derived_function_of(const si_frame* call) {
    do call = call->below();
    while (call->frame_class() == frame_kind::locals);
    return static_cast<const holding_frame*>(call)->value.as<code_cell>();
}

// 0 asks for the running function, 1 for its left operand and other numbers for the right one. A
// traditional function that takes no operands answers with itself, so derived_function_of()
// searches the stack for operators alone.
held of_call(unsigned which) {
    if (is_dfn(bc.frame)) {
        const auto frame = bc.frame.as<dfn_frame>();
        if (which == 0) return bc.frame;
        return which == 1 ? frame->alpha_alpha : frame->omega_omega;
    }
    const auto frame = bc.frame.as<context_frame>();
    if (which == 0 || !(frame->function.as<function_object>()->header_flags() & header::left_operand))
        return frame->function;
    return which == 1 ? derived_function_of(frame)->left : derived_function_of(frame)->right;
}

code_cell* new_derived(held operation) {
    code_cell* const cell = op_new_code_cell(operation);
    cell->type |= code_cell::complete;
    return cell;
}

// Builds a value from numbers in prefix order, with `at` shared by the whole recursion. The items
// derived, f, zilde, constant, 3 make a cell for f with an empty numeric left operand and the
// value of table entry 3 on the right. Reading past the end or nesting 64 deep is a limit error,
// so a damaged list can't recurse without bound.
held described(const bc_activation* a, unsigned description, word& at, unsigned depth) {
    constexpr unsigned deepest = 64;
    const auto next = [&] {
        const pocket* const parts = a->entry(description)->value.get();
        if (at == parts->item_count() || depth == deepest) err_signal(err::limit);
        return pock_item_int(parts, at++, 0);
    };
    switch (const std::int32_t part = next()) {
    case bc_described::zilde: return pock_empty_numeric();
    case bc_described::constant:
        return pock_share(a->entry(unsigned(next()) % a->names.as<pocket_list>()->size())->value);
    case bc_described::derived: {
        temp_entry cell{new_derived(held::immediate(word(next()) % first_address))};
        for (const auto operand : {&code_cell::left, &code_cell::right}) {
            // The operand is made before the cell's address is taken, so no pointer into the cell
            // is held while more is built.
            const held value = described(a, description, at, depth + 1);
            cell.value.as<code_cell>()->*operand = value;
        }
        return cell.give();
    }
    default: return held::immediate(word(part) % first_address);
    }
}

held fetch(const bc_instruction* in, const bc_activation* a) {
    switch (const auto kind = bc_kind(in->target)) {
    case bc_kind::parent_space: return exec_parent_space();
    case bc_kind::root_space: return pock_share(reg.root_space);
    case bc_kind::named_constant: return ws_constant(in->name);
    case bc_kind::of_call: return pock_share(exec_unwrapped(of_call(in->name)));
    case bc_kind::derived: {
        word at = 0;
        return described(a, in->name, at, 0);
    }
    default: return outer_value(a->entry(in->name), kind);
    }
}

// The name table's last item lists the inner bodies: the entry of each, and the offset of its closing brace.
held inner_function(word entry) {
    const auto names = reg.name_table.as<pocket_list>();
    const pocket* const braces = (*names)[names->size() - 1].as<symtab_entry>()->value.get();
    word closing = 0;
    // In the list 40 210 95 180, entry 95 gives closing 180. A last item without a partner is
    // ignored.
    for (word i = 0; braces && braces->is_numeric() && i + 1 < braces->item_count(); i += 2)
        if (word(pock_item_int(braces, i, 0)) == entry) closing = word(pock_item_int(braces, i + 1, 0));
    // 0 means that the entry isn't listed. Any other offset must lie within the current code and
    // on a closing brace, or the bytecode doesn't belong to this text.
    if (closing == 0 || closing >= word(reg.code->block_words()) * sizeof(word) ||
        code_start()[closing] != control::close_brace)
        err_signal(err::internal, why::bytecode_of_previous_version);
    dfn_frame* const closure = dfn_new_closure(closing);
    closure->bytecode = pock_share(bc.bytecode);
    closure->bytecode_entry = entry;
    return closure;
}

// A present operand with an empty cell is an error, but an absent one is not, so
// load_application() can pass the left argument of a call that has none.
void into(slot& s, bc_value* window, bc_operand o) {
    if (o.present() && window[o.cell].empty()) bc_no_value(o.cell);
    s.set(bc_box(bc_take(window, o)));
}

bc_value item_of_strand(const bc_value& value, word index, word count) {
    if (value.empty()) err_signal(err::value);
    // One-item arrays and scalars pass for any count. Others must be vectors of that length: for
    // three names, a vector of two items is a length error and a matrix of three a rank error.
    if (value.is_pocket() && value->is_array() && value->item_count() != 1) {
        if (value->rank() != 1) err_signal(err::rank);
        if (value->item_count() != count) err_signal(err::length);
    }
    return bc_item(value, index);
}

// :For

word passes_over_each(const pocket* arrays) {
    // (1 2 3)(4 5 6) gives three passes, the item count that the arrays have in common; hence they
    // must agree in rank and shape. A simple array takes one pass.
    if (!arrays->is_array()) err_signal(err::domain);
    if (arrays->rank() > 1) err_signal(err::rank);
    if (arrays->item_count() == 0) err_signal(err::length);
    if (!arrays->is_nested()) return 1;
    const held* const items = arrays->data<held>();
    for (word i = 0; i < arrays->item_count(); ++i) {
        if (!items[i]->is_array()) err_signal(err::domain);
        if (items[i]->rank() != items[0]->rank()) err_signal(err::rank);
        if (!std::equal(items[i]->shape(), items[i]->shape() + items[i]->rank(), items[0]->shape()))
            err_signal(err::length);
    }
    return items[0]->item_count();
}

void begin_loop(const bc_instruction* in, bc_value* window) {
    temp_entry array;
    into(array, window, in->y);
    word passes = 1;
    if (in->flag)
        passes = passes_over_each(array.get());
    else if (array->is_array())
        passes = array->item_count();
    // The test that ends the loop raises the counter once more, to passes + 1. With at most
    // INT32_MAX - 1 passes that still fits into 32 bits.
    if (passes >= INT32_MAX) err_signal(err::limit);
    window[in->target] = bc_value::whole(0);
    window[in->target + 1] = bc_value::whole(std::int32_t(passes));
}

bc_value loop_item(const bc_instruction* in, bc_value* window) {
    // The loop's test has already raised the counter. In the second pass it is 2 and the index 1,
    // so a loop over each of (1 2 3)(4 5 6) gets the row 2 5.
    const word index = word(window[in->target].integer() - 1);
    const bc_value& array = window[in->y.cell];
    // These have a single pass and are handed over whole.
    if (!array.is_pocket() || !array->is_array() || (in->flag && !array->is_nested())) return bc_take(window, in->y);
    const auto item_of = [&](const bc_value& of) {
        if (of.is_pocket() && of->is_array() && index >= of->item_count()) err_signal(err::index);
        return bc_item(of, index);
    };
    temp_entry row;
    bc_value item;
    if (in->flag) {
        row.value = pock_new(element_type::nested, 1, array->item_count());
        for (word i = 0; i < array->item_count(); ++i) {
            const held one = bc_box(item_of(bc_value::of(array->items()[i])));
            row->items()[i] = one;
        }
    } else {
        item = item_of(array);
    }
    // `array` refers to the cell of y, so y may go only after the item is out.
    bc_done_with(window, in->y);
    return in->flag ? bc_value::of(row.give()) : item;
}

// Assignment through a function, as in (2↑x)←0: a name of its own holds the array of x meanwhile.

held wrap(slot& value) {
    const auto name = static_cast<symtab_entry*>(ws_alloc(words_in<symtab_entry> + 1));
    name->count = 1;
    name->type = word(pocket_class::name);
    name->classify(name_class::variable);
    name->left = name->right = name->owner = {};
    name->value = value.give();
    return name;
}

bool is_wrapped(const slot& s) { return s.is(pocket_class::name); }

// Indexes through the registers, with the array on the left. If the flag is set, places are
// selected instead of values, for an assignment through a function.
void index_generally(const bc_instruction* in, const bc_activation* a) {
    into(reg.left, a->window, in->x);
    index_lists lists;
    bc_take_lists(lists, &a->routine->program->lists[in->list], a->window);
    if (in->flag) selassi_take_place(reg.left);
    in->flag ? idx_select_places(lists) : idx_select_values(lists);
    reg.left.release();
    reg.right.release();
    a->window[in->to] = bc_unbox(reg.result.give());
}

void append(const bc_instruction* in, bc_value* window) {
    into(reg.right, window, in->y);
    temp_entry array;
    // Taken without `keep`, so the window doesn't hold on to the array while op_catenate_assign()
    // tries to extend it. If that declines, an ordinary catenation through the registers does the
    // work, and either way the array goes back into its cell at the end.
    into(array, window, {in->x.cell, false});
    if (!op_catenate_assign(array, false)) {
        reg.left.take(array);
        reg.function = held::immediate(token::comma);
        if (exec_apply_from_loop() != action::act_none) err_signal(err::nonce);
        array.take(reg.result);
    }
    reg.right.release();
    window[in->x.cell] = bc_value::of(array.give());
}

// An empty target goes on with the next instruction; otherwise the first item counts. With
// line_count 5, target 3 uses line_starts[3], while target 7 is no line and uses line_starts[0].
const bc_instruction* branch_generally(const bc_instruction* in, const bc_activation* a) {
    temp_entry target;
    into(target, a->window, in->y);
    pock_require_array(target);
    if (target->rank() > 1) err_signal(err::rank);
    if (target->item_count() == 0) return in + 1;
    local_acc reader(target, value_type::signed64);
    reader.next();
    const bc_program& program = *a->routine->program;
    return &program.instructions[program.line_starts[word(reader.int64) < a->routine->line_count ? reader.int64 : 0]];
}

// Frames.

void stand_at_point(const bc_activation* a, const bc_instruction* at) {
    const word offset = a->routine->program->points[at->point].failing;
    if (offset == 0 || offset >= word(reg.code->block_words()) * sizeof(word)) {
        exec.statement_offset = token_pointer() - code_start();
        return;
    }
    exec.statement_offset = offset;
    token_pointer() = code_start() + offset;
    if (!a->routine->direct)
        si_top<context_frame>()->line = exec_line_of_offset(reg.code.value.as<code_pocket>(), offset);
}

held bytecode_of_top() {
    return is_dfn(reg.si_top) ? si_top<dfn_frame>()->bytecode : bc_code_of(si_top<context_frame>()->function);
}

// Saves what bc_resume() needs. The position is kept as a number, not a pointer, so it still fits
// if the program has to be loaded anew in the meantime.
void push_cells(const bc_activation* a, const bc_instruction* next, bc_cell answer) {
    // Bytecode and entry are read while the function's own frame is on top, which the push below
    // changes.
    temp_entry bytecode{pock_share(bc_has_frame(a) ? bc.bytecode : bytecode_of_top())};
    const word entry = a->routine->direct ? si_top<dfn_frame>()->bytecode_entry : bc_first_entry;
    const unsigned count = a->routine->cells;
    // This is the function, not its result: each frame() asks for the top again instead of holding
    // an address across bc_box().
    const auto frame = si_top<compiled_frame>;
    pock_push_frame(entry::compiled, 1 + count + compiled_frame::plain_words, 1 + count);
    frame()->bytecode = bytecode.give();
    frame()->entry() = entry;
    frame()->next() = word(next - a->routine->program->instructions.data());
    frame()->answer() = answer;
    for (unsigned i = 0; i < count; ++i) {
        const held value = bc_box(bc_share(a->window[i]));
        frame()->cells[i] = value;
    }
}

// For as_by_caller the answer lies in the frame of the running dfn, which must still be on top, so
// this comes before push_cells().
void ask_for_result(const bc_instruction* call) {
    exec.modes.result_expected = call->wanted == bc_wanted::as_by_caller
                                     ? si_top<dfn_frame>()->caller_modes.result_expected
                                     : call->wanted == bc_wanted::yes;
}

// An inner call applies the running dfn itself, whose frame is on top of the stack. The cell of f
// is let go of last, because a form may be built from the window and f is shared from it.
void load_function(const bc_instruction* in, const bc_activation* a) {
    if (in->op == bc_op::call_inner)
        reg.function = pock_share(reg.si_top);
    else if (in->op == bc_op::fold || in->op == bc_op::derived)
        reg.function = bc_make_function(a->routine->program->forms[in->list], a->window);
    else
        reg.function = in->f.present() ? bc_box(bc_share(a->window[in->f.cell])) : held::immediate(in->function);
    bc_done_with(a->window, in->f);
}

void load_application(const bc_instruction* in, const bc_activation* a) {
    into(reg.right, a->window, in->y);
    if (in->op == bc_op::stored) { // setquadvar: the only other one that declines, quadcons, has no arguments
        // Setting a system variable is handed over as a plain assignment: name on the left, value
        // on the right, no result expected.
        reg.left.share((*reg.system_names.as<pocket_list>())[in->target]);
        reg.function = held::immediate(token::assign);
        exec.modes.result_expected = 0;
        return;
    }
    into(reg.left, a->window, in->x);
    load_function(in, a);
    ask_for_result(in);
    if (is_wrapped(reg.right)) selassi_take_place(reg.right);
}

// If this is true, the caller saves no cells. It reads reg.function, so load_function() has to
// come first.
bool end_callers(const bc_instruction* call) { // before the function in its register is called
    const bool is_call = call->op == bc_op::call || call->op == bc_op::call_inner;
    return is_call && call->wanted == bc_wanted::as_by_caller && is_dfn(reg.function) && dfn_end_callers(true);
}

bool reads_system_name(const bc_instruction& in) {
    return in.op == bc_op::stored && bc_opcode(in.function) == bc_opcode::quadcons;
}

const bc_program* program_for(held bytecode, word entry, bool direct) {
    // A program is loaded once and then found in the cache. A cached entry without a program isn't
    // loaded again but raises the error below each time.
    bc_cache_entry* found = bc_find_program(bytecode, entry);
    if (!found) {
        found = &bc_keep_program(bytecode, entry);
        bc_set_program(*found, bc_load_program(bytecode.get(), entry, reg.name_table.as<pocket_list>(), direct));
    }
    if (!found->program) err_signal(err::internal, why::bytecode_of_previous_version);
    return found->program.get();
}

void begin(const bc_program* program, held bytecode) {
    bc_begin(program->routines.data());
    bc.bytecode = pock_share(bytecode);
    // The function's own frame must be on top, as it tells whether a result is wanted.
    bc.top->wanted = is_dfn(reg.si_top) ? si_top<dfn_frame>()->caller_modes.result_expected
                                        : si_top<context_frame>()->modes.result_expected;
}

std::uint32_t localised_variables(held bytecode, word entry) {
    // The header word at the entry has a bit for each system variable that is localised; bits from
    // dmx on are cut off. An entry outside the bytecode localises nothing.
    return entry < bytecode->item_count()
               ? bc_word(bytecode->data<std::uint32_t>()[entry]).mask() & ((1u << sysvar::dmx) - 1)
               : 0;
}

} // namespace

held& bc_code_of(held function) {
    return is_dfn(function) ? function.as<dfn_frame>()->bytecode : function.as<function_object>()->compiled;
}
held& bc_names_of(held function) {
    return is_dfn(function) ? function.as<dfn_frame>()->names : function.as<function_object>()->names;
}

// A single line with a stop, trace or monitor mark is enough to keep the function from running
// compiled.
bool bc_is_watched(const function_object* function) {
    using line = code_pocket::line;
    code_pocket* const code = function->lines();
    return std::any_of(code->lines(), code->lines() + code->line_count(),
                       [](line l) { return l.bits & (line::stop | line::trace | line::monitor); });
}

// True means done; false declines the instruction, which then goes through bc_stored_stand_at().
// Cases that break leave a result in `value` for in->to, while those that return true have stored
// theirs already or have none.
bool bc_stored_step(const bc_instruction* in, const bc_activation* a) {
    bc_value* const window = a->window;
    bc_value value;
    temp_entry y;
    switch (bc_opcode(in->function)) {
    case bc_opcode::slots: value = bc_value::of(bc_make_function(a->routine->program->forms[in->list], window)); break;
    case bc_opcode::load: value = bc_unbox(fetch(in, a)); break;
    case bc_opcode::store: { // an operand into the derived function
        into(y, window, in->y);
        const bc_value cell = window[in->f.cell];
        if (!cell.is_pocket() || cell->kind() != pocket_class::code_cell) err_signal(err::syntax);
        // The swap leaves the old operand in y, which lets go of it at the end of the step.
        std::swap(in->flag ? cell.boxed().as<code_cell>()->right : cell.boxed().as<code_cell>()->left, y.value);
        return true;
    }
    case bc_opcode::optos: value = bc_value::of(inner_function(in->target)); break;
    case bc_opcode::derv:
        into(y, window, in->y);
        value = bc_value::of(new_derived(y ? y.give() : held::immediate(in->target % first_address)));
        break;
    case bc_opcode::velt: {
        const bc_word w(in->target << bc_word::number_shift);
        // The item number is held below the count: item 5 of 3 becomes 2, the last.
        value = item_of_strand(window[in->y.cell], std::min(w.item(), w.items() - 1), w.items());
        break;
    }
    case bc_opcode::quadvar: value = bc_unbox(sysfn_sysvar_value(in->target)); break;
    // With the flag set and no value there is nothing to assign, and the step counts as done.
    // Otherwise it is declined, and load_application() sets the assignment up.
    case bc_opcode::setquadvar: return in->flag && window[in->y.cell].empty();
    case bc_opcode::bracketindex: index_generally(in, a); return true;
    // Without the flag the answer is 1 for a cell that has a value, with it 1 for an empty one.
    case bc_opcode::defined: value = bc_value::whole(window[in->y.cell].empty() == in->flag); break;
    case bc_opcode::forin: begin_loop(in, window); return true;
    case bc_opcode::forcond:
        // For three passes the counter is 0, 1, 2 and then 3, which equals the limit and ends the
        // loop. It is raised after the comparison, so the body sees 1, 2 and 3.
        value = bc_value::whole(window[in->target].bits != window[in->target + 1].bits);
        window[in->target] = bc_value::whole(std::int32_t(window[in->target].integer() + 1));
        break;
    case bc_opcode::forvelt: value = loop_item(in, window); break;
    case bc_opcode::error: err_signal(in->target % err::first_request);
    case bc_opcode::wrap:
        into(y, window, in->y);
        if (!y.is_pocket() || !y->is_array()) err_signal(err::domain);
        value = bc_value::of(wrap(y));
        break;
    case bc_opcode::unwrap:
        into(y, window, in->y);
        if (!is_wrapped(y)) err_signal(err::syntax);
        value = bc_unbox(pock_share(y.value.as<symtab_entry>()->value));
        break;
    default: return false;
    }
    window[in->to] = value;
    return true;
}

// Does in full what the instruction asks and returns the one to go on with, or null if it has no
// general form here.
const bc_instruction* bc_stored_retry(const bc_instruction* in) {
    const bc_activation* const a = bc.top;
    switch (in->op) {
    case bc_op::need_value:
        if (a->window[in->x.cell].empty()) bc_no_value(in->x.cell);
        return in + 1;
    case bc_op::index: index_generally(in, a); return in + 1;
    case bc_op::resize: append(in, a->window); return in + 1;
    case bc_op::variable:
    case bc_op::function_name: a->window[in->to] = bc_unbox(fetch(in, a)); return in + 1;
    case bc_op::branch: return branch_generally(in, a);
    case bc_op::jump_when:
        into(reg.right, a->window, in->y);
        // The distance is signed: a target of 0xFFFFFFFD counts as -3 and leads three instructions
        // back.
        return ctrl_test() == in->flag ? in + std::int32_t(in->target) : in + 1;
    default: return nullptr;
    }
}

// Prepares a call as bc_stored_stand_at() does for a declined one, but loads no arguments. The
// cells are pushed last, because the steps before read the function's own frame from the top.
void bc_stored_stand_in_call(const bc_activation* a, const bc_instruction* call) {
    stand_at_point(a, call);
    load_function(call, a);
    ask_for_result(call);
    if (!end_callers(call)) push_cells(a, call + 1, call->to);
}

action bc_stored_stand_at(const bc_instruction* at, bc_reason why) {
    const bc_activation* const a = bc.top;
    stand_at_point(a, at);
    switch (why) {
    case bc_reason::error:
    case bc_reason::error_to_repeat: break;
    case bc_reason::result: reg.result.set(bc_box(bc_take(a->window, at->y))); break;
    // The saved position is this very instruction, so it runs after the pause, and no cell waits
    // for a result.
    case bc_reason::attention: push_cells(a, at, bc_window::nothing); break;
    case bc_reason::declined:
        if (reads_system_name(*at))
            exec.modes.result_expected = 1;
        else
            load_application(at, a);
        // The interpreter does this instruction, so the saved position is the next one, and at->to
        // waits for the result.
        if (!end_callers(at)) push_cells(a, at + 1, at->to);
        break;
    }
    return action::act_none;
}

// Relies on the registers that bc_stored_stand_at() has filled. A declined call with nothing in
// reg.right has no arguments and is called for its value; otherwise the function is applied and
// the bytecode resumes afterwards.
action bc_stored_go_on(const bc_instruction& at, bc_reason why) {
    if (why == bc_reason::error) return action::act_none;
    if (why == bc_reason::attention) return exec_safe_point(action::act_resume_bytecode, err::interrupt_at_line);
    if (why == bc_reason::result) {
        if (!is_dfn(reg.si_top)) return si_leave_call();
        dfn_leave_frame();
    } else if (reads_system_name(at)) {
        PASS_ON(niladic_table[at.target % niladic_table.size()]());
    } else {
        return reg.right.empty() ? exec_call_value() : action::act_apply_then_resume;
    }
    return action::act_check_result;
}

// The function must be used in the way it was compiled: if ⍺⍺ was taken for a function but is an
// array now, the interpreter runs it. A missing operand agrees with both. For a traditional
// operator, the derived function has to lie on top of the stack.
bool bc_runs_compiled(held function) {
    if (bc_code_of(function).empty() || exec.modes.trace_into) return false;
    const auto agrees = [](held operand, bool is_function) {
        return operand.empty() || exec_is_function(operand) == is_function;
    };
    if (is_dfn(function)) {
        const auto frame = function.as<dfn_frame>();
        return !(frame->flags & dfn_frame::has_stops) &&
               agrees(frame->alpha_alpha, frame->flags & dfn_frame::left_is_function) &&
               agrees(frame->omega_omega, frame->flags & dfn_frame::right_is_function);
    }
    const auto defined = function.as<function_object>();
    if (bc_is_watched(defined)) return false;
    if (!(defined->header_flags() & header::left_operand)) return true;
    // Only 400⌶ compiles traditional operators, and it takes their operands for functions.
    const auto cell = si_top<holding_frame>()->value.as<code_cell>();
    return agrees(cell->left, true) && agrees(cell->right, true);
}

void bc_localise_call() {
    const std::uint32_t variables = localised_variables(bc_code_of(reg.function), bc_first_entry);
    // The frame is sized before it is filled: with bits 0 and 2 set it gets two places, and then
    // codes 0 and 2 are localised.
    si_push_local_frame(unsigned(std::popcount(variables)));
    for (unsigned code = 0; code < sysvar::count; ++code)
        if (variables >> code & 1) shadow_localise_sysvar(code);
}

action bc_start() {
    const bool direct = is_dfn(reg.si_top);
    const word entry = direct ? si_top<dfn_frame>()->bytecode_entry : bc_first_entry;
    exec.statement_offset = token_pointer() - code_start();
    // For a traditional function bc_localise_call() does this instead.
    for (unsigned code = 0; direct && code < sysvar::count; ++code)
        if (localised_variables(bytecode_of_top(), entry) >> code & 1) dfn_localise_sysvar(code);
    const bc_program* const program = program_for(bytecode_of_top(), entry, direct);
    begin(program, bytecode_of_top());
    // A dfn keeps its arguments in its frame, so they are shared; those of a traditional function
    // are given up by the registers.
    bc.cells[bc_window::omega] = bc_unbox(direct ? pock_share(si_top<dfn_frame>()->omega) : reg.right.give());
    bc.cells[bc_window::alpha] = bc_unbox(direct ? pock_share(si_top<dfn_frame>()->alpha) : reg.left.give());
    return bc_execute(program->routines[0].entry);
}

action bc_resume() {
    const auto frame = si_top<compiled_frame>();
    const bc_program* const program = program_for(frame->bytecode, frame->entry(), is_dfn(frame->link));
    const word next = frame->next(), answer = frame->answer();
    // Sharing the frame lets it outlive si_drop_top(), as its bytecode and cells are still read
    // below. The drop itself has to come before begin(), which expects the function's frame on
    // top.
    temp_entry waited{pock_share(reg.si_top)};
    si_drop_top();
    begin(program, frame->bytecode);
    for (word i = 0; i < frame->cell_count(); ++i) bc.cells[i] = bc_unbox(pock_share(frame->cells[i]));
    // Let go before the code runs, so that the saved frame doesn't go on holding the values of the
    // cells.
    waited.release();
    if (answer != bc_window::nothing) {
        // The cell was saved with its old contents, which go before the result takes their place.
        bc_release(bc.cells[answer]);
        bc.cells[answer] = bc_unbox(reg.result.give());
    }
    // What the call has left in the registers goes only now, after the result has been taken out.
    for (slot* const s : {&reg.left, &reg.right, &reg.result}) s->release();
    pock_release(reg.function);
    return bc_execute(&program->instructions[next]);
}

} // namespace zalvor
