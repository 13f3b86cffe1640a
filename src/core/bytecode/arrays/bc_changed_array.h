// The array of the variable that an instruction changes: in the variable's own cell, or in the symbol table.
#pragma once

#include "arrays/select/store.h"
#include "core/bytecode/bc_variables.h"

namespace zalvor {

symtab_entry* bc_variable_to_change(const bc_instruction* in, const bc_activation* a); // null: no variable
pocket* bc_array_to_change(const bc_instruction* in, const bc_activation* a);          // null: no array is at hand

struct bc_lent_cell { // its value is out of it for this scope, whatever happens
    bc_value& cell;
    temp_entry value{std::exchange(cell, bc_none).boxed()};
    ~bc_lent_cell() { cell = bc_unbox(value.give()); }
};

// Meanwhile nobody else holds the variable's array, so it may be changed in place.
void bc_change_array(const bc_instruction* in, const bc_activation* a, const auto& change) {
    if (!bc_is_in_own_cell(in, a)) {
        temp_entry name{pock_share(held(bc_variable_to_change(in, a)))};
        lent_value lent(name, &name.value.as<symtab_entry>()->value);
        return change(lent.value);
    }
    bc_lent_cell lent{a->window[in->own]};
    change(lent.value);
}

// Makes `changed` the variable's value, and lets go of the instruction's right operand. False, and nothing is done,
// when `changed` is bc_none: the caller had no short way to make it.
bool bc_take_changed(const bc_instruction* in, const bc_activation* a, bc_value changed);

bool bc_replace_variable(const bc_instruction* in, const bc_activation* a); // x⊢←y; false: declined

} // namespace zalvor
