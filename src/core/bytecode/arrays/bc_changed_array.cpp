#include "core/bytecode/arrays/bc_changed_array.h"

namespace zalvor {

symtab_entry* bc_variable_to_change(const bc_instruction* in, const bc_activation* a) {
    symtab_entry* const entry = bc_subject(in, a);
    return entry && bc_is_variable(entry) ? entry : nullptr;
}

pocket* bc_array_to_change(const bc_instruction* in, const bc_activation* a) {
    if (bc_is_in_own_cell(in, a)) {
        const bc_value own = a->window[in->own];
        return own.is_pocket() && own->is_array() ? own.get() : nullptr;
    }
    const symtab_entry* const entry = bc_variable_to_change(in, a);
    return entry ? entry->value.get() : nullptr;
}

bool bc_take_changed(const bc_instruction* in, const bc_activation* a, bc_value changed) {
    if (changed.empty()) return false;
    if (bc_is_in_own_cell(in, a))
        bc_assign(a->window[in->own], changed);
    else
        bc_replace_value(bc_variable_to_change(in, a), changed);
    bc_done_with(a->window, in->y);
    return true;
}

bool bc_replace_variable(const bc_instruction* in, const bc_activation* a) {
    if (!a->window[in->y.cell].is_array()) return false;
    if (bc_is_in_own_cell(in, a)) {
        if (!a->window[in->own].is_array()) return false;
        bc_assign(a->window[in->own], bc_take(a->window, in->y));
    } else {
        symtab_entry* const entry = bc_variable_to_change(in, a);
        if (!entry) return false;
        bc_store(entry, bc_take(a->window, in->y));
    }
    return true;
}

} // namespace zalvor
