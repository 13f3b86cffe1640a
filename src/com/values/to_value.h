// APL's values on their way to other programs' objects.
#pragma once

#include "com/component.h"
#include "com/types/tlib_model.h"
#include "memory/regs.h"

namespace zalvor {

// The value as the type asks for it; what it becomes may be simpler, such as a VT_I4 for a VT_COLOR. VT_VARIANT takes
// what suits the value. VT_BYREF is ignored: to pass a value by reference, keep the answer and pass its address.
com_variant com_array_to_variant(slot& value, const tlib_type& wanted);
inline com_variant com_array_to_variant(slot& value, std::uint16_t code) {
    return com_array_to_variant(value, tlib_type{.code = code});
}

// From a text, or from numbers that are UTF-16 codes; RANK ERROR for a matrix. The caller owns the answer.
char* com_new_text_of(slot& value);

} // namespace zalvor
