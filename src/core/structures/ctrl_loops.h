// :For, whose items are those of an array, of several by turns (:InEach), or come one by one from an object.
//
// A keyword's link is the place of another one in the code: from :For to :EndFor, from there to :In, and back to :For.
// `depth` says how deep in the function's structures the loop lies.
//
// `:For i :In x` runs from the right: ctrl_for_begin at :In, then ctrl_for_first at :For, which also assigns the first
// item. ctrl_for_next comes at :EndFor and :Continue.
#pragma once

#include "codes/action.h"
#include "spaces/structure_frames.h"

namespace zalvor {

action ctrl_for_begin(word link, unsigned depth); // with the array in reg.right
action ctrl_for_each_begin(word link, unsigned depth);
action ctrl_for_first(word end_for, unsigned depth);               // with the names in reg.right
action ctrl_for_next(word end_for, unsigned depth, bool entering); // entering: called by ctrl_for_first

// A jump may lead from :For into :InEach, or the other way, where the loop that had begun hasn't the items.
bool ctrl_has_items_for_passes(const loop_frame* loop, bool of_each);

} // namespace zalvor
