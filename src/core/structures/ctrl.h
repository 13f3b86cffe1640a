// Control structures. The executor calls ctrl_execute (core/exec.h) for each of their keywords.
#pragma once

namespace zalvor {

bool ctrl_test(); // the condition in the right-argument register, which is released

} // namespace zalvor
