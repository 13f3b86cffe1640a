// The names of types, such as VT_PTR to VT_ARRAY of VT_I4, and the errors that tell them.
#pragma once

#include "com/component.h"
#include "memory/regs.h"

#include <optional>
#include <vector>

namespace zalvor {

std::u16string com_vartype_name(std::uint16_t code);
std::optional<std::uint16_t> com_vartype_from_name(std::u16string_view word); // one word, in any letter case

namespace vartype_class { // what a list of types offers: VT_I4 and the like, VT_ARRAY, VT_PTR
enum : unsigned { usual = 1, array = 2, place = 4 };
}
std::vector<std::u32string> com_type_name_list(unsigned classes); // with arrays, it begins with an empty name

// DOMAIN ERROR, and the Status window says which type.
[[noreturn]] void com_error_cannot_convert_to(std::uint16_t code);
[[noreturn]] void com_error_cannot_convert_of(std::uint16_t code);

} // namespace zalvor
