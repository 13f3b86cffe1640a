// What is asked of pockets from outside before they are used, be they from a stream or from an image. Every pointer in
// them is known to lead to a pocket.
#pragma once

#include "core/errors/unwind.h"
#include "memory/layouts.h"
#include "spaces/stack.h"
#include "spaces/sysvars/quadavu.h"

#include <functional>
#include <optional>
#include <span>

namespace zalvor {

// Whether the body takes the data: an error says that they are bad, but for want of room and interrupts, which are
// thrown on.
template <class Body> bool vet_accepts(Body&& body) {
    try {
        body();
        return true;
    } catch (const apl_error& error) {
        if (error.number == err::ws_full || !err_is_plain(error.number)) throw;
        return false;
    }
}

bool vet_array_type(const pocket* array);                        // class and element type exist, and agree
std::optional<word> vet_item_count(std::span<const word> shape); // nothing: no array can have that shape

// The items of a simple array have just been copied as they were written, maybe by another version. Changes them to an
// element type that we use: int64 to float64, char8 by the table that `characters` answers … False: one is a NaN.
bool vet_adopt_items(slot& array, element_type written_as, const std::function<const avu_tables&()>& characters);

bool vet_is_data(held value);  // an array or a reference
bool vet_is_value(held value); // or a function
bool vet_is_symbol(held value);
bool vet_is_empty_reference(held value); // as in the prototype of an array of references
bool vet_class_fits(name_class of, held value);
bool vet_names_trigger(const symtab_entry* entry); // the entry is a trigger's, for one name or for all in its table
bool vet_association(const pocket* p);             // of ⎕NA, or its hold on the library
bool vet_function(const function_object* f);
bool vet_dfn(const dfn_frame* f);
bool vet_code_cell(const code_cell* cell); // its operands are those that its operator takes

// An array may come back to itself through a namespace, but not through its items; nor a function through its operands.
bool vet_circle_exists(std::span<const pocket* const> starts);

} // namespace zalvor
