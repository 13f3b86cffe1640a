// The script that made a namespace goes along with its copies. Each copy has one of its own, so that it is edited
// alone; the lines themselves are shared.
#pragma once

#include "spaces/records/class_records.h"

namespace zalvor {

// While namespaces are copied. If one around the original, made by the same script, is copied as well, the text of both
// copies lies in one new script. That begins behind the first `lines_before` lines of the old one.
struct carried_script {
    held script; // the new one, not counted; empty: there is none
    word lines_before = 0;
};
carried_script ns_script_around_copy(const space_record* original);

void ns_copy_script(const slot& original, const slot& copy); // copies around this one must have their scripts before

// For a class that was copied with everything in it, and still refers to the script of the original.
void ns_part_scripts(const slot& original, const slot& copy);

// The lines that have made a namespace, as a part of a compressed text. Others may have the same one.
struct stored_script {
    held text;                           // not counted; or empty
    word first_line = 0, line_count = 0; // no count: all of them
};
stored_script ns_stored_script(const space_record* space);

// A stored namespace is read, and gets its script again. It takes one of its own, with these lines of the text, or
// joins the script of the namespace around it: its part begins `lines_before` lines behind the first line of that
// namespace.
void ns_take_script(const slot& space, const slot& text, word first_line, word line_count);
void ns_join_script(const slot& space, const slot& around, word lines_before, word line_count);

// Whether both texts define the same by name, so that one may take the place of the other.
bool ns_scripts_agree(const slot& script, const slot& other);

} // namespace zalvor
