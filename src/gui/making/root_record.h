// The record of the Root: the object of #, and the parent of all that have no other.
#pragma once

namespace zalvor {

void gui_init_root_record(); // as in a clear workspace

} // namespace zalvor
