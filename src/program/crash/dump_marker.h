// The way from a dump of the whole process, crashed or hung, to a core file of its workspace: a record in memory that
// can be found by its text, and says where the rest is.
#pragma once

#include "codes/action.h"

#include <string>

namespace zalvor {

void fatal_build_dump_marker();                        // once the workspace is there
void fatal_process_dump(const std::string& name = {}); // without a name: the setting zalvor_core_file, if there is one
action ibeam_dump_to_core();                           // ⍺: the dump, and perhaps a file with a marker; ⍵: name stem

} // namespace zalvor
