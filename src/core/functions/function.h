// Defined functions as objects: made from the lines of a definition, fixed under their name.
#pragma once

#include "core/exec.h"
#include "memory/layouts.h"

#include <algorithm>
#include <string>
#include <vector>

namespace zalvor {

constexpr int definition_built = -1;
constexpr std::u16string_view typed_block_name = u"__session_input__"; // of lines that the user typed as one

// Makes the function in reg.result. definition_built, or the line at fault.
int tfn_build_from_lines(const std::vector<std::u32string>& lines);

// Fixes what stands in reg.right, a function or the text of its lines, under its name in the current space. reg.result:
// the name, or the number of the faulty line.
action exec_fix_function();
action exec_fix_function_default(); // ⎕FX: the same, but the name is a shy result

void tfn_rehome(slot& function);               // a copy that speaks of the names of the current space
void tfn_disclose_representation(slot& value); // what ⎕OR has given becomes its function; anything else stays

// Suspended calls go on with the new definition at the line with the same number, or at the last one if it has fewer;
// when an editor fixes it, where their line stands now.
void tfn_replace_functions(slot& old_function, slot& new_function);
inline bool tfn_calls_follow_lines = false; // set while an editor fixes: see session/editor/calls_in_edited_text.h
// For each line of an old function the number that it has in the new one, and where a call that has stopped there goes
// on when an editor fixes it.
struct line_places {
    std::vector<int> now, of_calls;
    unsigned of(unsigned line) const { return line < now.size() ? unsigned(now[line]) : line; }
    unsigned of_call(unsigned line) const {
        if (tfn_calls_follow_lines) return unsigned(of_calls[std::min(line, unsigned(of_calls.size() - 1))]);
        const auto last = unsigned(now.back() - 1);
        // Where its line and all below are gone, a call has no more to run, unless a longer text brings them back.
        return of(line) > last ? line : std::min(line, last);
    }
};
line_places tfn_lines_after_edit(held old_function, held new_function);
bool tfn_is_suspended(const slot& function); // in any thread

// Where the lines of a function's text stand among those of its code: a direct one may be part of a longer definition,
// which has other functions too.
struct own_lines {
    unsigned first = 0, last = 0;
    // The number that a line of the code has within the function, whose first line is 0.
    unsigned number_of(unsigned line_of_code) const { return line_of_code > first ? line_of_code - first : 0; }
};
own_lines tfn_own_lines(held function); // none for what has no lines

symtab_entry* tfn_own_name(held function);          // null: it has none
held tfn_code(held value);                          // of its lines; empty for what has none
void tfn_rename(held function, symtab_entry* name); // changes it in place: first tfn_rehome, unless it is new

} // namespace zalvor
