// Stored bytecode into a program. Moves between registers and slots mostly vanish: a register is remembered to stand
// for a cell, and the instruction that uses it names that cell. The words may come from a file, so each one is checked.
#include "codes/idiom_rows.h"
#include "codes/sysname.h"
#include "core/bytecode/stored/bc_stored.h"
#include "core/bytecode/translation/bc_translate.h"
#include "memory/constants.h"
#include "memory/tables/pool.h"
#include "memory/values/items.h"
#include "scalar/scal.h"

#include <optional>
#include <set>

namespace zalvor {

namespace {

struct nonsense {};
void require_sound(bool sound) {
    if (!sound) throw nonsense{};
}

class loader {
    bc_program& program;
    bc_routine& routine = program.routines[0];
    const std::span<const std::uint32_t> words;
    const pocket_list* const names;
    const std::uint32_t start;
    std::uint32_t at = start, end = start, slots = 0, loop_words = 0;

    // What a register stands for; none: it is empty.
    std::optional<bc_list_item> in_register[bc_register::count];
    enum class waiting { nothing, itself, reduction } lazy_function = waiting::nothing;
    bc_form reduction;
    std::set<bc_cell> filled; // slots that have had a value since the last label

    std::map<std::uint32_t, std::uint32_t> instruction_at; // of the words to which jumps lead
    std::vector<std::pair<std::uint32_t, std::uint32_t>> jumps;

    bc_word word_at(std::uint32_t i) const { return i < words.size() ? bc_word(words[i]) : bc_word(); }
    held table_item(std::uint32_t index, bool constant) const {
        require_sound(index < names->size());
        const held item = reinterpret_cast<const held*>(names + 1)[index];
        require_sound(pool_is_node(item) == constant);
        return item;
    }
    const pocket* constant(std::uint32_t index) const {
        return table_item(index, true).as<symtab_entry>()->value.get();
    }

    static bc_cell cell_of(unsigned reg) {
        switch (reg) {
        case bc_register::left: return bc_window::alpha;
        case bc_register::right: return bc_window::omega;
        case bc_register::result: return bc_window::result;
        case bc_register::function: return bc_window::function;
        default: throw nonsense{};
        }
    }
    bc_cell slot_cell(std::uint32_t index) const {
        require_sound(index < slots);
        return bc_cell(bc_window::first_slot + index);
    }
    bc_cell loop_cell(bc_word w) const {
        require_sound(w.index() + 1 < loop_words);
        return bc_cell(bc_window::first_slot + slots + w.index());
    }
    static bc_list_item owned(bc_cell cell) { return {{cell, false}}; }

    // Errors are shown at the offset that follows the instruction, or that of the next one that has one; those of a
    // condition at the one before.
    std::uint32_t new_point() {
        const bc_opcode op = word_at(at).op();
        std::uint32_t i = op == bc_opcode::jumpfalse || op == bc_opcode::jumptrue || op == bc_opcode::branch ? end : at;
        while (i < end && word_at(i).op() != bc_opcode::tokoff) ++i;
        if (i == end)
            for (i = at; i > start && word_at(i).op() != bc_opcode::tokoff;) --i;
        const auto offset = std::uint16_t(word_at(i).op() == bc_opcode::tokoff ? word_at(i).number() : 0);
        if (program.points.empty() || program.points.back().token != offset)
            program.points.push_back({0, bc_nowhere, offset, offset});
        return std::uint32_t(program.points.size() - 1);
    }

    bc_instruction instruction(bc_op op, const bc_list_item& y = {}) {
        bc_instruction in{op};
        in.y = y.operand;
        in.constant = y.constant;
        in.point = new_point();
        return in;
    }
    bc_instruction special(bc_opcode which, const bc_list_item& y = {}) {
        bc_instruction in = instruction(bc_op::stored, y);
        in.function = std::uint16_t(which);
        return in;
    }
    void emit(const bc_instruction& in) { program.instructions.push_back(in); }

    // Registers.

    void copy(bc_cell to, const bc_list_item& from) {
        bc_instruction in = instruction(bc_op::copy, from);
        in.to = to;
        emit(in);
    }

    // The register's value comes to its own cell.
    void settle(unsigned reg) {
        if (reg == bc_register::function) make_lazy_function();
        if (!in_register[reg] || (in_register[reg]->operand.cell == cell_of(reg) && !in_register[reg]->operand.kept))
            return;
        const bc_list_item value = *std::exchange(in_register[reg], std::nullopt);
        if (value.operand.cell != cell_of(reg)) vacate(cell_of(reg));
        copy(cell_of(reg), value);
        in_register[reg] = owned(cell_of(reg));
    }

    // The cell is about to change: no register may stand for it any longer.
    void vacate(bc_cell cell) {
        for (unsigned reg = 0; reg < bc_register::count; ++reg)
            if (in_register[reg] && in_register[reg]->operand.cell == cell && cell != cell_of(reg)) settle(reg);
    }

    void emit_into(unsigned reg, bc_instruction in) {
        in.to = cell_of(reg);
        vacate(in.to);
        emit(in);
        in_register[reg] = owned(in.to);
    }

    // Only slots and constants are stood for, and a register's own cell by the register that takes it over.
    bc_list_item take(unsigned reg) {
        cell_of(reg);
        if (reg == bc_register::function) make_lazy_function();
        return std::exchange(in_register[reg], std::nullopt).value_or(bc_list_item{});
    }
    bc_list_item look_at(unsigned reg) {
        cell_of(reg);
        if (reg == bc_register::function) make_lazy_function();
        bc_list_item value = in_register[reg].value_or(bc_list_item{});
        value.operand.kept = true;
        return value;
    }
    // What comes after an instruction must not find the cells that it has used up.
    void separate(std::initializer_list<unsigned> used) {
        for (const unsigned reg : used)
            if (in_register[reg] && !in_register[reg]->operand.kept)
                for (unsigned other = 0; other < bc_register::count; ++other)
                    if (other != reg && in_register[other] &&
                        in_register[other]->operand.cell == in_register[reg]->operand.cell)
                        settle(other);
    }

    void make_lazy_function() {
        const waiting what = std::exchange(lazy_function, waiting::nothing);
        if (what == waiting::nothing) return;
        routine.needs_frame |= what == waiting::itself;
        program.forms.push_back(what == waiting::itself ? bc_form{bc_form::kind::self} : reduction);
        bc_instruction in = special(bc_opcode::slots);
        in.list = std::uint32_t(program.forms.size() - 1);
        emit_into(bc_register::function, in);
    }

    // Operands.

    std::optional<bc_list_item> at_hand(bc_word w) {
        switch (w.kind()) {
        case bc_kind::in_register:
            if (!w.keep()) return take(w.index());
            settle(w.index());
            return look_at(w.index());
        case bc_kind::slot:
            if (!w.keep()) vacate(slot_cell(w.index()));
            return bc_list_item{{slot_cell(w.index()), w.keep()}};
        case bc_kind::code:
            require_sound(w.index() != 0 && w.index() < bc_value::first_pocket);
            return bc_list_item{{bc_window::constant}, bc_value::of(held::immediate(w.index()))};
        case bc_kind::constant:
            if (const bc_value number = bc_number_in(constant(w.index())); !number.empty())
                return bc_list_item{{bc_window::constant}, number};
            return {};
        default: return {};
        }
    }

    bc_instruction fetch(bc_word w) {
        bc_instruction in = w.kind() == bc_kind::constant ? instruction(bc_op::literal) : special(bc_opcode::load);
        in.name = std::uint16_t(w.index());
        in.target = std::uint32_t(w.kind());
        switch (w.kind()) {
        case bc_kind::variable... bc_kind::dyadic_operator: table_item(w.index(), false); break;
        case bc_kind::named_constant: require_sound(w.index() < constant::count); break;
        case bc_kind::of_call: routine.needs_frame = true; break;
        case bc_kind::derived: require_sound(constant(w.index())->is_numeric()); break;
        default: require_sound(w.kind() < bc_kind::name);
        }
        return in;
    }

    // In a cell of its own, unless it is at hand.
    bc_list_item operand_in(bc_word w, bc_cell cell) {
        if (const auto value = at_hand(w)) return *value;
        bc_instruction in = fetch(w);
        in.to = cell;
        emit(in);
        return owned(cell);
    }

    // A primitive with one operator needs no cell if it is applied at once.
    bool is_simple_derived(bc_word w) {
        if (w.kind() != bc_kind::derived) return false;
        const pocket* const parts = constant(w.index());
        constexpr word simple_length = 4;
        const auto part = [&](word i) { return pock_item_int(parts, i, 0); };
        if (parts->item_count() != simple_length || part(3) != bc_described::nothing) return false;
        if (part(1) < token::slash || part(1) > token::backslash_first || !scal_is_dyadic(unsigned(part(2))))
            return false;
        reduction = bc_form::derived(unsigned(part(1)), bc_form::primitive(unsigned(part(2))));
        return true;
    }

    void load(bc_word w) {
        const unsigned reg = w.reg();
        if (reg == bc_register::none) return release(w);
        if (reg == bc_register::left_operand || reg == bc_register::right_operand) {
            bc_instruction in = special(bc_opcode::store, operand_in(w, bc_window::operand));
            in.flag = reg == bc_register::right_operand;
            in.f = {bc_window::function};
            return emit(in);
        }
        if (reg == bc_register::function && w.kind() == bc_kind::of_call && w.index() == 0 && routine.direct)
            lazy_function = waiting::itself;
        else if (reg == bc_register::function && is_simple_derived(w))
            lazy_function = waiting::reduction;
        else if (const auto value = checked(w))
            stand_for(reg, *value, w.kind() == bc_kind::in_register && w.keep());
        else
            emit_into(reg, fetch(w));
    }

    // A variable must have a value, unless that is what is asked, or it is the result.
    std::optional<bc_list_item> checked(bc_word w) {
        const bc_opcode next = word_at(at + 1).op();
        const bool may_lack = next == bc_opcode::defined || (next == bc_opcode::ret && !routine.direct);
        if (w.kind() == bc_kind::slot && w.keep() && !may_lack && filled.insert(slot_cell(w.index())).second) {
            bc_instruction in = instruction(bc_op::need_value);
            in.x = {slot_cell(w.index())};
            emit(in);
        }
        return at_hand(w);
    }

    void stand_for(unsigned reg, const bc_list_item& value, bool copied) {
        cell_of(reg);
        in_register[reg] = value;
        const bool of_argument = value.operand.cell < bc_window::constant && value.operand.cell != cell_of(reg);
        if (copied || of_argument || reg == bc_register::function) settle(reg);
    }

    void release(bc_word w) {
        if (w.kind() == bc_kind::in_register && w.index() == bc_register::function) lazy_function = waiting::nothing;
        const bc_list_item value = w.kind() == bc_kind::in_register ? take(w.index()) : owned(slot_cell(w.index()));
        if (value.operand.kept) return;
        vacate(value.operand.cell);
        emit(instruction(bc_op::drop, value));
    }

    void store(bc_word w) {
        require_sound(w.kind() == bc_kind::slot);
        const bc_cell cell = slot_cell(w.index());
        vacate(cell);
        if (w.reg() == bc_register::result) filled.insert(cell);
        copy(cell, w.keep() ? look_at(w.reg()) : take(w.reg()));
    }

    // The `argument` words that follow; those that aren't at hand get cells behind the slots.
    std::vector<bc_list_item> arguments() {
        std::vector<bc_list_item> items;
        const std::size_t first = bc_window::first_slot + slots + loop_words;
        for (; word_at(at + 1).op() == bc_opcode::argument; ++at) {
            const bc_word w = word_at(at + 1);
            require_sound(first + items.size() < UINT16_MAX);
            const bc_cell cell = bc_cell(first + items.size());
            routine.cells = std::max(routine.cells, bc_cell(cell + 1));
            const bool elided = w.kind() == bc_kind::in_register && w.index() == bc_register::none;
            if (w.kind() == bc_kind::slot || (w.kind() == bc_kind::in_register && !elided)) { // later ones may move it
                copy(cell, *at_hand(w));
                items.push_back(owned(cell));
            } else {
                items.push_back(elided ? bc_list_item{} : operand_in(w, cell));
            }
            items.back().single = w.flag();
        }
        return items;
    }
    std::uint32_t keep_list(std::vector<bc_list_item> items) {
        require_sound(!items.empty());
        items.back().last = true;
        program.lists.insert(program.lists.end(), items.begin(), items.end());
        return std::uint32_t(program.lists.size() - items.size());
    }

    // Instructions.

    bc_instruction with_arguments(bc_op op) {
        const auto is_constant = [&](unsigned reg) {
            return in_register[reg] && in_register[reg]->operand.cell == bc_window::constant;
        };
        if (is_constant(bc_register::left) && is_constant(bc_register::right)) settle(bc_register::left);
        separate({bc_register::left, bc_register::right});
        const bc_list_item x = take(bc_register::left);
        bc_instruction in = instruction(op, take(bc_register::right));
        in.x = x.operand;
        if (x.operand.cell == bc_window::constant) in.constant = x.constant;
        return in;
    }

    // x←x,y
    bool appends(const bc_instruction& in) {
        const bc_word release = word_at(at + 2), store = word_at(at + 3);
        if (in.function != token::comma || !in.x.kept || in.x.cell < bc_window::first_slot || in.y.cell == in.x.cell)
            return false;
        const std::uint32_t slot = in.x.cell - bc_window::first_slot;
        return release.bits == bc_word(bc_opcode::load, bc_register::none, false, bc_kind::slot, slot).bits &&
               store.bits == bc_word(bc_opcode::store, bc_register::result, false, bc_kind::slot, slot).bits;
    }

    // An idiom without a routine of its own is quicker as it is written.
    bool expand_idiom(bc_instruction in) {
        const idiom_row& row = sysfn_idiom_row(in.function - first_idiom);
        const std::u16string_view text = row.text;
        if (row.use != idiom_use::unmarked || row.form != idiom_form::functions || in.x.present() ||
            text.find_first_not_of(u"01=≠≡≢⍴∊~,") != text.npos)
            return false;
        for (std::size_t i = text.size(); i-- != 0;) {
            bc_instruction step = in;
            step.function = std::uint16_t(tok_char_token(text[i]));
            if (i != 0 && (text[i - 1] == u'0' || text[i - 1] == u'1')) {
                step.x = {bc_window::constant};
                step.constant = bc_value::whole(text[--i] - u'0');
            }
            step.op = bc_primitive_op(step.function, step.x.present());
            emit_into(bc_register::result, step);
            in.y = take(bc_register::result).operand;
        }
        in_register[bc_register::result] = owned(bc_window::result);
        return true;
    }

    void eval(bc_word w) {
        const waiting lazy = w.number() == 0 ? std::exchange(lazy_function, waiting::nothing) : waiting::nothing;
        bc_instruction in = with_arguments(bc_op::leave);
        in.function = std::uint16_t(w.number());
        const bool returned = routine.direct && word_at(at + 2).bits == bc_word(bc_opcode::ret).bits;
        in.wanted = w.flag() ? bc_wanted::yes : bc_wanted::no;
        if (returned) in.wanted = bc_wanted::as_by_caller;
        require_sound(w.niladic() != in.y.present() && w.number() < first_idiom + idiom_count);
        if (lazy == waiting::itself) {
            in.op = bc_op::call_inner;
            in.flag = true;
        } else if (lazy == waiting::reduction || w.number() >= first_idiom) {
            if (lazy == waiting::nothing && expand_idiom(in)) return;
            program.forms.push_back(lazy == waiting::reduction ? reduction : bc_form::primitive(in.function));
            in.list = std::uint32_t(program.forms.size() - 1);
            in.function = program.forms.back().leftmost().code;
            in.op = lazy == waiting::reduction && !in.x.present() && reduction.code <= token::slash_first
                        ? bc_op::fold
                        : bc_op::derived;
        } else if (w.number() == 0) {
            in.f = take(bc_register::function).operand;
            require_sound(in.f.present());
            if (!w.niladic()) in.op = bc_op::call;
        } else if (bc_is_primitive(w.number()) ||
                   (w.number() >= token::slash && w.number() <= token::backslash_first && in.x.present())) {
            in.op = bc_primitive_op(w.number(), in.x.present());
            if (appends(in)) return append(in);
        }
        emit_into(bc_register::result, in);
    }

    void append(bc_instruction in) {
        vacate(in.x.cell);
        in.op = bc_op::stored;
        in.function = std::uint16_t(bc_opcode::argument);
        emit(in);
        at += 3;
    }

    void bracket_index(bc_word w) {
        std::vector<bc_list_item> indices = arguments();
        const bc_list_item first = take(bc_register::right), array = take(bc_register::left);
        indices.push_back(first);
        bc_instruction in = instruction(w.flag() ? bc_op::stored : bc_op::index);
        in.function = std::uint16_t(bc_opcode::bracketindex);
        in.flag = w.flag();
        in.x = array.operand;
        in.constant = array.constant;
        in.list = keep_list({indices.rbegin(), indices.rend()});
        emit_into(bc_register::result, in);
    }

    // Whether what selects from the variable whose turn it is looks at the variable itself, as in ((x>2)/x)←0.
    bool is_read_by_selection(bc_cell variable) const {
        for (std::uint32_t i = at + 1, open = 1; i < end; ++i) {
            const bc_word w = word_at(i);
            if (w.op() == bc_opcode::wrap) ++open;
            if (w.op() == bc_opcode::unwrap && --open == 0) return false;
            const bool reads = w.op() == bc_opcode::load && w.reg() != bc_register::none && w.kind() == bc_kind::slot;
            if (reads && slot_cell(w.index()) == variable) return true;
        }
        return false;
    }

    void emit_jump(bc_op op, bc_instruction in, std::uint32_t to) {
        in.op = op;
        jumps.push_back({std::uint32_t(program.instructions.size()), to});
        emit(in);
    }

    void branch(bc_word w) {
        emit(instruction(bc_op::branch, take(bc_register::right)));
        if (routine.line_count != 0) return;
        for (std::uint32_t i = w.number(); word_at(i).op() == bc_opcode::target; ++i) ++routine.line_count;
        require_sound(routine.line_count != 0);
        for (std::uint32_t i = 0; i < routine.line_count; ++i)
            program.line_starts.push_back(word_at(w.number() + i).number());
    }

    void with_number(unsigned into, bc_instruction in, std::uint32_t number, bool flag = false) {
        in.target = number;
        in.flag = flag;
        into == bc_register::none ? emit(in) : emit_into(into, in);
    }

    void step(bc_word w) {
        using enum bc_opcode;
        namespace r = bc_register;
        switch (const bc_opcode op = w.op()) {
        case ret: return with_number(r::none, instruction(bc_op::result, take(r::result)), 0, w.flag());
        case eval: return this->eval(w);
        case load: return this->load(w);
        case store: return this->store(w);
        case optos: routine.needs_frame = true; return with_number(r::function, special(op), w.number());
        case derv:
            return with_number(r::function, special(op, w.number() ? bc_list_item{} : take(r::function)), w.number());
        case strand: {
            const std::uint32_t list = keep_list(arguments());
            bc_instruction in = instruction(bc_op::strand);
            in.list = list;
            return emit_into(r::result, in);
        }
        case velt: vacate(bc_window::result); return with_number(r::result, special(op, look_at(r::right)), w.number());
        case quadcons: return with_number(r::result, special(op), w.number());
        case quadvar: require_sound(w.number() < sysvar::count); return with_number(r::result, special(op), w.number());
        case setquadvar:
            require_sound(w.number() < sysvar::count);
            vacate(bc_window::result);
            return with_number(r::none, special(op, look_at(r::right)), w.number(), w.flag());
        case jumpfalse:
        case jumptrue: {
            bc_instruction in = instruction(bc_op::jump_when, take(r::right));
            in.flag = op == jumptrue;
            return emit_jump(bc_op::jump_when, in, w.number());
        }
        case tailrecurse: {
            bc_instruction in = with_arguments(bc_op::call_inner);
            in.flag = true;
            in.wanted = bc_wanted::as_by_caller;
            emit_into(r::result, in);
            return with_number(r::none, instruction(bc_op::result, take(r::result)), 0);
        }
        case jump: return emit_jump(bc_op::jump, instruction(bc_op::jump), w.number());
        case tokoff: return;
        case bracketindex: return bracket_index(w);
        case defined:
            vacate(bc_window::omega);
            return with_number(r::right, special(op, look_at(r::left)), 0, w.flag());
        case branch: return this->branch(w);
        case forin: return with_number(r::none, special(op, take(r::right)), loop_cell(w), w.flag());
        case forcond: return with_number(r::result, special(op), loop_cell(w));
        case forvelt: return with_number(r::result, special(op, take(r::right)), loop_cell(w), w.flag());
        case error: return with_number(r::none, special(op), w.number());
        case wrap: { // the variable lends its array, so that it can be changed where it lies
            bc_list_item array = take(r::right);
            if (array.operand.cell >= bc_window::first_slot && !is_read_by_selection(array.operand.cell)) {
                vacate(array.operand.cell);
                array.operand.kept = false;
            }
            return emit_into(r::left, special(op, array));
        }
        case unwrap: return emit_into(r::result, special(op, take(r::right)));
        default: throw nonsense{};
        }
    }

    std::set<std::uint32_t> find_targets() {
        std::set<std::uint32_t> targets;
        for (end = start; end < words.size() && word_at(end).op() != bc_opcode::system_variables; ++end)
            if (const bc_opcode op = word_at(end).op(); op == bc_opcode::jump || op == bc_opcode::jumpfalse ||
                                                        op == bc_opcode::jumptrue || op == bc_opcode::target)
                targets.insert(word_at(end).number());
        return targets;
    }

    std::uint32_t instruction_of(std::uint32_t target) const {
        require_sound(instruction_at.contains(target));
        return instruction_at.at(target);
    }

  public:
    loader(bc_program& into, const pocket* bytecode, std::uint32_t entry, const pocket_list* table)
        : program(into), words(bytecode->data<std::uint32_t>(), bytecode->item_count()), names(table),
          start(entry + bc_header_words) {}

    void run() {
        const std::uint32_t entry = start - bc_header_words;
        require_sound(start < words.size() && word_at(entry + 1).op() == bc_opcode::slots &&
                      word_at(entry + 2).op() == bc_opcode::loop_words);
        slots = word_at(entry + 1).number();
        loop_words = word_at(entry + 2).number();
        require_sound(bc_window::first_slot + slots + loop_words < UINT16_MAX);
        routine.cells = bc_cell(bc_window::first_slot + slots + loop_words);
        routine.needs_frame = word_at(entry).mask() != 0;
        const std::set<std::uint32_t> targets = find_targets();

        if (slots != 0) with_number(bc_register::none, special(bc_opcode::system_variables), slots);
        in_register[bc_register::left] = owned(bc_window::alpha);
        in_register[bc_register::right] = owned(bc_window::omega);
        for (; at < end && word_at(at).op() != bc_opcode::target; ++at) {
            if (targets.contains(at)) {
                std::ranges::fill(in_register, std::nullopt);
                filled.clear();
                instruction_at[at] = std::uint32_t(program.instructions.size());
            }
            step(word_at(at));
        }
        emit(instruction(bc_op::result));
        for (const auto& [from, to] : jumps) program.instructions[from].target = instruction_of(to) - from;
        for (std::uint32_t& line : program.line_starts) line = instruction_of(line);
    }
};

} // namespace

std::unique_ptr<bc_program> bc_load_program(const pocket* bytecode, word entry, const pocket_list* names, bool direct) {
    auto program = std::make_unique<bc_program>();
    program->routines.push_back({program.get()});
    program->routines[0].stored = true;
    program->routines[0].direct = direct;
    program->statements.emplace_back();
    try {
        require_sound(bytecode->is_plain() && bytecode->element() == element_type::int32 &&
                      entry < bytecode->item_count());
        require_sound(*bytecode->data<std::uint32_t>() == bc_version);
        loader(*program, bytecode, std::uint32_t(entry), names).run();
    } catch (nonsense) {
        return nullptr;
    }
    for (unsigned i = 0; i < names->size(); ++i) // among them are constants, which have no text
        if (const held item = reinterpret_cast<const held*>(names + 1)[i];
            item.is(pocket_class::name) && !pool_is_node(item))
            program->sought_names.push_back(std::uint16_t(i));
    program->link();
    return program;
}

} // namespace zalvor
