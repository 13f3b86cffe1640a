// System functions and services about namespaces and what their names stand for.
#pragma once

#include "codes/action.h"

namespace zalvor {

action ns_quad_cs();
action ns_quad_df();
action ns_quad_export();
action sysfn_quad_or();

action ns_single_ref_spaces(); // those that nothing holds but their own reference object

action weak_ref_new_ibeam();
action weak_ref_target_ibeam();
action weak_ref_release_ibeam();
action weak_ref_list();
action weak_ref_clear_ibeam();

} // namespace zalvor
