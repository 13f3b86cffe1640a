// 2031⌶: lists of the names and messages that the system knows. 2031⌶9 gives those of the commands, )CLEAR and so on.
#pragma once

#include "codes/action.h"

namespace zalvor {

action ibeam_vocabulary_table();

} // namespace zalvor
