// :For, whose items are those of an array, of several by turns (:InEach), or come one by one from an object.
#pragma once

#include "codes/action.h"
#include "memory/pocket.h"

namespace zalvor {

action ctrl_for_begin(word link, unsigned depth); // with the array in reg.right
action ctrl_for_each_begin(unsigned depth);
action ctrl_for_first(word end_for, unsigned depth); // with the names in reg.right
action ctrl_for_next(word end_for, unsigned depth, bool entering);

} // namespace zalvor
