// Nodes into words of bytecode. A value stays in the register that it came to; it goes to a slot only when that
// register is needed while the value still is.
#include "core/bytecode/compiler/bc_nodes.h"
#include "memory/constants.h"
#include "memory/heap/memory1.h"
#include "memory/tables/pool.h"
#include "memory/values/pockutil.h"

#include <bit>

namespace zalvor {

namespace {

using kind = bc_node::kind;
using op = bc_opcode;
namespace r = bc_register;

// The function's number is turned back into its name code and looked up in the table of names. It
// passes only if a row with that code may be compiled.
bool is_supported(unsigned function) {
    const unsigned name = system_function_code(function); // its own inverse
    return std::ranges::any_of(sysfn_all_names(), [&](const sysname_row& row) {
        return row.may_be_compiled && std::uint8_t(row.code) == name;
    });
}

// Walks the nodes of one unit after another and appends words, tracking what each register holds.
// The tracking has two sides: in_register[reg] names the node, and node->in_register names the
// register that counts as its home. A second copy has only the first link, so it can be dropped
// without a store. node->uses counts the uses still to come and decides between keeping, moving
// and spilling. Addresses not yet known are left as zero bits and filled in later.
class generator {
    bc_compilation& c;
    std::vector<std::uint32_t> words{bc_version};
    // Holds numbers counted from c.name_count. The position here decides the place in the longer
    // name table, so entries are only appended.
    std::vector<unsigned> added;            // the compilation's constants that the name table gets
    std::map<bc_unit*, std::size_t> makers; // the word that makes a unit's function
    std::vector<std::int32_t> braces;       // of each inner function: its first word, and where its brace closes

    // Of the unit.
    bc_node* in_register[r::count] = {};
    std::map<std::uint32_t, std::uint32_t> slot_of;
    // `slots` is the next free slot, shared by variables and spilled values. It only grows within
    // a unit, so no slot gets a second owner.
    std::uint32_t slots = 0, loop_words = 0, start = 0;
    // The word to complete, and the label it goes to. A label has its address only once it has
    // been generated, so forward jumps have to wait until the unit's end.
    std::vector<std::pair<std::size_t, const bc_node*>> jumps;
    std::vector<std::size_t> branches;

    void bc_emit(bc_word w) { words.push_back(w.bits); }
    void with_index(op code, std::uint32_t index, bool flag) {
        bc_emit({code, flag, false, bc_kind::in_register, index});
    }
    void position(const bc_node* node) { bc_emit({op::tokoff, std::uint32_t(node->offset)}); }
    void release(bc_kind of, std::uint32_t index) { bc_emit({op::load, r::none, false, of, index}); }

    std::uint32_t variable_slot(std::uint32_t variable) {
        // The next free slot is offered, but counts as taken only if the variable had none yet.
        const auto [place, is_new] = slot_of.try_emplace(variable, slots);
        slots += is_new;
        return place->second;
    }

    // Constants.

    std::uint32_t bc_pool_constant(std::uint32_t number) {
        // Numbers below name_count are already places in the name table. Others get a place behind
        // it at first use and the same one afterwards: with name_count 5, constant 9 adds 4 and
        // gives 5, constant 7 adds 2 and gives 6, and 9 again gives 5.
        if (number < c.name_count) return number;
        const auto place = std::ranges::find(added, number - c.name_count) - added.begin();
        if (place == std::ssize(added)) added.push_back(number - c.name_count);
        return c.name_count + std::uint32_t(place);
    }

    std::uint32_t pool_integers(const std::vector<std::int32_t>& numbers) {
        temp_entry vector{pock_from_vector(element_type::int32, numbers.data(), numbers.size())};
        return bc_pool_constant(c.new_constant(vector)->number);
    }

    // Operands have been looked at before their operator; `count` is how deep they nest.
    static bool is_constant_operand(const bc_node* node) {
        // A null operand passes too, since a derived function may have no right operand.
        if (!node || node->is == kind::code || node->is == kind::constant) return true;
        if (node->is == kind::operand)
            return node->of == bc_kind::named_constant && node->number == constant::empty_numeric;
        // Limits the recursion in describe. A nested function may have a count of at most 15, so a
        // marked one reaches at most 16; whatever is built on that one is made by derv instead.
        constexpr unsigned deepest = 16;
        return node->is == kind::derived && node->marked && node->count < deepest;
    }

    void describe(const bc_node* node, std::vector<std::int32_t>& parts) {
        // Writes the function as a flat list, operator first, then left and right operand. A null
        // node is taken as a label to reach the default case, so a missing right operand still has
        // its entry and each derived entry is followed by exactly two operands. Operator F on
        // primitive G alone gives: derived, F, G, nothing.
        switch (node ? node->is : kind::label) {
        case kind::code: return parts.push_back(std::int32_t(node->number));
        case kind::constant:
            parts.insert(parts.end(), {bc_described::constant, std::int32_t(bc_pool_constant(node->number))});
            return;
        case kind::operand: return parts.push_back(bc_described::zilde);
        case kind::derived:
            parts.insert(parts.end(), {bc_described::derived, std::int32_t(node->operands[bc_node::function]->number)});
            describe(node->operands[bc_node::left], parts);
            return describe(node->operands[bc_node::right], parts);
        default: return parts.push_back(bc_described::nothing);
        }
    }

    // Registers.

    void spill(unsigned reg, bool keep) {
        bc_node* const node = in_register[reg];
        // The slot is noted in the node, so needs_slot is false from now on and a value is stored
        // at most once.
        node->slot = int(slots++);
        bc_emit({op::store, reg, keep, bc_kind::slot, std::uint32_t(node->slot)});
    }
    // Only the home register's value is worth a store, and only if a use is still to come and no
    // slot has it yet.
    bool needs_slot(unsigned reg) const {
        const bc_node* const node = in_register[reg];
        return node->in_register == reg && node->uses != 0 && node->slot == bc_node::unknown;
    }
    void forget(unsigned reg) {
        // Dropping a second copy must leave the node's link to its home register alone.
        if (in_register[reg]->in_register == reg) in_register[reg]->in_register = r::none;
        in_register[reg] = nullptr;
    }

    void bc_flush_register(unsigned reg) {
        if (!in_register[reg]) return;
        // Either word empties the register when the code runs: the store gives its value away, the
        // release drops it.
        needs_slot(reg) ? spill(reg, false) : release(bc_kind::in_register, reg);
        forget(reg);
    }
    void bc_consume_register(unsigned reg) { // the next instruction takes its value
        if (!in_register[reg]) return;
        // Unlike in a flush, the store keeps the value in the register, because the instruction
        // about to be emitted still needs it there. Nothing is released either: the instruction
        // does the taking.
        if (needs_slot(reg)) spill(reg, true);
        forget(reg);
    }
    // For instructions that leave their argument in its register: it stays for a later use, or
    // goes if there is none or if this is only a second copy.
    void bc_release_if_unused(unsigned reg) {
        if (in_register[reg] && (in_register[reg]->uses == 0 || in_register[reg]->in_register != reg))
            bc_flush_register(reg);
    }
    void flush_all() {
        for (unsigned reg = 0; reg < r::count; ++reg) bc_flush_register(reg);
    }

    // Called after the word that fills the register. A value without uses is released at once.
    void holds(unsigned reg, bc_node* node) {
        in_register[reg] = node;
        node->in_register = reg;
        bc_release_if_unused(reg);
    }

    // Values that an instruction has to produce, which then live in a register or slot and have
    // their uses counted. The rest are fetched afresh by kind and index at each use, so their
    // counts are left alone.
    static bool is_computed(const bc_node* node) {
        return node->is != kind::code && node->is != kind::operand && node->is != kind::constant &&
               !node->is_outer_function() && !(node->is == kind::derived && node->marked);
    }

    // The word that gets at a value; one of its uses is over.
    bc_word bc_operand(op code, unsigned reg, bc_node* node) {
        const auto copied = [&](bc_kind of, std::uint32_t index) { return bc_word(code, reg, true, of, index); };
        if (node->is == kind::constant) return copied(bc_kind::constant, bc_pool_constant(node->number));
        if (node->is == kind::derived && node->marked) {
            std::vector<std::int32_t> parts;
            describe(node, parts);
            return copied(bc_kind::derived, pool_integers(parts));
        }
        if (!is_computed(node)) return copied(node->of, node->number);
        // The last use moves the value instead of copying it. With two uses left, the first word
        // has the keep flag and the second doesn't, and the second also clears the register's
        // tracking.
        const bool more = --node->uses != 0;
        if (const unsigned from = node->in_register) {
            if (!more) forget(from);
            return {code, reg, more, bc_kind::in_register, from};
        }
        return {code, reg, more, bc_kind::slot, std::uint32_t(node->slot)};
    }

    void bc_load(unsigned reg, bc_node* node) {
        if (!node) return bc_flush_register(reg);
        // Already in place: no word is needed, but the use still has to be counted.
        if (in_register[reg] == node && node->in_register == reg) {
            --node->uses;
            return;
        }
        bc_flush_register(reg);
        // Read before bc_operand, which clears the link on the last use.
        const unsigned from = is_computed(node) ? node->in_register : unsigned(r::none);
        bc_word w = bc_operand(op::load, reg, node);
        if (from != r::none) { // it moves, and with it the load that brought it there
            // The value moves even if it has more uses, so that it keeps a single home. bc_operand
            // has already forgotten the register if this was the last use.
            if (in_register[from]) forget(from);
            w = {op::load, reg, false, bc_kind::in_register, from};
            // If the last word loaded the value into the old register, that word is redirected: a
            // load of slot 3 into the result register, wanted on the right, becomes a load of slot
            // 3 into the right register. Removing the word can't shift a label, because registers
            // are empty at a label and so the load must come after it.
            if (const bc_word last(words.back()); last.op() == op::load && last.reg() == from) {
                w = {op::load, reg, last.keep(), last.kind(), last.index()};
                words.pop_back();
            }
        }
        bc_emit(w);
        in_register[reg] = node;
        // A constant or other uncounted value gets no home, so a flush releases it and never
        // stores it.
        if (is_computed(node)) node->in_register = reg;
    }

    void bc_load_both(bc_node* node) {
        const unsigned first = in_register[r::left] == node ? r::left : r::right,
                       second = first == r::left ? r::right : r::left;
        // Two uses end here: this line counts one and bc_load the other.
        if (is_computed(node)) --node->uses;
        bc_load(first, node);
        bc_flush_register(second);
        bc_emit({op::load, second, true, bc_kind::in_register, first});
        // The second register is recorded as a copy without becoming the home. If the value is
        // needed later, consume_arguments therefore stores it once, not twice.
        in_register[second] = node;
    }

    void load_arguments(bc_node* left, bc_node* right) {
        if (left && left == right) return bc_load_both(left);
        // A single argument may lie in the left register. If that were emptied first, the argument would go to a slot.
        if (!left) bc_load(r::right, right);
        bc_load(r::left, left);
        // A right argument that was lying in the left register has been spilled by the load
        // before, and is read back from its slot here.
        if (left) bc_load(r::right, right);
    }
    // Comes after the loads and flushes, right before the instruction. From here on the registers
    // count as empty, though they still hold the arguments.
    void consume_arguments() {
        bc_consume_register(r::left);
        bc_consume_register(r::right);
    }
    void consume(bc_node* value) {
        bc_load(r::right, value);
        bc_consume_register(r::right);
    }

    // Its code, or 0 when it is in its register.
    std::uint32_t bc_function_code(bc_node* function) {
        if (function->is == kind::code) {
            // A primitive's code goes into the instruction itself, so the function register must
            // not keep an older value.
            bc_flush_register(r::function);
            return function->number;
        }
        bc_load(r::function, function);
        bc_consume_register(r::function);
        return 0;
    }

    // Nodes.

    void call(bc_node* node, bool used) {
        bc_node* const right = node->operands[bc_node::right];
        load_arguments(node->operands[bc_node::left], right);
        const std::uint32_t code = bc_function_code(node->operands[bc_node::function]);
        // The call leaves its value in the result register, so a value still needed there has to
        // be saved first. The function has been loaded by now, so it can't be lost if it came from
        // there.
        bc_flush_register(r::result);
        consume_arguments();
        bc_word w(op::eval, code, used);
        w.bits |= !right << bc_word::niladic_shift;
        bc_emit(w);
        position(node);
    }

    // True for a call of the function itself whose result is returned by the very next node. The
    // caller then skips that return.
    bool is_tail_recursion(const bc_node* node, const bc_node* next) const {
        if (node->is != kind::application || !next || next->is != kind::ret || next->operands[0] != node || next->flag)
            return false;
        const bc_node* const function = node->operands[bc_node::function];
        return function->is == kind::operand && function->of == bc_kind::of_call && function->number == 0;
    }

    void tail_recursion(bc_node* node) {
        load_arguments(node->operands[bc_node::left], node->operands[bc_node::right]);
        bc_flush_register(r::result);
        bc_flush_register(r::function);
        consume_arguments();
        // Goes back to the first word behind the header, where the code expects what a fresh call
        // gives it: the arguments in their registers. Without a left argument, load_arguments has
        // emptied that register.
        bc_emit({op::tailrecurse, start});
    }

    void store(bc_node* node) {
        bc_node* const value = node->operands[0];
        const std::uint32_t slot = variable_slot(node->number);
        release(bc_kind::slot, slot);
        // A computed value is stored from the register it is in, which saves a move. Others pass
        // through the result register.
        const unsigned reg = is_computed(value) && value->in_register ? value->in_register : unsigned(r::result);
        bc_load(reg, value);
        // With more uses to come, the value stays in the register as well, and later uses take it
        // from there.
        const bool more = is_computed(value) && value->uses != 0;
        bc_emit({op::store, reg, more, bc_kind::slot, slot});
        if (!more) forget(reg);
    }

    void name(bc_node* node) {
        if (node->is_outer_function()) return;
        if (node->is_outer_name()) // before a call that changes it
            return into_result(node, {op::load, r::result, true, node->of, node->number});
        const unsigned reg = node->flag ? r::right : r::result;
        bc_flush_register(reg);
        bc_emit({op::load, reg, true, bc_kind::slot, variable_slot(node->number)});
        if (!node->flag) return holds(reg, node);
        // The right register isn't recorded as holding anything, because wrap takes its value and
        // leaves the result on the left. The left one has to be empty before that.
        bc_flush_register(r::left);
        bc_emit({op::wrap});
        holds(r::left, node);
    }

    void index(bc_node* node) {
        load_arguments(node->operands[0], node->operands[1]);
        bc_flush_register(r::function);
        bc_flush_register(r::result);
        // Must precede the instruction: a store can't stand between it and its argument words. An
        // index that is also an argument gets its slot here and is read from there below.
        consume_arguments();
        bc_emit({op::bracketindex, 0, node->flag});
        // The indices start at operand 2 and are written last first; a missing one gets a bare
        // argument word.
        for (std::size_t i = node->operands.size(); i-- > 2;)
            bc_emit(node->operands[i] ? bc_operand(op::argument, 0, node->operands[i]) : bc_word(op::argument));
        position(node);
    }

    // A derived function of primitives and constants alone is `marked`. It isn't made here: each use describes it.
    void derived(bc_node* node) {
        bc_node *const left = node->operands[bc_node::left], *const right = node->operands[bc_node::right];
        node->marked = node->operands[bc_node::function]->is == kind::code && is_constant_operand(left) &&
                       is_constant_operand(right);
        node->count = 1 + std::max(left->count, right ? right->count : 0);
        if (node->marked) return;
        // The function register is emptied or consumed before derv is emitted. An operand that was
        // lying there has been spilled and is read from its slot by the words that follow.
        bc_emit({op::derv, bc_function_code(node->operands[bc_node::function])});
        bc_emit(bc_operand(op::load, r::left_operand, left));
        if (right) bc_emit(bc_operand(op::load, r::right_operand, right));
        holds(r::function, node);
    }

    void jump(op code, const bc_node* label) {
        // Registers are empty at each jump and label, so values are in the same slots whichever
        // way a label is reached. A condition has been consumed before, so no word is emitted for
        // it here.
        flush_all();
        jumps.push_back({words.size(), label});
        bc_emit({code});
    }

    void into_result(bc_node* node, bc_word w) {
        bc_flush_register(r::result);
        bc_emit(w);
        holds(r::result, node);
    }

    void bc_gen_node(bc_node* node) {
        bc_node* const first = node->operands.empty() ? nullptr : node->operands[0];
        switch (node->is) {
        case kind::label:
            // The flush comes before the address is taken, so its words run only on the path that
            // falls through to the label.
            flush_all();
            node->number = std::uint32_t(words.size());
            break;
        case kind::ret:
            bc_load(r::result, first);
            bc_emit({op::ret, node->number, node->flag});
            // Control doesn't pass beyond the return, so the registers are only forgotten, without
            // any words. The next node starts with them empty.
            for (unsigned reg = 0; reg < r::count; ++reg)
                if (in_register[reg]) forget(reg);
            break;
        case kind::store: return store(node);
        case kind::set_system_variable:
            bc_load(r::right, first);
            bc_flush_register(r::result);
            bc_emit({op::setquadvar, node->number, node->flag});
            return bc_release_if_unused(r::right);
        case kind::for_start:
            // Each loop gets a pair of words: the first loop starts at 0, the second at 2. The
            // loop's other nodes find the pair through their `other` node.
            node->number = std::exchange(loop_words, loop_words + 2); // how many passes have begun, of how many
            consume(first);
            with_index(op::forin, node->number, node->flag);
            return position(node);
        case kind::error: bc_emit({op::error, node->number}); return position(node);
        case kind::jump: return jump(op::jump, node->other);
        case kind::conditional_jump:
            consume(first);
            if (node->offset != 0) position(node);
            return jump(node->flag ? op::jumptrue : op::jumpfalse, node->other);
        case kind::branch:
            consume(first);
            flush_all();
            branches.push_back(words.size());
            return bc_emit({op::branch});
        case kind::name: return name(node);
        case kind::application:
            call(node, (node->uses != 0 || node->was_stored) && !node->flag);
            return holds(r::result, node);
        case kind::index: index(node); return holds(r::result, node);
        case kind::strand:
            bc_flush_register(r::result);
            bc_emit({op::strand});
            // One argument word for each item, in order. Its register field carries the item's
            // entry in `singles`.
            for (std::size_t i = 0; i < node->operands.size(); ++i)
                bc_emit(bc_operand(op::argument, node->singles[i], node->operands[i]));
            return holds(r::result, node);
        case kind::item_of:
            if (node->count > bc_word::most_items) c.bc_fail(err::limit, node->offset, u"Too many items in strand");
            bc_load(r::right, first);
            bc_flush_register(r::result);
            // The word shifts its number up by number_shift, so the count is shifted only by the
            // difference to land at count_shift.
            bc_emit({op::velt, node->number | node->count << (bc_word::count_shift - bc_word::number_shift)});
            position(node);
            holds(r::result, node);
            // The source stays on the right while items are still to be taken. With three uses,
            // the first two leave it there and the third releases it.
            return bc_release_if_unused(r::right);
        case kind::system_constant: return into_result(node, {op::quadcons, node->number});
        case kind::system_variable: return into_result(node, {op::quadvar, node->number});
        case kind::argument_test:
            bc_load(r::left, first);
            bc_flush_register(r::right);
            bc_emit({op::defined, 0, node->flag});
            holds(r::right, node);
            return bc_release_if_unused(r::left);
        case kind::for_condition:
            return into_result(node, {op::forcond, 0, false, bc_kind::in_register, node->other->number});
        case kind::for_item:
            consume(first);
            return into_result(node,
                               {op::forvelt, node->other->flag, false, bc_kind::in_register, node->other->number});
        case kind::assign_through:
            call(node, false);
            // The call's own result isn't wanted. The node's value is what unwrap gets out of the
            // last operand.
            release(bc_kind::in_register, r::result);
            consume(node->operands.back());
            return into_result(node, {op::unwrap});
        case kind::nested:
            bc_flush_register(r::function);
            // The inner unit has no address yet. bc_gen_block replaces this word when it comes to
            // that unit, which must therefore follow this one in c.units.
            makers[node->unit] = words.size();
            bc_emit({op::optos});
            return holds(r::function, node);
        case kind::derived: return derived(node);
        default: break;
        }
    }

    void receive(unsigned reg, bc_node* argument) {
        // At entry the argument is in its register already, so it needs tracking but no load. One
        // that is absent or never used is released.
        if (argument && argument->uses != 0) return holds(reg, argument);
        release(bc_kind::in_register, reg);
    }

    void bc_gen_branches(const bc_unit& unit) {
        // By now label->number is a word address. The bits can simply be or-ed in, since the jump
        // was emitted with a zero there.
        for (const auto& [at, label] : jumps) words[at] |= label->number << bc_word::number_shift;
        if (branches.empty()) return;
        // All of the unit's branches share one table of line addresses. It begins at the word
        // after the last one so far, so the address is taken before any target is emitted.
        for (const std::size_t at : branches) words[at] |= std::uint32_t(words.size()) << bc_word::number_shift;
        for (const bc_node* const line : unit.lines) bc_emit({op::target, line->number});
    }

    void bc_gen_block(bc_unit& unit) {
        const auto entry = std::uint32_t(words.size());
        if (const auto maker = makers.find(&unit); maker != makers.end()) {
            words[maker->second] = bc_word(op::optos, entry).bits;
            braces.insert(braces.end(), {std::int32_t(entry), std::int32_t(unit.closing)});
        }
        slot_of.clear();
        jumps.clear();
        branches.clear();
        // The first slots are set aside, one for each bit set in system_variables. With three bits
        // set, the first variable or spilled value gets slot 3.
        slots = std::uint32_t(std::popcount(unit.system_variables));
        loop_words = 0;
        words.push_back(unit.system_variables << bc_word::flag_shift);
        // Leaves room for the rest of the header. The numbers of slots and loop words are known
        // only after the last node and are filled in at the end.
        words.resize(start = entry + bc_header_words);
        // Has to come before receive, which already decides by the number of uses.
        bc_count_uses(unit);
        receive(r::left, unit.left);
        receive(r::right, unit.right);
        for (std::size_t i = 0; i < unit.nodes.size(); ++i) {
            if (is_tail_recursion(unit.nodes[i], i + 1 < unit.nodes.size() ? unit.nodes[i + 1] : nullptr))
                tail_recursion(unit.nodes[i++]);
            else
                bc_gen_node(unit.nodes[i]);
        }
        bc_gen_branches(unit);
        words[entry + 1] = bc_word(op::slots, slots).bits;
        words[entry + 2] = bc_word(op::loop_words, loop_words).bits;
    }

    held longer_name_table() {
        const std::size_t size = c.name_count + added.size();
        if (size > bc_word::most_items) c.bc_fail(err::limit, 0, u"Too many constants");
        temp_entry table{ws_alloc(words_in<pocket_list> + std::int64_t(size))};
        // The table is looked up through its entry at each use, so no pointer to it is held across
        // pool_intern.
        const auto items = [&] { return table.value.as<pocket_list>(); };
        items()->count = 1;
        // The upper bits count the constants added in total: 2 from before and 3 now give 5.
        items()->type = word(pocket_class::list) | (bc_added_constants(c.names.value.as<pocket_list>()) + added.size())
                                                       << bc_added_shift;
        items()->set_size(unsigned(size));
        // Gives every item a value before the calls below can run with the table half filled.
        std::ranges::fill(*items(), held{});
        // The old entries keep their places, so numbers below name_count in the words stay right.
        for (unsigned i = 0; i < c.name_count; ++i) (*items())[i] = pock_share(held(c.entry(i)));
        // Same order as in `added`, so each constant lands at the number that bc_pool_constant
        // gave out.
        for (std::size_t i = 0; i < added.size(); ++i) {
            temp_entry value{pock_share(c.constants->items()[added[i]])};
            const held node = pool_intern(pool_mode::insert, value);
            (*items())[c.name_count + unsigned(i)] = pock_share(node);
        }
        return table.give();
    }

  public:
    explicit generator(bc_compilation& compilation) : c(compilation) {}

    void run() {
        for (bc_unit& unit : c.units) bc_gen_block(unit);
        if (!braces.empty()) pool_integers(braces); // the last constant, where bc_stored looks for them
        // Must wait for the units and the braces, as both can add constants. If none was added,
        // the old table is shared as it is.
        temp_entry names{added.empty() ? pock_share(c.names.value) : longer_name_table()};
        const held bytecode = pock_from_vector(element_type::int32, words.data(), words.size());
        bytecode->type |= type_flag::keep_type;
        bc_code_of(c.function.value) = bytecode;
        // The old table goes into `names` and is let go with it.
        std::swap(bc_names_of(c.function.value), names.value);
    }
};

} // namespace

// Looks only at the nodes of the current unit and their direct operands. The first function in the
// range of system functions that may not be compiled is reported at its own offset.
void bc_check_sysfn(bc_compilation& c) {
    for (const bc_node* const node : c.unit->nodes)
        for (const bc_node* const f : node->operands)
            if (f && f->is == kind::code && f->number >= first_system_function && f->number < first_system_operator &&
                !is_supported(f->number))
                c.bc_fail(
                    err::nonce, f->offset,
                    u"Unsupported system function: " +
                        sysfn_name_by_code(std::uint8_t(system_function_code(f->number)), sysname_kind::function));
}

void bc_generate(bc_compilation& c) { generator(c).run(); }

} // namespace zalvor
