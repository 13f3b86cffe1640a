// Stored bytecode into a program, with the instructions that translations have wherever these will do. The words may
// come from a file, so each one is checked. What registers and slots stand for meanwhile: see bc_load_values.h.
#include "codes/idiom_rows.h"
#include "codes/sysname.h"
#include "core/bytecode/arrays/bc_functions.h"
#include "core/bytecode/stored/bc_item_store.h"
#include "core/bytecode/stored/bc_load_values.h"
#include "core/bytecode/translation/bc_form_kinds.h"
#include "core/bytecode/translation/bc_short_forms.h"
#include "memory/tables/pool.h"
#include "memory/values/items.h"
#include "scalar/scal.h"

namespace zalvor {

namespace {

// Turns the words of one body into instructions, in one pass. The registers of the bytecode mostly
// exist only while loading: in_register says where the value of each is, and an instruction is
// written only where one is needed. Jumps and line starts keep the numbers of words until the pass
// is over, when the instructions that belong to them are known.
class loader : bc_load_values {
    std::optional<bc_item_store> assignment;     // x[i]←v, when its selection is still to come
    std::map<std::uint32_t, std::size_t> stores; // those that are tried first, by the last word of their selections
    static constexpr unsigned deepest_form = 4;
    // From the place of a jump instruction to the number of the word it goes to, which may still
    // lie ahead.
    std::vector<std::pair<std::uint32_t, std::uint32_t>> jumps;

    // Operands.

    // What operators make of primitives alone needs no cell if it is applied at once.
    bool is_simple_derived(bc_word w) {
        if (w.kind() != bc_kind::derived) return false;
        word at = 0;
        const std::optional<bc_form> form = described(constant(w.index()), at, deepest_form);
        if (!form || form->is != bc_form::kind::derived) return false;
        written = *form;
        return true;
    }
    // Nothing: it has an array among its operands. Empty: there is no operand.
    static std::optional<bc_form> described(const pocket* parts, word& at, unsigned depth) {
        // Beyond the end it reads zilde, which is refused below as an operand and, being negative,
        // as an operator, so a description that breaks off gives nothing.
        const auto next = [&] {
            return at == parts->item_count() ? bc_described::zilde : pock_item_int(parts, at++, 0);
        };
        const std::int32_t part = next();
        if (part == bc_described::nothing) return bc_form{};
        if (part > 0) return bc_form::primitive(unsigned(part));
        // Arrays, and operators nested deeper than `depth`, are refused. For +/ the items are -1,
        // the code of /, the code of + and 0: this call reads the first two, and two further
        // calls, one level down, the others, all moving the same `at`.
        if (part != bc_described::derived || depth == 0) return {};
        const std::int32_t operation = next();
        const std::optional<bc_form> left = described(parts, at, depth - 1);
        const std::optional<bc_form> right = left ? described(parts, at, depth - 1) : std::nullopt;
        // An operator must have a left operand; a right one may be absent, in which case `parts`
        // keeps just the left.
        if (operation <= 0 || !left || !right || !*left) return {};
        bc_form form = bc_form::derived(unsigned(operation), *left);
        if (*right) form.parts.push_back(*right);
        form.complete = true;
        return form;
    }

    void load(bc_word w) {
        const unsigned reg = w.reg();
        if (reg == bc_register::none) return release(w);
        // The slot isn't filled while the wrapping is put off. begin_selection() sets the register
        // that the selection reads.
        if (is_of_assignment(w)) return void(in_register[reg].reset());
        if (reg == bc_register::left_operand || reg == bc_register::right_operand) {
            bc_instruction in = special(bc_opcode::store, operand_in(w, bc_window::operand));
            in.flag = reg == bc_register::right_operand;
            in.f = {bc_window::function};
            return emit(in);
        }
        // The cheaper ways come first: eval() is left to name the function itself or its form, or
        // the register merely stands for a value that lies elsewhere. A fetch is the last resort.
        if (reg == bc_register::function && w.kind() == bc_kind::of_call && w.index() == 0 && routine.direct)
            lazy_function = waiting::itself;
        else if (reg == bc_register::function && is_simple_derived(w))
            lazy_function = waiting::operated;
        else if (const auto value = checked(w))
            stand_for(reg, *value, w.kind() == bc_kind::in_register && w.keep());
        else
            emit_into(reg, fetch(w));
    }

    // The bytecode's store of the wrapped name is dropped too; begin_selection() has the wrap
    // write to that slot.
    void store(bc_word w) {
        if (!is_of_assignment(w)) bc_load_values::store(w);
    }
    bool is_of_assignment(bc_word w) const { // the name whose wrapping is put off
        return assignment && w.kind() == bc_kind::slot && w.index() == assignment->name;
    }

    static bool is_elided(bc_word argument) {
        return argument.kind() == bc_kind::in_register && argument.index() == bc_register::none;
    }

    // The `argument` words that follow; those that aren't at hand get cells behind the slots.
    std::vector<bc_list_item> arguments() {
        std::vector<bc_list_item> items;
        // `at` ends on the last `argument`, because run() steps on from there. Cells are numbered
        // by position, whether or not an item uses its own: with 3 slots and 2 loop words the
        // third argument's cell is first_slot + 7, and the routine has at least first_slot + 8
        // cells.
        const std::size_t first = bc_window::first_slot + slots + loop_words;
        for (; word_at(at + 1).op() == bc_opcode::argument; ++at) {
            const bc_word w = word_at(at + 1);
            bc_require_sound(first + items.size() < UINT16_MAX);
            const bc_cell cell = bc_cell(first + items.size());
            routine.cells = std::max(routine.cells, bc_cell(cell + 1));
            const bool elided = is_elided(w);
            if (w.kind() == bc_kind::slot || (w.kind() == bc_kind::in_register && !elided)) { // later ones may move it
                const bc_list_item value = *at_hand(w);
                if (value.operand.cell == bc_window::alpha) need_value(bc_window::alpha);
                copy(cell, value);
                items.push_back(owned(cell));
            } else {
                items.push_back(elided ? bc_list_item{} : operand_in(w, cell));
            }
            items.back().single = w.flag();
        }
        return items;
    }
    // The lists lie one behind another in program.lists. Each ends at the item marked `last`, so
    // an instruction needs only the start: 3 items behind 10 others start at 13 - 3 = 10. An empty
    // list would have no item to mark.
    std::uint32_t keep_list(std::vector<bc_list_item> items) {
        bc_require_sound(!items.empty());
        items.back().last = true;
        program.lists.insert(program.lists.end(), items.begin(), items.end());
        return std::uint32_t(program.lists.size() - items.size());
    }

    // Instructions.

    bc_instruction with_arguments(bc_op op) {
        const auto is_constant = [&](unsigned reg) {
            return in_register[reg] && in_register[reg]->operand.cell == bc_window::constant;
        };
        // An instruction has room for one constant. Of two, as in 1+2, the left one is settled
        // first, or the assignment to in.constant below would overwrite the right one.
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
        // at + 1 is the tokoff; then x is let go of and the result stored in the same slot. Both
        // words must match bit for bit. x←x,x is left out, since the array that grows would also
        // be the one that is read.
        const bc_word release = word_at(at + 2), store = word_at(at + 3);
        if (in.function != token::comma || !in.x.kept || in.y.cell == in.x.cell || release.kind() != bc_kind::slot)
            return false;
        const std::uint32_t slot = release.index();
        return slot < slots && slot_cell(slot) == in.x.cell &&
               release.bits == bc_word(bc_opcode::load, bc_register::none, false, bc_kind::slot, slot).bits &&
               store.bits == bc_word(bc_opcode::store, bc_register::result, false, bc_kind::slot, slot).bits;
    }

    // An idiom without a routine of its own is quicker as it is written.
    bool expand_idiom(bc_instruction in) {
        const idiom_row& row = sysfn_idiom_row(in.function - first_idiom);
        const std::u16string_view text = row.text;
        if (row.use != idiom_use::unmarked || row.form != idiom_form::functions || in.x.present() ||
            text.find_first_not_of(u"01=≠≡≢⍴∊~,") != text.npos)
            return false;
        // From right to left, as APL applies functions. For the text 0=≢ the first round has i = 2
        // and applies ≢; the second has i = 1, finds the 0 before = and takes it as left argument,
        // which moves i to 0 and ends the loop. Each round's result is the next one's right
        // argument.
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
        // `leave` remains for whatever gets no quicker op below, niladic functions in the function
        // register among them.
        bc_instruction in = with_arguments(bc_op::leave);
        in.function = std::uint16_t(w.number());
        // What follows is at + 2: behind each eval stands the tokoff that says where it is in the source.
        const bool returned = routine.direct && word_at(at + 2).bits == bc_word(bc_opcode::ret).bits;
        in.wanted = w.flag() ? bc_wanted::yes : bc_wanted::no;
        // The result goes straight to the caller, which decides whether there must be one. A shy
        // ret has its flag set and so doesn't equal the bare word.
        if (returned) in.wanted = bc_wanted::as_by_caller;
        // Either niladic or with a right argument, never both or neither. The upper bound keeps
        // expand_idiom() within its table.
        bc_require_sound(w.niladic() != in.y.present() && w.number() < first_idiom + idiom_count);
        if (lazy == waiting::itself) {
            in.op = bc_op::call_inner;
            in.flag = true;
        } else if (lazy == waiting::operated || w.number() >= first_idiom) {
            if (lazy == waiting::nothing && expand_idiom(in)) return;
            program.forms.push_back(lazy == waiting::operated ? written : bc_form::primitive(in.function));
            in.list = std::uint32_t(program.forms.size() - 1);
            in.function = program.forms.back().leftmost().code;
            // +/x becomes a fold: one argument, and a plain dyadic scalar function as the operand.
            // In +.×/x the operand is derived itself, and 2+/x has a left argument, so both stay
            // derived.
            const bool folds = lazy == waiting::operated && !in.x.present() && bc_is_slash(written.code) &&
                               written.code <= token::slash_first && written.parts[0].is_code(in.function) &&
                               scal_is_dyadic(in.function);
            in.op = folds ? bc_op::fold : bc_op::derived;
        } else if (w.number() == 0) {
            in.f = take(bc_register::function).operand;
            bc_require_sound(in.f.present());
            if (!w.niladic()) in.op = bc_op::call;
        } else if (bc_is_primitive(w.number()) || bc_is_pure_system_function(w.number()) ||
                   (w.number() >= token::slash && w.number() <= token::backslash_first && in.x.present())) {
            in.op = bc_primitive_op(w.number(), in.x.present());
            if (appends(in)) return append(in);
        }
        if (in.op == bc_op::call || in.op == bc_op::call_inner) look_into_call(in);
        emit_into(bc_register::result, in);
    }

    // Unless the arguments and the function are there for certain, need_arguments checks them. The call must come right
    // behind it, so the copies that emit_into() would write between the two are written first.
    void look_into_call(const bc_instruction& call) {
        vacate(bc_window::result);
        // ⍺ isn't in this list, because the function may have been called without it.
        const auto is_there = [&](bc_operand o) {
            return o.cell == bc_window::constant || o.cell == bc_window::omega || o.cell == bc_window::result ||
                   filled.contains(o.cell);
        };
        const bool names_function = program.instructions.back().op == bc_op::function_name;
        if (is_there(call.y) && (!call.x.present() || is_there(call.x)) && (!call.f.present() || names_function))
            return;
        bc_instruction in = instruction(bc_op::need_arguments);
        in.constant = call.constant;
        emit(in);
    }

    void append(bc_instruction in) {
        // Whatever else stands for the old x gets its value out of this cell before the array
        // changes in place.
        vacate(in.x.cell);
        in.op = bc_op::resize;
        in.own = in.x.cell;
        emit(in);
        may_last(in.own); // though the words that are left out use it up
        // Past the tokoff, the release and the store that appends() has checked; run() then goes
        // on behind them.
        at += 3;
    }

    void bracket_index(bc_word w) {
        // The arguments come first, as they may still refer to registers that the two takes empty.
        // With arguments p and q, and r in the right register, the list becomes r, q, p;
        // places_to_store() has to use the same order.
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

    // x[i]←v is tried without a selection first. The variable is only wrapped when that comes.
    bool puts_wrap_off() {
        const bc_cell variable = in_register[bc_register::right].value_or(bc_list_item{}).operand.cell;
        if (assignment || variable == bc_window::constant || variable == bc_window::nothing) return false;
        assignment = bc_find_item_store(words.first(end), at);
        // No jump may arrive between the wrap and the last word, for there the name's slot isn't
        // as the words expect. With the wrap at 40 and the last word at 52, targets 41 to 52
        // forbid it, while 40 and 53 don't matter.
        const bool goes_through = assignment && targets.upper_bound(at) == targets.upper_bound(assignment->last) &&
                                  slot_cell(assignment->variable) == variable &&
                                  (assignment->function == 0 || modifier(*assignment) != 0);
        if (!goes_through) assignment.reset();
        // Not before all of this holds: otherwise step() still needs the register for an ordinary
        // wrap.
        if (goes_through) take(bc_register::right);
        return goes_through;
    }
    // f← is a description of the operator ← with f as its left operand; depth 1 admits no f that
    // is derived itself. 0 is also the answer for a plain ←, which is why puts_wrap_off() looks at
    // `function` as well.
    unsigned modifier(const bc_item_store& store) const { // of x[i]f←v; 0: f is no scalar function
        const bc_word w = word_at(store.function);
        if (store.function == 0 || w.kind() != bc_kind::derived) return 0;
        word at = 0;
        const std::optional<bc_form> form = described(constant(w.index()), at, 1);
        const bool modifies = form && form->is_derived_by(token::assign) && form->parts[0].is == bc_form::kind::code;
        return modifies && scal_is_dyadic(form->parts[0].code) ? form->parts[0].code : 0;
    }

    // Empty: one has to be fetched.
    std::vector<bc_list_item> places_to_store(const bc_item_store& store) const {
        const auto in_place = [&](unsigned reg) { return in_register[reg].value_or(bc_list_item{}); };
        if (store.picks) return {in_place(bc_register::left)};
        std::vector<bc_list_item> places;
        // An index left out gives an empty place, which is something other than no place at all:
        // the latter ends the attempt.
        for (std::uint32_t i = store.selection + 1; word_at(i).op() == bc_opcode::argument; ++i) {
            const std::optional<bc_list_item> place = is_elided(word_at(i)) ? bc_list_item{} : foreseen(word_at(i));
            if (!place) return {};
            places.push_back(*place);
        }
        places.push_back(in_place(bc_register::right));
        return {places.rbegin(), places.rend()};
    }

    // Writes the attempt that comes before the selection. If it succeeds at run time, execution
    // goes on behind the selection's last word, by the distance that run() enters through
    // `stores`; if not, it falls into the ordinary words.
    void try_store_item(const bc_item_store& store, const std::vector<bc_list_item>& places) {
        const bc_word source = word_at(store.value);
        std::optional<bc_list_item> value = foreseen(source);
        const auto is_value = [&](const bc_list_item& place) { return place.operand.cell == value->operand.cell; };
        if (value && !value->operand.kept && std::ranges::any_of(places, is_value)) return; // x[i]←i would lose i
        const bool is_fetched = !value;
        if (is_fetched) {
            bc_instruction in = fetch(source);
            in.to = bc_window::operand;
            emit(in);
            value = owned(bc_window::operand);
        }
        bc_instruction in = instruction(bc_op::try_store_item, *value);
        in.function = std::uint16_t(modifier(store));
        in.flag = store.picks;
        in.own = slot_cell(store.variable);
        in.list = keep_list(places);
        stores[store.last] = program.instructions.size();
        emit(in);
        // Reached when the attempt has failed: the words that follow fetch v anew.
        if (is_fetched) emit(instruction(bc_op::drop, *value));
    }

    void begin_selection() {
        // Cleared first, or later loads and stores of the name would still be dropped.
        const bc_item_store store = *std::exchange(assignment, std::nullopt);
        const bc_cell variable = slot_cell(store.variable), name = slot_cell(store.name);
        vacate(variable);
        if (const std::vector<bc_list_item> places = places_to_store(store); !places.empty())
            try_store_item(store, places);
        bc_instruction in = special(bc_opcode::wrap, owned(variable));
        in.to = name;
        emit(in);
        in_register[store.picks ? bc_register::right : bc_register::left] = {{name}};
    }

    // Whether what selects from the variable whose turn it is looks at the variable itself, as in ((x>2)/x)←0.
    bool is_read_by_selection(bc_cell variable) const {
        // `open` counts wraps without their unwrap, so that an assignment nested in the selection
        // doesn't end the search: a wrap and two unwraps make it 2, 1, 0. Loads into no register
        // only let go of a slot and aren't reads.
        for (std::uint32_t i = at + 1, open = 1; i < end; ++i) {
            const bc_word w = word_at(i);
            if (w.op() == bc_opcode::wrap) ++open;
            if (w.op() == bc_opcode::unwrap && --open == 0) return false;
            const bool reads = w.op() == bc_opcode::load && w.reg() != bc_register::none && w.kind() == bc_kind::slot;
            if (reads && slot_cell(w.index()) == variable) return true;
        }
        return false;
    }

    bool asks_for_alpha(bc_operand condition) const { // the latest instruction, of which this is the answer
        const bc_instruction& in = program.instructions.back();
        // It must be the unflagged `defined`, its answer must go where the jump looks, and nothing
        // may keep that answer, for step() removes the instruction.
        return in.op == bc_op::stored && bc_opcode(in.function) == bc_opcode::defined && !in.flag &&
               in.y.cell == bc_window::alpha && in.to == condition.cell && !condition.kept;
    }

    void emit_jump(bc_op op, bc_instruction in, std::uint32_t to) {
        in.op = op;
        jumps.push_back({std::uint32_t(program.instructions.size()), to});
        emit(in);
        leave_registers();
    }

    void branch(bc_word w) {
        bc_instruction in = instruction(bc_op::branch, take(bc_register::right));
        in.target = UINT32_MAX; // such code has no structure that a jump could leave
        emit(in);
        leave_registers();
        // The first branch reads the table of lines; later ones share it. With the number 90 and
        // `target` words at 90, 91 and 92, line_count is 3, and line_starts gets the word numbers
        // that these three contain. run() exchanges them for instructions.
        if (routine.line_count != 0) return;
        for (std::uint32_t i = w.number(); word_at(i).op() == bc_opcode::target; ++i) ++routine.line_count;
        bc_require_sound(routine.line_count != 0);
        for (std::uint32_t i = 0; i < routine.line_count; ++i)
            program.line_starts.push_back(word_at(w.number() + i).number());
    }

    void with_number(unsigned into, bc_instruction in, std::uint32_t number, bool flag = false) {
        in.target = number;
        in.flag = flag;
        into == bc_register::none ? emit(in) : emit_into(into, in);
    }

    // A case that uses look_at() and fills a register vacates that register's cell first. emit_into() would do so too
    // late, and move away the value that look_at() has found there.
    void step(bc_word w) {
        using enum bc_opcode;
        namespace r = bc_register;
        switch (const bc_opcode op = w.op()) {
        case ret: {
            const bc_list_item result = take(r::result);
            if (result.operand.cell == bc_window::alpha) need_value(bc_window::alpha);
            with_number(r::none, instruction(bc_op::result, result), 0, w.flag());
            return leave_registers();
        }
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
        // look_at() rather than take(): for (a b)← the next velt needs the same array.
        case velt: vacate(bc_window::result); return with_number(r::result, special(op, look_at(r::right)), w.number());
        case quadcons: return with_number(r::result, special(op), w.number());
        case quadvar:
            bc_require_sound(w.number() < sysvar::count);
            return with_number(r::result, special(op), w.number());
        case setquadvar:
            bc_require_sound(w.number() < sysvar::count);
            vacate(bc_window::result);
            return with_number(r::none, special(op, look_at(r::right)), w.number(), w.flag());
        case jumpfalse:
        case jumptrue: {
            bc_instruction in = instruction(bc_op::jump_when, take(r::right));
            in.flag = op == jumptrue;
            // Both instructions become one that asks for ⍺ itself, so no answer has to be made and
            // tested.
            if (in.flag && asks_for_alpha(in.y)) {
                program.instructions.pop_back();
                in.x = {bc_window::alpha};
                in.y = {};
                return emit_jump(bc_op::jump_with_alpha, in, w.number());
            }
            return emit_jump(bc_op::jump_when, in, w.number());
        }
        case tailrecurse: {
            bc_instruction in = with_arguments(bc_op::call_inner);
            in.flag = true;
            in.wanted = bc_wanted::as_by_caller;
            look_into_call(in);
            emit_into(r::result, in);
            with_number(r::none, instruction(bc_op::result, take(r::result)), 0);
            return leave_registers();
        }
        case jump: return emit_jump(bc_op::jump, instruction(bc_op::jump), w.number());
        case tokoff: return;
        case bracketindex: return bracket_index(w);
        case defined:
            vacate(cell_of(r::right));
            return with_number(r::right, special(op, look_at(r::left)), 0, w.flag());
        case branch: return this->branch(w);
        case forin: return with_number(r::none, special(op, take(r::right)), loop_cell(w), w.flag());
        case forcond:
        case forvelt: {
            bc_instruction in = special(op, op == forvelt ? take(r::right) : bc_list_item{});
            in.op = op == forvelt ? bc_op::loop_item : bc_op::more_items;
            return with_number(r::result, in, loop_cell(w), w.flag());
        }
        case error: return with_number(r::none, special(op), w.number());
        case wrap: { // the variable lends its array, so that it can be changed where it lies
            if (puts_wrap_off()) return;
            bc_list_item array = take(r::right);
            const bool is_variable = array.operand.kept && array.operand.cell != bc_window::constant;
            // The slot gives up its array only if the selection doesn't read x meanwhile.
            // Otherwise `kept` stays set, and x can be read while its array is wrapped.
            if (is_variable && !is_read_by_selection(array.operand.cell)) {
                vacate(array.operand.cell);
                array.operand.kept = false;
            }
            return emit_into(r::left, special(op, array));
        }
        case unwrap: return emit_into(r::result, special(op, take(r::right)));
        default: throw bc_nonsense{};
        }
    }

    void find_targets() {
        // Needed before the pass, because a jump back would otherwise show its target too late:
        // begin_at_label() must run as the word is reached. The body ends where the header of the
        // next begins, or with the words.
        for (end = start; end < words.size() && word_at(end).op() != bc_opcode::system_variables; ++end)
            if (const bc_opcode op = word_at(end).op(); op == bc_opcode::jump || op == bc_opcode::jumpfalse ||
                                                        op == bc_opcode::jumptrue || op == bc_opcode::target)
                targets.insert(word_at(end).number());
    }

    std::uint32_t instruction_of(std::uint32_t target) const {
        // A target outside the body, or among words that another step has passed over, has no
        // instruction of its own, and the code is refused.
        bc_require_sound(instruction_at.contains(target));
        return instruction_at.at(target);
    }

  public:
    loader(bc_program& into, const pocket* bytecode, std::uint32_t entry, const pocket_list* table)
        : bc_load_values(into, bytecode, entry, table) {}

    void run() {
        const std::uint32_t entry = start - bc_header_words;
        bc_require_sound(start < words.size() && word_at(entry + 1).op() == bc_opcode::slots &&
                         word_at(entry + 2).op() == bc_opcode::loop_words);
        slots = word_at(entry + 1).number();
        loop_words = word_at(entry + 2).number();
        // Cells have 16-bit numbers. Each count has at most 24 bits, so the sum can't wrap before
        // it is compared.
        bc_require_sound(bc_window::first_slot + slots + loop_words < UINT16_MAX);
        routine.cells = bc_cell(bc_window::first_slot + slots + loop_words);
        routine.needs_frame = word_at(entry).mask() != 0;
        find_targets();

        with_number(bc_register::none, instruction(bc_op::empty_slots), slots);
        for (std::uint32_t i = 0; i < slots; ++i) emptied.insert(slot_cell(i));
        in_register[bc_register::left] = owned(bc_window::alpha);
        in_register[bc_register::right] = owned(bc_window::omega);
        for (; at < end && word_at(at).op() != bc_opcode::target; ++at) {
            if (targets.contains(at)) begin_at_label();
            if (assignment && at == assignment->selection) begin_selection();
            step(word_at(at));
            if (const auto store = stores.find(at); store != stores.end()) {
                // An attempt at instruction 20, with 27 instructions once the last word is done,
                // gets 7 and so goes on at 27.
                program.instructions[store->second].goes_on = std::int32_t(program.instructions.size() - store->second);
                answered = 0; // the instruction before may have been skipped
            }
        }
        emit(instruction(bc_op::result));
        leave_registers();
        // Relative distances: from 30 to 12 this wraps to the 32-bit pattern of -18.
        for (const auto& [from, to] : jumps) program.instructions[from].target = instruction_of(to) - from;
        for (std::uint32_t& line : program.line_starts) line = instruction_of(line);
        const std::vector<std::uint32_t> places = bc_add_short_forms(program, routine);
        // bc_add_short_forms() gives the new place of each instruction, so the line starts are
        // mapped a second time.
        for (std::uint32_t& line : program.line_starts) line = places[line];
        if (!meets_empty_slots) ++routine.first; // the first instruction, empty_slots, isn't needed
    }
};

} // namespace

// Null for words of another version or that make no sense; whatever was built until then goes with
// `program`.
std::unique_ptr<bc_program> bc_load_program(const pocket* bytecode, word entry, const pocket_list* names, bool direct) {
    auto program = std::make_unique<bc_program>();
    program->routines.push_back({program.get()});
    program->routines[0].stored = true;
    program->routines[0].direct = direct;
    program->statements.emplace_back();
    try {
        // The type is checked before the items are read as words, and as `entry` lies below the
        // count there is at least item 0, the version.
        bc_require_sound(bytecode->is_plain() && bytecode->element() == element_type::int32 &&
                         entry < bytecode->item_count());
        bc_require_sound(*bytecode->data<std::uint32_t>() == bc_version);
        loader(*program, bytecode, std::uint32_t(entry), names).run();
    } catch (bc_nonsense) {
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
