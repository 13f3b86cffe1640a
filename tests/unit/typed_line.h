// A line of APL, run for tests that drive the interpreter from C++.
#pragma once

#include "core/doors/callin.h"
#include "memory/values/pockutil.h"

#include <string>

namespace zalvor {

// The value of the line's last statement, as JSON.
inline std::string run(const std::string& line) {
    temp_entry text{pock_from_utf8(line)}, value;
    std::uint32_t error = exec_call_text_function("⍎", {}, nullptr, &text, &value);
    if (error == 0 && value) error = exec_call_text_function("{1 ⎕JSON ⍵}", {}, nullptr, &value, &value);
    return error != 0 ? "error " + std::to_string(error) : value ? pock_to_utf8(value.get()) : "";
}

} // namespace zalvor
