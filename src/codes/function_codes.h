// A system function has two numbers: the code of its name, such as 0x70B for ⎕C, and the code under which it is
// applied, here 0xE4. The latter lies behind those of the primitives, and goes up where the former goes down.
#pragma once

#include "codes/sysname.h"

namespace zalvor {

constexpr unsigned sysfn_function_code(unsigned name_code) {
    constexpr unsigned counted_back_from = 0x7EF;
    return counted_back_from - name_code;
}
inline unsigned sysfn_function_code(std::u16string_view name) { // without the ⎕
    return sysfn_function_code(sysfn_find_name(name)->code);
}

} // namespace zalvor
