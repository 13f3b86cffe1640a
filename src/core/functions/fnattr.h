// What is known of a function besides its lines: how it is called, who fixed it and when, its lock.
#pragma once

#include "codes/action.h"
#include "memory/regs.h"

#include <array>
#include <optional>
#include <string>
#include <vector>

namespace zalvor {

void io_stamp_function(slot& function); // fixed now, by the session's user

// Where the statements of its lines began when it was fixed, if the user wants code to stay where it was typed. Empty:
// it is indented by its structure.
void io_keep_layout(slot& function, const std::vector<std::u32string>& lines);
std::vector<std::int32_t> io_function_layout(held function);

std::array<std::int32_t, 3> io_function_calling_form(held function); // result, arguments, operands, as in ⎕AT

// Of a function that is hidden or has no stamp, and of no function: nothing, zeros, an empty text.
std::optional<std::int64_t> io_function_saved_time(held function); // seconds since 1970
held io_function_time_stamp(held function);
held io_function_saved_by(held function);

action io_quad_at();    // ⎕AT
action io_set_stamps(); // service: gives functions the stamps of an array in the form of ⎕AT

} // namespace zalvor
