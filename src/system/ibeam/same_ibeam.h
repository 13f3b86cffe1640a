// Services of ⌶ that tune and test the searches.
#pragma once

#include "codes/action.h"

#include <cstdint>

namespace zalvor {

// Both answer the value that was in force; ⍬ only asks.
action same_ibeam_hash_bits();
action same_ibeam_direct_limit();

action same_unique_model(); // ∪⍵ by its definition

// For any byte of switches: sets it, and answers what it was. ⍬ only asks.
action ibx_switch_byte(std::uint8_t& switches);

} // namespace zalvor
