#include "core/bytecode/translation/bc_own_names.h"

#include "codes/function_codes.h"

#include <span>

namespace zalvor {

namespace {

using name_list = std::vector<std::uint16_t>;

bool is_among(const name_list& names, unsigned name) { return std::ranges::find(names, name) != names.end(); }

name_list local_names(const bc_program& program, const bc_routine& routine, std::span<const bc_instruction> body) {
    name_list names;
    const auto add = [&](unsigned name) {
        if (!is_among(names, name)) names.push_back(std::uint16_t(name));
    };
    for (const bc_instruction& in : body)
        if (in.op == bc_op::store_local) add(in.name);
    if (!routine.direct)
        for (const planned_name& local : program.locals)
            if (local.kind != local_kind::system) add(local.index);
    return names;
}

bool is_label(const bc_program& program, const bc_routine& routine, unsigned name) {
    const auto is_it = [&](const planned_name& n) { return n.kind == local_kind::label && n.index == name; };
    return !routine.direct && std::ranges::any_of(program.locals, is_it);
}

unsigned name_of(const bc_program& program, const bc_instruction& in) { // a loop's is in its list
    return in.op == bc_op::begin_loop ? program.lists[in.list].name : in.name;
}

// It, or whoever it calls, may look for one of these names in the symbol table. ∇ doesn't see those of its caller.
bool needs_names(const bc_program& program, const bc_routine& routine, const bc_instruction& in,
                 const name_list& names) {
    if (in.path != bc_nowhere) {
        const bc_path& path = program.paths[in.path];
        const auto is_local = [&](unsigned name) { return is_among(names, name); };
        return (path.from == bc_path::start::name && is_local(path.first)) || std::ranges::any_of(path.names, is_local);
    }
    switch (in.op) {
    case bc_op::call:
    case bc_op::construct:
    case bc_op::define: return true;
    case bc_op::begin_loop: return !program.lists[in.list].last || is_label(program, routine, name_of(program, in));
    case bc_op::begin_trap: return routine.direct; // an error guard brings back the values that it found
    case bc_op::call_inner: return !in.flag;
    case bc_op::primitive: return in.function == sysfn_function_code(u"NC");
    case bc_op::need_plain_name:
    case bc_op::append:
    case bc_op::store_item:
    case bc_op::store: return is_label(program, routine, in.name);
    case bc_op::function_name:
    case bc_op::niladic_name:
    case bc_op::modify: return is_among(names, in.name);
    default: return false;
    }
}

bc_op with_own_cell(bc_op op) { // the same: it has no such form
    switch (op) {
    case bc_op::variable: return bc_op::own_variable;
    case bc_op::variable_to_change: return bc_op::own_to_change;
    case bc_op::need_plain_name: return bc_op::need_own_name;
    case bc_op::store: return bc_op::store_own;
    case bc_op::store_local: return bc_op::store_own_local;
    default: return op;
    }
}

bool may_have_own_cell(bc_op op) {
    return with_own_cell(op) != op || op == bc_op::store_item || op == bc_op::append || op == bc_op::begin_loop;
}

// Who jumps into another loop goes on with the names of that where he came from.
bool may_mix_loops(std::span<const bc_instruction> body) {
    const auto leads_anywhere = [](const bc_instruction& in) {
        return in.op == bc_op::branch && in.constant.bits != bc_value::whole(0).bits;
    };
    return std::ranges::any_of(body, leads_anywhere) &&
           std::ranges::find(body, bc_op::begin_loop, &bc_instruction::op) != body.end();
}

} // namespace

void bc_keep_names_in_cells(bc_program& program, bc_routine& routine) {
    constexpr std::size_t most_names = 16; // every call clears all their cells
    const std::span<bc_instruction> body = std::span(program.instructions).subspan(routine.first);
    const name_list names = local_names(program, routine, body);
    if (names.empty() || names.size() > most_names || may_mix_loops(body) ||
        std::ranges::any_of(body, [&](const bc_instruction& in) { return needs_names(program, routine, in, names); }))
        return;
    const auto cell_of = [&](unsigned name) {
        return bc_cell(routine.cells + (std::ranges::find(names, name) - names.begin()));
    };
    for (bc_instruction& in : body)
        if (may_have_own_cell(in.op) && in.path == bc_nowhere && is_among(names, name_of(program, in))) {
            in.own = cell_of(name_of(program, in));
            in.op = with_own_cell(in.op);
        }
    for (bc_instruction& in : body)
        if (in.op == bc_op::next_pass) // it leads behind the beginning of its loop
            in.own = (&in)[std::int32_t(in.target) - 1].own;
    if (!routine.direct)
        for (const planned_name& local : program.locals) program.local_cells.push_back(cell_of(local.index));
    routine.first_own_name = std::uint32_t(program.own_names.size());
    routine.own_cells = bc_cell(names.size());
    routine.cells += routine.own_cells;
    program.own_names.insert(program.own_names.end(), names.begin(), names.end());
}

} // namespace zalvor
