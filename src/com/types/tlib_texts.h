// Types and members as texts and arrays for people.
#pragma once

#include "com/types/tlib_model.h"
#include "memory/regs.h"

namespace zalvor {

std::u16string tlib_type_text(const tlib_type& type); // VT_PTR to VT_I4, or the name of an interface or enumeration

// ((help type) (name type) (name type)...), with the parameters that may be left out in brackets. For a property the
// type and the help are two items. One reference.
enum class signature_form : bool { method, property };
held tlib_member_signature(const tlib_member& member, signature_form form);

using name_pairs = std::vector<std::pair<std::u16string, std::u16string>>;
held tlib_pairs_value(const name_pairs& pairs); // one reference, like these:
held tlib_enum_names(const tlib_library& library);
held tlib_enum_constants(const tlib_enum& of); // (name value help) for each
held tlib_enum_matrix(const tlib_enum& of);    // a row for each: name, help, value

} // namespace zalvor
