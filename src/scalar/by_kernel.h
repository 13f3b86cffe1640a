// Dyadic scalar functions of simple arrays, or of one and a number, for which there is a vector kernel: most of what
// programs compute. The arguments stand in any words that the heap knows, so the registers and the cells of the
// bytecode executor take the same road, with nothing before it and nothing behind.
#pragma once

#include "memory/regs.h"

namespace zalvor {

struct scal_argument {
    held* array;
    bool spare; // nobody looks at it afterwards
};

// False: another road is needed. The arguments are then as they were, but may have moved. Otherwise the result is in
// its register; if it took the place of a spare argument, that one's word is empty.
bool scal_by_kernel(unsigned function, scal_argument left, scal_argument right);
bool scal_by_kernel(unsigned function, scal_argument array, double number, bool number_is_left);

// The commonest cases, with no step that they don't need: two short vectors of one type, one and a whole number, or one
// alone. Null: they are something else.
pocket* scal_combine_vectors(unsigned function, const held& left, const held& right);
pocket* scal_combine_with(unsigned function, const held& vector, std::int32_t number, bool number_is_left);
pocket* scal_compare_text(unsigned function, const held& vector, std::int32_t character); // = or ≠
pocket* scal_map_vector(unsigned function, const held& vector);

// A number of a type that has kernels, or a character's code.
double scal_number_at(element_type type, const void* item);
inline double scal_first_number(const pocket* array) { return scal_number_at(array->element(), array->data()); }

} // namespace zalvor
