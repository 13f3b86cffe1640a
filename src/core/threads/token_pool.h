// The pool of numbered tokens through which threads tell each other that something is ready. A negative token also
// serves any number of requests for its positive, and stays.
#pragma once

#include "codes/action.h"

#include <cstdint>
#include <vector>

namespace zalvor {

action thr_tget();
action thr_tput();
action thr_treq();
action thr_quad_tpool();

std::vector<std::int32_t> thr_pool_tokens(); // in the order in which they came
void thr_empty_token_pool();

} // namespace zalvor
