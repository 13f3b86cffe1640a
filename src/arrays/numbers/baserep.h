// Numbers and their digits: ⍺⊥⍵ and ⍺⊤⍵, in a number system whose radices may differ from place to place.
#pragma once

#include "codes/action.h"

namespace zalvor {

action prim_decode();
action prim_encode();

} // namespace zalvor
