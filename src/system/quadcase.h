// ⎕C and its older sister among the I-beams: texts in another case.
#pragma once

#include "codes/action.h"

namespace zalvor {

action sysfn_quad_c();
action ibeam_case_map();

} // namespace zalvor
