// Services of ⌶ for whoever works on the interpreter or its tools: raw looks at values and code, and single steps that
// primitives take inside.
#pragma once

#include "codes/action.h"

namespace zalvor {

action io_hex_pocket_dump();     // the words of a value's blocks
action ws_pocket_tree_list();    // the pool of constants
action ibeam_retype_to_dr();     // ⍵ stored as the type with ⎕DR code ⍺
action ibeam_make_cell();        // an indirect cell that holds ⍵
action ibeam_swap_frame_value(); // the right argument of the running built-in function, which gets ⍵ in its place
action ibeam_previous_space();   // from which a dot has led here
action ibeam_function_info();    // the lines at which a function can stop
action ibeam_function_as_c();    // a direct function as a string of C source; ⍺: a new file for it
action scal_kernel_ibeam();      // one arithmetic kernel, whose three indexes are given with ⍠

action prim_interval_index_from_grade(); // ⍺⍸x, where ⍵ is ⍋⍺,x

} // namespace zalvor
