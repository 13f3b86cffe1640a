// Stored bytecode, as 400⌶ makes it, moves values between registers and slots. While it becomes a program, this class
// knows what each of them stands for, and most moves vanish: the instruction that uses a register names the cell where
// its value lies. For local names a and b, "load a into left, load b into right, eval +" becomes one instruction that
// adds their cells.
#pragma once

#include "core/bytecode/stored/bc_stored.h"

#include <optional>
#include <set>

namespace zalvor {

struct bc_nonsense {};
inline void bc_require_sound(bool sound) {
    if (!sound) throw bc_nonsense{};
}

class bc_load_values {
    bc_cell replaced = bc_window::nothing;             // the slot whose old value goes when the next one comes
    std::map<std::uint32_t, bc_cell> slot_of_argument; // the slots that arguments go into: these stay where they are

    bool is_replaced(std::uint32_t slot) const;
    bool is_used_up(std::uint32_t slot, bool by_first_reader = false) const;
    bool is_latest_answer() const;
    bool keeps_argument(bc_word w);
    bool uses_slot_before(std::uint32_t slot) const;
    bc_list_item value_of_slot(bc_word w);

  protected:
    bc_program& program;
    bc_routine& routine = program.routines[0];
    const std::span<const std::uint32_t> words;
    const pocket_list* const names;
    const std::uint32_t start;
    std::uint32_t at = start, end = start, slots = 0, loop_words = 0;
    std::set<std::uint32_t> targets;                       // of jumps
    std::map<std::uint32_t, std::uint32_t> instruction_at; // of the words to which they lead

    std::optional<bc_list_item> in_register[bc_register::count]; // none: it is empty
    // What the function register is to get, but needn't if it is applied at once: the running function itself, or one
    // that operators make of primitives, which `written` describes.
    enum class waiting { nothing, itself, operated } lazy_function = waiting::nothing;
    bc_form written;
    std::map<bc_cell, bc_list_item> lent; // what a slot that is only read once stands for, in place of a copy
    std::set<bc_cell> filled;             // slots that have had a value since the last label
    std::set<bc_cell> emptied;            // slots without one here, by whichever way the code has come
    bool meets_empty_slots = false;       // a slot may be read before it is filled, so all must begin empty
    std::size_t answered = 0;             // behind the instruction that has filled the result register

    bc_load_values(bc_program& into, const pocket* bytecode, std::uint32_t entry, const pocket_list* table)
        : program(into), words(bytecode->data<std::uint32_t>(), bytecode->item_count()), names(table),
          start(entry + bc_header_words) {}

    bc_word word_at(std::uint32_t i) const { return i < words.size() ? bc_word(words[i]) : bc_word(); }
    held table_item(std::uint32_t index, bool constant) const;
    const pocket* constant(std::uint32_t index) const {
        return table_item(index, true).as<symtab_entry>()->value.get();
    }

    static bc_cell cell_of(unsigned reg); // throws if there is no such register: some call it for that alone
    bc_cell slot_cell(std::uint32_t index) const;
    bc_cell loop_cell(bc_word w) const;
    static bc_list_item owned(bc_cell cell) { return {{cell, false}}; }

    // Instructions, which work on y.
    std::uint32_t new_point();
    bc_instruction instruction(bc_op op, const bc_list_item& y = {});
    bc_instruction special(bc_opcode which, const bc_list_item& y = {});
    void emit(const bc_instruction& in) { program.instructions.push_back(in); }
    void emit_into(unsigned reg, bc_instruction in);
    void copy(bc_cell to, const bc_list_item& from);

    // Registers. Each has a cell of its own, but may stand for another place where its value lies: a slot, a constant,
    // or the cell of another register. settle() brings the value to the register's own cell.
    void settle(unsigned reg);
    void vacate(bc_cell cell);          // before it changes: registers and slots that stand for its value get a copy
    void leave_registers();             // the code ends here, or may go on elsewhere
    void begin_at_label();              // from here on nothing is known of registers and slots
    void make_lazy_function();          // writes the instruction that was put off
    bc_list_item take(unsigned reg);    // its value, which an instruction uses up: the register is empty afterwards
    bc_list_item look_at(unsigned reg); // its value, which stays
    // Before an instruction uses up the values of these registers: others that stand for the same places settle.
    void separate(std::initializer_list<unsigned> used);
    void stand_for(unsigned reg, const bc_list_item& value, bool copied); // copied: it settles at once

    // What a word of the stored code reads. Nothing: it lies in no cell yet, and takes a fetch().
    std::optional<bc_list_item> at_hand(bc_word w);
    std::optional<bc_list_item> foreseen(bc_word w) const; // the same for a later word, whose turn has not come
    std::optional<bc_list_item> constant_number(std::uint32_t index) const;
    std::optional<bc_list_item> checked(bc_word w); // the same as at_hand, for a load: a variable must have a value
    void need_value(bc_cell cell);                  // writes the instruction that makes sure of that
    bc_instruction fetch(bc_word w);
    bc_list_item operand_in(bc_word w, bc_cell cell); // fetches it into the cell, unless it is at hand

    void may_last(bc_cell cell); // it may still hold a pocket when the call ends
    void release(bc_word w);     // carries out a `load` into no register
    void store(bc_word w);       // carries out a `store`
};

} // namespace zalvor
