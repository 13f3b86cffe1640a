/*
 * Follows stored moves between registers and slots and writes program instructions for those that
 * are really needed. A register can stand for a slot, a constant or another cell, and store() then
 * lends that source to the slot, redirects the instruction that made the value, or writes a copy.
 * Before a cell changes, vacate() has to give copies to whatever else stands for it, so it runs
 * ahead of the instruction that overwrites the cell. What is known this way holds along straight
 * code and is dropped at a label. Indices and registers that make no sense raise bc_nonsense.
 */
#include "core/bytecode/stored/bc_load_values.h"

#include "memory/constants.h"
#include "memory/tables/pool.h"

namespace zalvor {

// The items lie directly behind the list's header, hence `names + 1`. The caller says whether it
// expects a constant, which is a pool node, or a name, and an item of the wrong sort throws before
// anyone casts it.
held bc_load_values::table_item(std::uint32_t index, bool constant) const {
    bc_require_sound(index < names->size());
    const held item = reinterpret_cast<const held*>(names + 1)[index];
    bc_require_sound(pool_is_node(item) == constant);
    return item;
}

bc_cell bc_load_values::cell_of(unsigned reg) {
    switch (reg) {
    case bc_register::left: return bc_window::left;
    case bc_register::right: return bc_window::right;
    case bc_register::result: return bc_window::result;
    case bc_register::function: return bc_window::function;
    default: throw bc_nonsense{};
    }
}

// A slot that has taken over an argument answers with the argument's cell. The others lie in
// sequence, so slot 2 is first_slot + 2.
bc_cell bc_load_values::slot_cell(std::uint32_t index) const {
    bc_require_sound(index < slots);
    const auto argument = slot_of_argument.find(index);
    return argument == slot_of_argument.end() ? bc_cell(bc_window::first_slot + index) : argument->second;
}

bc_cell bc_load_values::loop_cell(bc_word w) const {
    // The word after this one must exist too: with loop_words 4, index 2 passes and index 3
    // throws.
    bc_require_sound(w.index() + 1 < loop_words);
    return bc_cell(bc_window::first_slot + slots + w.index());
}

// Errors are shown at the offset that follows the instruction, or that of the next one that has one; those of a
// condition at the one before.
std::uint32_t bc_load_values::new_point() {
    const bc_opcode op = word_at(at).op();
    // Starting at `end` skips the forward search for conditions and leaves it to the backward one.
    std::uint32_t i = op == bc_opcode::jumpfalse || op == bc_opcode::jumptrue || op == bc_opcode::branch ? end : at;
    while (i < end && word_at(i).op() != bc_opcode::tokoff) ++i;
    if (i == end)
        for (i = at; i > start && word_at(i).op() != bc_opcode::tokoff;) --i;
    const auto offset = std::uint16_t(word_at(i).op() == bc_opcode::tokoff ? word_at(i).number() : 0);
    // Neighbouring instructions with the same offset share a point: offsets 12, 12, 30 add two
    // points. If neither search finds an offset, 0 is recorded, which stand_at_point() takes for
    // no position.
    if (program.points.empty() || program.points.back().token != offset)
        program.points.push_back({0, bc_nowhere, offset, offset});
    return std::uint32_t(program.points.size() - 1);
}

bc_instruction bc_load_values::instruction(bc_op op, const bc_list_item& y) {
    bc_instruction in{op};
    in.y = y.operand;
    in.constant = y.constant;
    in.point = new_point();
    return in;
}

bc_instruction bc_load_values::special(bc_opcode which, const bc_list_item& y) {
    bc_instruction in = instruction(bc_op::stored, y);
    in.function = std::uint16_t(which);
    return in;
}

void bc_load_values::emit_into(unsigned reg, bc_instruction in) {
    in.to = cell_of(reg);
    vacate(in.to);
    emit(in);
    in_register[reg] = owned(in.to);
    // One more than the index of the instruction just written, whose target store() may still
    // change.
    if (reg == bc_register::result) answered = program.instructions.size();
}

void bc_load_values::copy(bc_cell to, const bc_list_item& from) {
    bc_instruction in = instruction(bc_op::copy, from);
    in.to = to;
    emit(in);
}

void bc_load_values::settle(unsigned reg) {
    if (reg == bc_register::function) make_lazy_function();
    if (!in_register[reg] || (in_register[reg]->operand.cell == cell_of(reg) && !in_register[reg]->operand.kept))
        return;
    const bc_list_item value = *std::exchange(in_register[reg], std::nullopt);
    // Another register may stand for this one's own cell and needs its copy before the cell is
    // overwritten.
    if (value.operand.cell != cell_of(reg)) vacate(cell_of(reg));
    copy(cell_of(reg), value);
    in_register[reg] = owned(cell_of(reg));
}

// Say right stands for the cell of slot a, and a is stored into: the copy from a to right's own
// cell is emitted here, ahead of the store. A register whose value lies in its own cell is passed
// over, since that value is the one about to go.
void bc_load_values::vacate(bc_cell cell) {
    for (unsigned reg = 0; reg < bc_register::count; ++reg)
        if (in_register[reg] && in_register[reg]->operand.cell == cell && cell != cell_of(reg)) settle(reg);
    for (auto slot = lent.begin(); slot != lent.end();)
        if (slot->second.operand.cell == cell) {
            copy(slot->first, slot->second);
            slot = lent.erase(slot);
        } else {
            ++slot;
        }
}

// The cell may still hold a pocket when the call ends.
void bc_load_values::may_last(bc_cell cell) {
    if (cell <= bc_window::nothing) return; // arguments go in any case
    // The range is half open and spans whatever it is given: cells c and c + 2 make it c up to c +
    // 3, with c + 1 inside.
    routine.lasting_from = std::min(routine.lasting_from, cell);
    routine.lasting_to = std::max(routine.lasting_to, bc_cell(cell + 1));
}

void bc_load_values::leave_registers() {
    for (const std::optional<bc_list_item>& value : in_register)
        if (value && !value->operand.kept) may_last(value->operand.cell);
}

void bc_load_values::begin_at_label() {
    leave_registers();
    std::ranges::fill(in_register, std::nullopt);
    filled.clear();
    emptied.clear();
    // With 0, store() can't redirect an instruction from before the label; a jump may arrive with
    // a result that another instruction has made.
    answered = 0;
    instruction_at[at] = std::uint32_t(program.instructions.size());
}

void bc_load_values::make_lazy_function() {
    // Cleared before anything is emitted, so that a call that comes back here through emit_into()
    // finds nothing waiting.
    const waiting what = std::exchange(lazy_function, waiting::nothing);
    if (what == waiting::nothing) return;
    routine.needs_frame |= what == waiting::itself;
    program.forms.push_back(what == waiting::itself ? bc_form{bc_form::kind::self} : written);
    bc_instruction in = special(bc_opcode::slots); // stored code has it only in headers; here it makes the function
    in.list = std::uint32_t(program.forms.size() - 1);
    emit_into(bc_register::function, in);
}

bc_list_item bc_load_values::take(unsigned reg) {
    cell_of(reg);
    if (reg == bc_register::function) make_lazy_function();
    return std::exchange(in_register[reg], std::nullopt).value_or(bc_list_item{});
}

bc_list_item bc_load_values::look_at(unsigned reg) {
    cell_of(reg);
    if (reg == bc_register::function) make_lazy_function();
    bc_list_item value = in_register[reg].value_or(bc_list_item{});
    // Marked as kept, so that the instruction that reads it leaves the value in place for the
    // register.
    value.operand.kept = true;
    return value;
}

// The next instruction uses up the values of these registers. Any other register that stands for one of their cells
// gets a copy before.
void bc_load_values::separate(std::initializer_list<unsigned> used) {
    for (const unsigned reg : used)
        if (in_register[reg] && !in_register[reg]->operand.kept)
            for (unsigned other = 0; other < bc_register::count; ++other)
                if (other != reg && in_register[other] &&
                    in_register[other]->operand.cell == in_register[reg]->operand.cell)
                    settle(other);
}

void bc_load_values::stand_for(unsigned reg, const bc_list_item& value, bool copied) {
    cell_of(reg);
    in_register[reg] = value;
    if (copied || reg == bc_register::function) settle(reg);
}

bc_list_item bc_load_values::value_of_slot(bc_word w) {
    const bc_cell cell = slot_cell(w.index());
    // The reader of a lent slot gets the source itself, and a read without `keep` ends the loan.
    if (const auto slot = lent.find(cell); slot != lent.end()) {
        const bc_list_item value = slot->second;
        if (!w.keep()) lent.erase(slot);
        return value;
    }
    // The reader will empty the cell, so others that stand for it get copies now. `emptied` tells
    // a later store that there is no old value to replace.
    if (!w.keep()) {
        vacate(cell);
        emptied.insert(cell);
    }
    return {{cell, w.keep()}};
}

std::optional<bc_list_item> bc_load_values::at_hand(bc_word w) {
    switch (w.kind()) {
    case bc_kind::in_register:
        if (!w.keep()) return take(w.index());
        settle(w.index());
        return look_at(w.index());
    case bc_kind::slot: return value_of_slot(w);
    case bc_kind::code:
        bc_require_sound(w.index() != 0 && w.index() < first_address);
        return bc_list_item{{bc_window::constant}, bc_value::of(held::immediate(w.index()))};
    case bc_kind::constant: return constant_number(w.index());
    default: return {};
    }
}

// Unlike value_of_slot(), this ends no loan and empties no cell. Registers give nothing, as their
// contents may change before the word has its turn.
std::optional<bc_list_item> bc_load_values::foreseen(bc_word w) const {
    if (w.kind() == bc_kind::constant) return constant_number(w.index());
    if (w.kind() != bc_kind::slot) return {};
    const auto slot = lent.find(slot_cell(w.index()));
    return slot == lent.end() ? bc_list_item{{slot_cell(w.index()), w.keep()}} : slot->second;
}

std::optional<bc_list_item> bc_load_values::constant_number(std::uint32_t index) const {
    const bc_value number = bc_number_in(constant(index));
    if (number.empty()) return {};
    return bc_list_item{{bc_window::constant}, number};
}

// A variable must have a value, unless that is what is asked, or it is the result. Variables are loaded with `keep`.
// A slot that is loaded without it holds an earlier result, which has a value unless it is ⍺.
std::optional<bc_list_item> bc_load_values::checked(bc_word w) {
    const std::optional<bc_list_item> value = at_hand(w);
    if (w.kind() != bc_kind::slot || (!w.keep() && value->operand.cell != bc_window::alpha)) return value;
    const bc_cell cell = value->operand.cell;
    if (cell == bc_window::constant || cell == bc_window::omega || filled.contains(cell)) return value;
    meets_empty_slots |= cell >= bc_window::first_slot;
    std::uint32_t reader = at + 1; // whatever else is put away before
    while (word_at(reader).op() == bc_opcode::store && word_at(reader).reg() != w.reg()) ++reader;
    const bc_opcode next = word_at(reader).op();
    if (next != bc_opcode::defined && (next != bc_opcode::ret || routine.direct)) need_value(cell);
    return value;
}

void bc_load_values::need_value(bc_cell cell) {
    // One question for each cell is enough until a label clears `filled`.
    if (!filled.insert(cell).second) return;
    bc_instruction in = instruction(bc_op::need_value);
    in.x = {cell};
    emit(in);
}

bc_instruction bc_load_values::fetch(bc_word w) {
    bc_instruction in = special(bc_opcode::load);
    in.name = std::uint16_t(w.index());
    in.target = std::uint32_t(w.kind());
    switch (w.kind()) {
    case bc_kind::constant: in.op = bc_op::literal; break;
    case bc_kind::variable:
        table_item(w.index(), false);
        in.op = bc_op::variable;
        break;
    case bc_kind::function:
        table_item(w.index(), false);
        in.op = bc_op::function_name;
        in.function = std::uint16_t(bc_role::function);
        break;
    case bc_kind::niladic... bc_kind::dyadic_operator: table_item(w.index(), false); break;
    case bc_kind::named_constant: bc_require_sound(w.index() < constant::count); break;
    case bc_kind::of_call: routine.needs_frame = true; break;
    case bc_kind::derived: bc_require_sound(constant(w.index())->is_numeric()); break;
    default: bc_require_sound(w.kind() < bc_kind::name);
    }
    return in;
}

// The cell is written without a vacate(), so the caller has to pass one that nothing else stands
// for.
bc_list_item bc_load_values::operand_in(bc_word w, bc_cell cell) {
    if (const auto value = at_hand(w)) return *value;
    bc_instruction in = fetch(w);
    in.to = cell;
    emit(in);
    return owned(cell);
}

void bc_load_values::release(bc_word w) {
    // Nobody will use the waiting function, so it is forgotten instead of made.
    if (w.kind() == bc_kind::in_register && w.index() == bc_register::function) lazy_function = waiting::nothing;
    if (w.kind() == bc_kind::slot) {
        if (lent.erase(slot_cell(w.index()))) return;
        // No drop is written: store() finds the cell in `replaced` and turns its own instruction
        // into a replace.
        if (is_replaced(w.index())) return void(replaced = slot_cell(w.index()));
    }
    const bc_list_item value = w.kind() == bc_kind::in_register ? take(w.index()) : owned(slot_cell(w.index()));
    const bool stays = value.operand.kept || value.operand.cell < bc_window::constant; // arguments go with the call
    if (stays) return;
    vacate(value.operand.cell);
    emit(instruction(bc_op::drop, value));
    emptied.insert(value.operand.cell);
}

// The slot that is let go of gets its next value at once.
bool bc_load_values::is_replaced(std::uint32_t slot) const {
    const auto is_slot = [&](bc_word w) { return w.kind() == bc_kind::slot && w.index() == slot; };
    // Two shapes count: the store comes next, or after one load into the result register from
    // elsewhere. For slot 3 that is: let go of 3, load x into result, store result into 3.
    const bc_word next = word_at(at + 1);
    const bool fetches = next.op() == bc_opcode::load && next.reg() == bc_register::result && !is_slot(next);
    const bc_word store = fetches ? word_at(at + 2) : next;
    return store.op() == bc_opcode::store && is_slot(store);
}

// Whether the slot, filled here, is soon used up, before the code goes on elsewhere.
bool bc_load_values::is_used_up(std::uint32_t slot, bool by_first_reader) const {
    // At most 63 words are looked at, and labels and jumps end the search, as the readers beyond
    // them are not known. If a load with `keep` comes first and one without it later, the answer
    // is yes, but no with by_first_reader, where the first reader decides.
    constexpr std::uint32_t soon = 64;
    for (std::uint32_t i = at + 1; i < std::min(end, at + soon) && !targets.contains(i); ++i) {
        const bc_word w = word_at(i);
        const bool reads = w.op() == bc_opcode::load || w.op() == bc_opcode::argument;
        if (reads && w.kind() == bc_kind::slot && w.index() == slot && (!w.keep() || by_first_reader)) return !w.keep();
        if (w.op() == bc_opcode::jump || w.op() == bc_opcode::jumpfalse || w.op() == bc_opcode::jumptrue ||
            w.op() == bc_opcode::branch)
            return false;
    }
    return false;
}

// Nothing but questions has come after the result register was filled.
bool bc_load_values::is_latest_answer() const {
    const auto asks = [](const bc_instruction& in) { return in.op == bc_op::need_value; };
    return answered != 0 &&
           std::all_of(program.instructions.begin() + std::ptrdiff_t(answered), program.instructions.end(), asks);
}

// An argument that goes into a variable before anything else does.
bool bc_load_values::keeps_argument(bc_word w) {
    const bc_list_item value = in_register[w.reg() % bc_register::count].value_or(bc_list_item{});
    const bool is_argument = value.operand.cell < bc_window::constant && !value.operand.kept;
    // Behind a label the code may run again or be reached another way, and a slot in use earlier
    // already has a cell of its own. In both cases the argument is stored like other values.
    if (!is_argument || !instruction_at.empty() || uses_slot_before(w.index())) return false;
    replaced = bc_window::nothing;
    slot_of_argument[w.index()] = value.operand.cell;
    emptied.erase(value.operand.cell); // it may have come out of another such slot
    take(w.reg());
    if (w.keep()) in_register[w.reg()] = {{value.operand.cell}};
    return true;
}

bool bc_load_values::uses_slot_before(std::uint32_t slot) const {
    for (std::uint32_t i = start; i < at; ++i)
        if (const bc_word w = word_at(i); w.kind() == bc_kind::slot && w.index() == slot)
            if (w.op() == bc_opcode::store || w.op() == bc_opcode::argument ||
                (w.op() == bc_opcode::load && w.reg() != bc_register::none))
                return true;
    return false;
}

void bc_load_values::store(bc_word w) {
    bc_require_sound(w.kind() == bc_kind::slot);
    if (keeps_argument(w)) return;
    const bc_cell cell = slot_cell(w.index());
    lent.erase(cell);
    vacate(cell);
    if (w.reg() == bc_register::result) filled.insert(cell);
    const bool is_used_up = this->is_used_up(w.index());
    if (!is_used_up) may_last(cell);
    const bool holds_argument = cell < bc_window::constant; // though nobody needs it any longer
    // erase() here and exchange() below stand on the left of their operators, so both run whatever
    // the other side says. Otherwise `emptied` or `replaced` would carry the state of this slot
    // over to a later store.
    const bool left_full = emptied.erase(cell) == 0 && (holds_argument || !is_used_up); // by an earlier turn of a loop
    const bool replaces = std::exchange(replaced, bc_window::nothing) == cell || left_full;
    if (w.reg() == bc_register::function) {
        copy(cell, w.keep() ? look_at(w.reg()) : take(w.reg()));
        // copy() has just added its instruction, so back() is that one.
        if (replaces) program.instructions.back().op = bc_op::replace;
        return;
    }
    const bc_list_item value = take(w.reg());
    const bool is_answer = !value.operand.kept && value.operand.cell == bc_window::result;
    if (replaces) {
        copy(cell, value);
        program.instructions.back().op = bc_op::replace;
    } else if (value.operand.kept && value.operand.present() && this->is_used_up(w.index(), true)) {
        lent[cell] = value;
    } else if (is_answer && is_latest_answer()) {
        // An addition that was to fill the result cell now writes to the slot's cell, and no copy
        // is needed.
        program.instructions[answered - 1].to = cell;
    } else {
        copy(cell, value);
    }
    // The register goes on sharing the value: at its source if that was kept, otherwise in the
    // slot, since the value has moved there.
    if (w.keep()) in_register[w.reg()] = value.operand.kept ? value : bc_list_item{{cell}};
}

} // namespace zalvor
