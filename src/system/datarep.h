// The codes by which ⎕DR, native files and other services name element types.
#pragma once

#include "codes/action.h"
#include "memory/values/acc.h"

#include <optional>

namespace zalvor {

constexpr int dr_translated_text = 82; // bytes that stand for places in ⎕AV; no element type of arrays

int nf_dr_code_of(held value); // 326 for anything but a simple array; as it is stored
std::optional<element_type> nf_dr_eltype(std::int64_t code);

action sysfn_data_representation();

} // namespace zalvor
