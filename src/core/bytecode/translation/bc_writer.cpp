/*
 * Appends the instructions of a phrase to the shared program and tracks which cells of the
 * routine's window hold values. Instructions are made first and written by emit(), and they carry
 * the latest point set by mark(), so a mark must come before the instructions that should hand
 * over there. An answer takes a new cell, and whoever uses the value up must free it. Running out
 * of cells throws bc_gives_up.
 */
#include "core/bytecode/translation/bc_writer.h"

namespace zalvor {

// Finds the first run of free cells that is long enough. With `first` at 5, cell 5 free and 6
// taken, a request for two moves `first` to 7, behind the taken one.
bc_cell bc_writer::new_cells(unsigned count) {
    for (unsigned first = bc_window::first_free, run = 0; first + run < most_cells;) {
        if (in_use[first + run]) {
            first += std::exchange(run, 0) + 1;
        } else if (++run == count) {
            while (run-- != 0) in_use.set(first + run);
            bc_cell& cells = program.routines[t.routine].cells;
            // The highest cell ever used sets the size of the window; freeing cells doesn't lower
            // it.
            cells = std::max(cells, bc_cell(first + count));
            return bc_cell(first);
        }
    }
    throw bc_gives_up{};
}

void bc_writer::mark(const bc_level& registers, word token) {
    program.points.push_back({std::uint32_t(program.statements.size() - 1), keep_level(registers), std::uint16_t(token),
                              registers.statement_offset});
    point = std::uint32_t(program.points.size() - 1);
}

bc_instruction bc_writer::instruction(bc_op op, const bc_list_item& y) const {
    bc_instruction in{op};
    in.point = point;
    return bc_with_value(in, y);
}

bc_instruction bc_writer::about_name(bc_op op, unsigned name, const bc_list_item& y) const {
    bc_instruction in = instruction(op, y);
    in.name = std::uint16_t(name);
    return in;
}

bc_instruction bc_writer::about_path(bc_op op, const bc_path& path) const {
    bc_instruction in = instruction(op);
    in.path = std::uint32_t(program.paths.size());
    program.paths.push_back(path);
    return in;
}

// `x` is changed in place when it moves to a cell, so that the caller frees that cell later.
void bc_writer::give_left(bc_instruction& in, bc_list_item& x) {
    const bool both_constant = x.operand.cell == bc_window::constant && in.y.cell == bc_window::constant;
    if (both_constant) x = emit_value(instruction(bc_op::copy, x)); // an instruction has room for one
    in.x = x.operand;
    if (x.operand.cell == bc_window::constant) in.constant = x.constant;
}

bc_list_item bc_writer::emit_value(bc_instruction in, bool single) {
    in.to = new_cells();
    emit(in);
    return bc_in_cell(in.to, single);
}

bc_list_item bc_writer::emit_strand(const std::vector<bc_list_item>& parts, bool single) {
    bc_instruction in = instruction(bc_op::strand);
    in.list = keep_list(parts);
    const bc_list_item strand = emit_value(in, single);
    // Freed only after the answer has its cell, so the answer never shares one with a part.
    for (const bc_list_item& part : parts) free_cell(part.operand);
    return strand;
}

void bc_writer::drop(const bc_list_item& value) {
    if (!value.operand.kept) emit(instruction(bc_op::drop, value));
    free_cell(value.operand);
}

std::uint32_t bc_writer::keep_level(const bc_level& level) {
    program.levels.push_back(level);
    return std::uint32_t(program.levels.size() - 1);
}

std::uint32_t bc_writer::keep_form(const bc_form& f) {
    program.forms.push_back(f);
    return std::uint32_t(program.forms.size() - 1);
}

void bc_writer::take_back(place from) {
    program.instructions.erase(program.instructions.begin() + std::ptrdiff_t(from.instructions),
                               program.instructions.end());
    // Points, lists and cells taken since then stay as they are.
    point = from.point;
}

} // namespace zalvor
