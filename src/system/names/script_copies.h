// The script that made a namespace goes along with its copies. Each copy has one of its own, so that it is edited
// alone; the lines themselves are shared.
#pragma once

#include "spaces/records/class_records.h"

namespace zalvor {

// While namespaces are copied: where the text of one lies then, if that of a namespace around it has come along.
struct carried_script {
    held script; // not counted; or empty
    word lines_before = 0;
};
carried_script ns_script_around_copy(const space_record* original);

void ns_copy_script(const slot& original, const slot& copy); // those around it have theirs already

// A class that was copied with everything in it still refers to the script of the original.
void ns_part_scripts(const slot& original, const slot& copy);

// The lines that have made a namespace, as a part of a compressed text. Others may have the same one.
struct stored_script {
    held text;                           // not counted; or empty
    word first_line = 0, line_count = 0; // no count: all of them
};
stored_script ns_stored_script(const space_record* space);

// A namespace that was stored gets a script of its own, or its part of that of the one around it, which begins there.
void ns_take_script(const slot& space, const slot& text, word first_line, word line_count);
void ns_join_script(const slot& space, const slot& around, word lines_before, word line_count);

// Whether both texts define the same by name, so that one may take the place of the other.
bool ns_scripts_agree(const slot& script, const slot& other);

} // namespace zalvor
