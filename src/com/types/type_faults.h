// What can't be right in an object's description of its members.
#pragma once

#include "com/types/tlib_model.h"

namespace zalvor {

constexpr std::int32_t tlib_no_id = INT32_MIN; // of a member that was given none

// Takes the members out that lack something, or contradict each other: nobody can tell which of these is right.
std::vector<std::u16string> tlib_take_out_faulty(tlib_interface& of); // what is wrong, with the member

} // namespace zalvor
