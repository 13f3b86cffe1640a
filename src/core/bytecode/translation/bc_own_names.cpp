/*
 * Decides which local names of a routine live in cells, and notes which names it may look for
 * outside itself. bc_keep_names_in_cells gathers the local names, strikes out those that must be
 * found in the symbol table, gives the others consecutive cells and rewrites the instructions to
 * use them. bc_note_sought_names then goes through the rewritten instructions, which is why
 * uses_name knows the own forms too. The two meet in the program's lists: the names noted for one
 * routine can keep the same names of another out of cells.
 */
#include "core/bytecode/translation/bc_own_names.h"

#include "codes/function_codes.h"
#include "core/bytecode/bc_cache.h"

#include <span>

namespace zalvor {

namespace {

using name_list = std::vector<std::uint16_t>;

bool is_among(const name_list& names, unsigned name) { return std::ranges::find(names, name) != names.end(); }

// Each name comes once, in the order found. That order later gives the cells their numbers and
// decides which names are dropped at the limit.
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

// The names lie one after another in program.lists, from begin.list up to the entry marked `last`,
// so there is at least one.
void for_names_of_loop(const bc_program& program, const bc_instruction& begin, const auto& use) {
    const bc_list_item* name = &program.lists[begin.list];
    do use(name->name);
    while (!name++->last);
}

void for_names_given_twice(std::span<const planned_name> header, const auto& use) {
    name_list earlier;
    for (const planned_name& local : header) {
        if (local.kind == local_kind::system) continue;
        // Reports the second and each later entry of a name: for a b a it is called once, with a.
        if (is_among(earlier, local.index)) use(local.index);
        earlier.push_back(std::uint16_t(local.index));
    }
}

// Others may look for any local name in the symbol table. ∇ doesn't see those of its caller.
bool shows_all_names(const bc_routine& routine, const bc_instruction& in) {
    switch (in.op) {
    case bc_op::begin_trap: return routine.direct; // an error guard brings back the values that it found
    case bc_op::construct:
    case bc_op::closure:
    case bc_op::define: return true;
    // With the flag set this is ∇, whose call doesn't look at the names here; any other inner
    // function may.
    case bc_op::call_inner: return !in.flag;
    case bc_op::primitive: return in.function == sysfn_function_code(u"NC");
    default: return false;
    }
}

// The names for which the instruction itself looks in the symbol table.
void for_names_needed(const bc_program& program, const bc_routine& routine, const bc_instruction& in, bool mixes_loops,
                      const auto& use) {
    if (in.path != bc_nowhere) {
        std::ranges::for_each(program.paths[in.path].names, use);
        return;
    }
    switch (in.op) {
    case bc_op::begin_loop:
        // A loop can keep its name in a cell only if it has a single one that isn't a label, and
        // if no branch can lead from another loop into it.
        if (mixes_loops || !program.lists[in.list].last || is_label(program, routine, name_of(program, in)))
            for_names_of_loop(program, in, use);
        break;
    case bc_op::need_plain_name:
    case bc_op::resize:
    case bc_op::replace_variable:
    case bc_op::store_item:
    case bc_op::need_variable:
    case bc_op::store_selected:
    case bc_op::store:
        if (is_label(program, routine, in.name)) use(in.name); // the name's class says that it can't be assigned
        break;
    case bc_op::function_name:
    case bc_op::niladic_name:
    case bc_op::modify: use(in.name); break;
    default: break;
    }
}

bc_op with_own_cell(bc_op op) { // the same if it has no such form
    switch (op) {
    case bc_op::variable: return bc_op::own_variable;
    case bc_op::variable_to_change: return bc_op::own_to_change;
    case bc_op::need_plain_name: return bc_op::need_own_name;
    case bc_op::store: return bc_op::store_own;
    case bc_op::store_local: return bc_op::store_own_local;
    default: return op;
    }
}

// Whether the instruction looks for its `name`, which may be one of a caller's. For names of the routine itself it must
// also be in may_have_own_cell or, if it only knows the symbol table, in for_names_needed.
bool uses_name(bc_op op) {
    switch (op) {
    case bc_op::variable:
    case bc_op::variable_to_change:
    case bc_op::function_name:
    case bc_op::niladic_name:
    case bc_op::store:
    case bc_op::store_item:
    case bc_op::resize:
    case bc_op::replace_variable:
    case bc_op::need_variable:
    case bc_op::store_selected:
    case bc_op::modify:
    case bc_op::own_variable:
    case bc_op::own_to_change:
    case bc_op::store_own: return true;
    default: return false;
    }
}

// Some of these have no separate form for a cell. They keep their op, and `own` alone tells them
// where the value is.
bool may_have_own_cell(bc_op op) {
    switch (op) {
    case bc_op::store_item:
    case bc_op::need_variable:
    case bc_op::store_selected:
    case bc_op::resize:
    case bc_op::replace_variable:
    case bc_op::begin_loop: return true;
    default: return with_own_cell(op) != op;
    }
}

// After a branch from one loop into another, the other goes on with the names of the first. →0 leaves all loops.
bool may_mix_loops(std::span<const bc_instruction> body) {
    return std::ranges::any_of(body, [](const bc_instruction& in) {
        return in.op == bc_op::branch && in.constant.bits != bc_value::whole(0).bits;
    });
}

// ∇ isn't counted, and an inner function that is called otherwise has already ruled out all cells
// in shows_all_names.
bool calls_others(const bc_instruction& in) { return in.op == bc_op::call; }

// Of a direct function: the names that each call has made local before it looks for them.
class settled_names {
    name_list names;
    std::size_t number = 0, reached = 0; // by a jump, past all that lies between

  public:
    bool contain(unsigned name) const { return is_among(names, name); }
    void pass(const bc_instruction& in) {
        const bool stores = in.op == bc_op::store_local || in.op == bc_op::store_own_local || in.op == bc_op::define;
        // A store that a jump may skip settles nothing. If instruction 3 jumps by 4, `reached` is
        // 7: stores at 4 to 6 don't count, but one at 7 does.
        if (stores && number >= reached) names.push_back(in.name);
        if (in.op == bc_op::jump_when || in.op == bc_op::jump_with_alpha || in.op == bc_op::jump)
            reached = std::max(reached, number + in.target);
        ++number;
    }
};

} // namespace

void bc_keep_names_in_cells(bc_program& program, bc_routine& routine) {
    const std::span<bc_instruction> body = std::span(program.instructions).subspan(routine.first);
    // Done before the early return below, so that each local has an entry even if no name gets a
    // cell.
    if (!routine.direct) program.local_cells.assign(program.locals.size(), bc_window::nothing);
    if (std::ranges::any_of(body, [&](const bc_instruction& in) { return shows_all_names(routine, in); })) return;

    name_list names = local_names(program, routine, body);
    const bool calls = std::ranges::any_of(body, calls_others), mixes_loops = may_mix_loops(body);
    const auto keep_as_name = [&](unsigned name) { std::erase(names, name); };
    // All names that have to stay in the symbol table must be struck out before cell_of is used,
    // since a cell's number is the place of its name in the list that remains.
    for (const bc_instruction& in : body) for_names_needed(program, routine, in, mixes_loops, keep_as_name);
    if (!routine.direct) for_names_given_twice(program.locals, keep_as_name);
    // Only a routine that calls others has to respect what they seek; without such calls a sought
    // name may still get a cell.
    if (calls) std::erase_if(names, bc_is_sought);
    constexpr std::size_t most_names = 16; // every call clears all their cells
    names.resize(std::min(names.size(), most_names));

    const auto cell_of = [&](unsigned name) {
        // The new cells follow those that the routine has already: with 5 cells in use, the third
        // name gets cell 7. So routine.cells must not grow until all cells are given out.
        return is_among(names, name) ? bc_cell(routine.cells + (std::ranges::find(names, name) - names.begin()))
                                     : bc_cell(bc_window::nothing);
    };
    for (bc_instruction& in : body)
        if (may_have_own_cell(in.op) && in.path == bc_nowhere && is_among(names, name_of(program, in))) {
            in.own = cell_of(name_of(program, in));
            in.op = with_own_cell(in.op);
        }
    for (const bc_instruction& in : body)
        if (bc_path* const path = in.path == bc_nowhere ? nullptr : &program.paths[in.path];
            path && path->from == bc_path::start::name) {
            path->own = cell_of(path->first);
            // A direct function makes a name local only by storing it, so until then the first
            // name of the path may belong to a caller.
            path->may_be_outer = routine.direct;
        }
    for (bc_instruction& in : body)
        if (in.op == bc_op::next_pass) // it leads behind the beginning of its loop
            in.own = (&in)[std::int32_t(in.target) - 1].own;
    if (!routine.direct)
        std::ranges::transform(program.locals, program.local_cells.begin(), [&](const planned_name& local) {
            return local.kind == local_kind::system ? bc_cell(bc_window::nothing) : cell_of(local.index);
        });
    // Own names are stored in the order of their cells, so the two can be matched by position from
    // here on.
    routine.first_own_name = std::uint32_t(program.own_names.size());
    routine.own_cells = bc_cell(names.size());
    routine.cells += routine.own_cells;
    program.own_names.insert(program.own_names.end(), names.begin(), names.end());
    program.hides_names |= calls;
}

void bc_note_sought_names(bc_program& program, const bc_routine& routine) {
    settled_names settled;
    const auto is_local = [&](unsigned name) {
        if (routine.direct) return settled.contain(name);
        return std::ranges::find(program.locals, name, &planned_name::index) != program.locals.end();
    };
    // Names are noted as often as they are met, so the list may hold duplicates.
    const auto note = [&](unsigned name) { program.sought_names.push_back(std::uint16_t(name)); };
    const auto seek = [&](unsigned name) {
        if (!is_local(name)) note(name);
    };
    for (const bc_instruction& in : std::span(program.instructions).subspan(routine.first)) {
        if (in.path != bc_nowhere) {
            const bc_path& path = program.paths[in.path];
            if (path.from == bc_path::start::name) seek(path.first);
            std::ranges::for_each(path.names, note); // they may be of another space
        } else if (in.op == bc_op::begin_loop)
            for_names_of_loop(program, in, seek);
        else if (uses_name(in.op))
            seek(in.name);
        // ⎕NC gets its names as data, so no single name can be noted for it.
        program.seeks_any_name |= in.op == bc_op::primitive && in.function == sysfn_function_code(u"NC");
        // This comes last, so a name that the instruction itself makes local doesn't yet count as
        // local while its own names are sought.
        settled.pass(in);
    }
}

} // namespace zalvor
