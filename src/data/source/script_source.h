// Where scripts come from and how they are kept: ⎕FIX of lines or of a file, and ⎕SRC.
#pragma once

#include "classes/script/fix_script.h"
#include "codes/action.h"
#include "spaces/class_records.h"

namespace zalvor {

action sysfn_fix();
action sysfn_src();
script_lines src_script_lines(const slot& script); // of a script_record: all of them, as kept or as their file has them
held fix_source_lines(const source_reference* reference); // as kept, or as their file has them now

// `file_link` is empty unless the lines are those of a file.
held src_fix_lines(script_lines lines, const slot& file_link, const fix_flags& flags);
held src_fix_script_file(std::u32string_view name, const fix_flags& flags); // answers as oo_fix_script does

} // namespace zalvor
