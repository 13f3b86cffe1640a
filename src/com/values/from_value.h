// What other programs' objects give, as APL's values.
#pragma once

#include "com/component.h"
#include "com/types/tlib_model.h"

#include "codes/action.h"
#include "memory/regs.h"

namespace zalvor {

// One reference; the value stays the caller's. `declared` is the type that a type library or a class gives for it.
// That may tell more than the value itself: that a number is a colour, or that a text stands for numbers.
held com_variant_to_array(const zalvor_value& value, const tlib_type* declared = nullptr);

enum class substitute : unsigned { of_nothing = 1, of_unconvertible }; // what 2041⌶ sets
held com_substitute(substitute which);                                 // not counted; empty: none is set
action ibeam_com_substitutes();

} // namespace zalvor
