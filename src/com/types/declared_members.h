// Members as APL code describes them: ('Adds' 'VT_R8')('by' 'VT_R8')('[note]' 'VT_BSTR'), first the help and the type
// of the result, then the parameters, in brackets those that may be left out. A lone type stands for such a pair.
#pragma once

#include "com/types/tlib_model.h"
#include "memory/regs.h"

namespace zalvor {

// DOMAIN, RANK or LENGTH ERROR. Types may be enumerations and interfaces of the library.
tlib_member ocx_parse_member_info(std::u16string name, slot& value, const tlib_library& names = {});

} // namespace zalvor
