// The system functions of shared variables. Each takes a name, or a matrix with a name in each row; behind a name may
// stand another, by which the partner knows it.
#pragma once

#include "codes/action.h"

namespace zalvor {

action sv_quad_svo(); // offers, with a left argument; the degree of coupling
action sv_quad_svc(); // access control
action sv_quad_svs(); // state
action sv_quad_svr(); // retracts
action sv_quad_svq(); // offers of others

} // namespace zalvor
