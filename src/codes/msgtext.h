// Numbers of the diagnostic messages, by name.
#pragma once

#include <cstdint>

namespace zalvor::msg {

enum number : std::uint32_t {
    none = 0,
#define CATEGORY(number, name)
#define MESSAGE(number, name, text) name = number,
#include "codes/msgtext.inc"
#undef CATEGORY
#undef MESSAGE
};

} // namespace zalvor::msg
