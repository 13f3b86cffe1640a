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

// Whether both texts define the same by name, so that one may take the place of the other.
bool ns_scripts_agree(const slot& script, const slot& other);

} // namespace zalvor
