// 220⌶: a value as the bytes of its serialised form, and back.
#pragma once

#include "codes/action.h"

namespace zalvor {

action ibeam_serialise();

} // namespace zalvor
