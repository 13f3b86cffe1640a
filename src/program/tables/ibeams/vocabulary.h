// The I-beam that lists the names and messages that the system knows.
#pragma once

#include "codes/action.h"

namespace zalvor {

action ibeam_vocabulary_table();

} // namespace zalvor
