// x←x,y, x←y,x and x←n↓x: where nobody but x holds its array, that one changes where it lies. Otherwise a loop that
// puts a list together would copy it each time.
#include "arrays/select/store.h"
#include "core/assign.h"
#include "core/cells/resolve.h"
#include "core/parse.h"
#include "core/watch/aplmon.h"

#include <cstdlib>

namespace zalvor {

namespace {

// The variable that is assigned next, and nothing else.
symtab_entry* target_variable() {
    const std::uint8_t* const name = token_pointer();
    if (*name < token::first_name || !(name[-1] == token::assign || exec_at_statement_start(name - 1))) return nullptr;
    const auto entry = (*reg.name_table.as<pocket_list>())[*name - token::first_name].as<symtab_entry>();
    const bool is_of_this_space = entry->owner == reg.current_table.as<symtab_entry>()->owner;
    return is_of_this_space && iass_takes_plain_store(entry) ? entry : nullptr;
}

bool is_own_array(const slot& argument, const symtab_entry* variable) {
    constexpr word holders = 2; // the variable and the register
    return argument.value == variable->value && argument->count == holders && argument->is_array() &&
           argument->rank() != 0 && !(argument->type & (type_flag::mapped | type_flag::keep_type));
}

// False: nothing has changed.
template <class Change> bool change(slot& argument, symtab_entry* variable, Change change) {
    temp_entry name{pock_share(variable)};
    argument.release();
    lent_value array(name, &variable->value);
    const bool done = change(array.value);
    (done ? reg.result : argument).share(array.value.value);
    return done;
}

} // namespace

// Who suspects a shortcut of a wrong answer sets ZALVOR_RESUME, and compares.
bool exec_takes_shortcuts() {
    static const bool switched_off = std::getenv("ZALVOR_RESUME") != nullptr;
    return !switched_off && !aplmon_active && !exec_cells_abound();
}

bool exec_change_own_array() {
    using namespace token;
    const word function = reg.function.bits;
    const bool joins = function == comma || function == table;
    if (!(joins || function == down) || !reg.left.is_pocket() || !reg.right.is_pocket() || reg.axis) return false;
    if (!reg.left->is_array() || !reg.right->is_array() || !exec_takes_shortcuts()) return false;
    symtab_entry* const variable = target_variable();
    if (!variable) return false;
    bool done = false;
    if (joins && is_own_array(reg.left, variable))
        done =
            change(reg.left, variable, [=](slot& array) { return iass_append(array, reg.right, function == table); });
    else if (function != table && is_own_array(reg.right, variable))
        done = change(reg.right, variable, [=](slot& array) {
            return function == down ? iass_drop(array, reg.left) : iass_prepend(array, reg.left);
        });
    if (!done) return false;
    pock_release(reg.function);
    reg.left.release();
    reg.right.release();
    return true;
}

} // namespace zalvor
