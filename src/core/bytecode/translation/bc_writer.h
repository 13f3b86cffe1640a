// Writes the instructions of a phrase. Its values are in cells: each answer gets a cell of its own, which is free again
// when a later instruction has used the value up.
#pragma once

#include "core/bytecode/translation/bc_translate.h"

#include <bitset>
#include <initializer_list>

namespace zalvor {

struct bc_gives_up {}; // thrown where there is no translation: the token executor goes on from the latest point

// A `single` value is one item of a strand, like x in `x 1 2`. The constant `1 2` isn't single: it adds two items. What
// is `kept` stays in its cell when an instruction has used it.
inline bc_list_item bc_in_cell(bc_cell cell, bool single = true) { return {{cell, false}, {}, 0, single}; }
inline bc_list_item bc_kept(bc_list_item value) {
    value.operand.kept = true;
    return value;
}
inline bc_instruction bc_with_value(bc_instruction in, const bc_list_item& value) {
    in.y = value.operand;
    in.constant = value.constant;
    return in;
}

class bc_writer {
    static constexpr unsigned most_cells = 240;

    bc_translation& t;
    std::bitset<most_cells> in_use;
    std::uint32_t point = 0; // number of the latest, which the next instructions get: see mark()

  public:
    bc_program& program;

    explicit bc_writer(bc_translation& translation) : t(translation), program(translation.program) {}

    bc_cell new_cells(unsigned count = 1); // side by side
    void free_cell(bc_operand o) {
        if (!o.kept) in_use.reset(o.cell);
    }
    void free_cells(std::initializer_list<bc_operand> operands) {
        for (const bc_operand o : operands) free_cell(o);
    }

    // What the token executor would have in its registers before it reads that token. An instruction that declines
    // hands over there, and one that fails shows the error there.
    void mark(const bc_level& registers, word token);
    bc_point& here() { return program.points[point]; }

    // These make an instruction, also one about a name or a dotted reference, but don't write it: emit() does.
    bc_instruction instruction(bc_op op, const bc_list_item& y = {}) const;
    bc_instruction about_name(bc_op op, unsigned name, const bc_list_item& y = {}) const;
    bc_instruction about_path(bc_op op, const bc_path& path) const;
    void give_left(bc_instruction& in, bc_list_item& x); // sets its x; its y must have been set

    void emit(const bc_instruction& in) { program.instructions.push_back(in); }
    // These write an instruction whose answer goes to a new cell, and return it. A strand frees its parts' cells.
    bc_list_item emit_value(bc_instruction in, bool single = true);
    bc_list_item emit_strand(const std::vector<bc_list_item>& parts, bool single = true);
    void drop(const bc_list_item& value);

    std::uint32_t keep_level(const bc_level& level);
    std::uint32_t keep_form(const bc_form& f);
    std::uint32_t keep_list(std::vector<bc_list_item> items) { return t.keep_list(std::move(items)); }

    // take_back(from) removes the instructions written since `from = now()`.
    struct place {
        std::size_t instructions;
        std::uint32_t point;
    };
    place now() const { return {program.instructions.size(), point}; }
    void take_back(place from);
};

} // namespace zalvor
