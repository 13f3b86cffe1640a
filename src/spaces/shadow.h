// How a call's names take new values and get the old ones back.
#pragma once

#include "memory/heap/memory1.h"
#include "spaces/stack.h"

#include <vector>

namespace zalvor {

// What a name of a defined function stands for; kept in the flags word of its localisation template. Saved workspaces
// hold the template, so each kind keeps its number.
enum class local_kind : std::uint8_t {
    local,
    label,
    left,
    right,
    left_operand,
    right_operand,
    result = 7,
    system = 15,
};

struct planned_name {
    local_kind kind;
    unsigned index; // in the function's name table; of a system variable its code
    unsigned line;  // of a label
    bool operator==(const planned_name&) const = default;
};
std::vector<planned_name> shadow_plan_names(const function_object* function); // in the order in which a call binds them

// Entry types of localisation frames. Names of direct functions are swapped out while they are out of scope.
constexpr unsigned locals_active = 0, locals_swapped_out = 2; // 1: aliases, see core/structures/move_call.cpp

name_class shadow_class_of_argument(held value);
held shadow_as_operand(held value); // of a defined operator: what ⎕OR has given stands for its function; not counted
unsigned hdr_argument_name_count(const function_object* function); // on its right

local_frame* shadow_names_of(const context_frame* call); // what the call itself localised
word shadow_saved_flags(const symtab_entry* entry);      // its class, and whether it is localised and public
// Local and outer values change places. `out` gives the names their outer values, from the last name on, since r←f r
// has one name twice; otherwise they get the local values back.
void shadow_exchange(local_frame* names, bool out);
bool shadow_hides_values(const si_frame* frame); // it holds the outer values of names that are local now
bool shadow_holds_space_variables(local_frame* names);

// While one lives, names have the values that a call sees though it has called others: the names of those step aside.
class call_view {
    const temp_entry call_;

  public:
    explicit call_view(held call); // empty: nothing changes
    ~call_view();
    call_view(const call_view&) = delete;
};

// The name at that place of the frame on top has its outer value again; the place is empty.
void shadow_restore(unsigned index);
// Whether a source of .NET may have been bound to the value that the name had until now.
inline bool shadow_ends_binding(const symtab_entry* restored) {
    return (restored->type & (symtab_entry::may_trigger | symtab_entry::localised)) == symtab_entry::may_trigger;
}

} // namespace zalvor
