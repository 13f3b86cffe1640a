// Where scripts come from and how they are kept: ⎕FIX of lines or of a file, and ⎕SRC.
#pragma once

#include "classes/script/fix_script.h"
#include "codes/action.h"
#include "spaces/records/class_records.h"

namespace zalvor {

action sysfn_fix();
action sysfn_src();

held src_new_script(const script_lines& lines, const slot& file_link); // a script_record; no link: of no file

// All lines of a script_record: its file's, as they are now, or those that were fixed if there is none or it can't be
// read.
script_lines src_script_lines(const slot& script);
script_lines src_fixed_lines(const slot& script); // whatever the file says; none if an older workspace lacks them
held fix_source_lines(const source_reference* reference); // the part that it means, wherever it stands in its file now
bool src_is_about_file(const apl_error& error); // true: a file could not be read. False: WS FULL, or an interrupt

// These answer as oo_fix_script does. `file_link` is empty unless the lines are those of a file.
held src_fix_lines(script_lines lines, const slot& file_link, const fix_flags& flags);
held src_fix_script_file(std::u32string_view name, const fix_flags& flags);

// Whether the user wants a script in spite of its errors: see program/tables/fix_question.cpp.
bool hook_keep_errors(std::string_view first_error);

} // namespace zalvor
