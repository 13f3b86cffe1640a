// What tools that list names say about each: a word for its class, a line about its value, the room that it takes.
#pragma once

#include "memory/layouts.h"

#include <string>

namespace zalvor {

std::u16string_view sym_class_word(const symtab_entry* entry);
std::u16string sym_describe_value(const symtab_entry* entry); // may allocate
std::u16string sym_describe_function(held function);          // may allocate
// As application|topic!item; nothing for other values. Defined in remote/, which knows shared variables.
std::u16string sym_describe_shared_variable(held value);
std::int64_t sym_value_size(const slot& entry);       // bytes; -1 when they couldn't be counted
bool sym_is_cell_variable(const symtab_entry* entry); // its value lies outside the workspace

} // namespace zalvor
