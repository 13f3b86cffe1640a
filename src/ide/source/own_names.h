// The names that a source itself gives to what stands in it, also while it is being written and nothing of it exists.
#pragma once

#include "ide/source/outline.h"

namespace zalvor {

// Of the function around the line: arguments, names behind semicolons, labels, and whatever a direct function assigns.
std::vector<std::u32string> src_local_names(source_colours& code, const text_lines& lines, int line);

struct own_name {
    std::u32string name;
    int line;
};

// What can be named at a line of a script: members of the definitions around it, the innermost first.
std::vector<own_name> src_names_around(source_colours& code, const source_outline& outline, const text_lines& lines,
                                       int line);

// The definitions around the line, the outermost first.
std::vector<const outline_block*> src_definitions_around(const source_outline& outline, int line);

// The definition that a dotted path such as Outer.Inner means at that line. Null: the source has none of that name.
const outline_block* src_definition_at(const source_outline& outline, int line, std::u32string_view path);
std::vector<own_name> src_members(source_colours& code, const source_outline& outline, const text_lines& lines,
                                  const outline_block* definition); // null: the whole source

} // namespace zalvor
