// Whether a text is a function, a class, several definitions or no APL but JSON, for example: who opens or fixes a file
// asks here.
#pragma once

#include "classes/statements/fix_cursor.h"
#include "codes/action.h"
#include "codes/source_kinds.h"
#include "memory/pocket.h"

namespace zalvor {

struct source_verdict {
    bool found = false; // false: all lines are comments, :Require or :Section
    source_kind kind = source_kind::text;
    code_class is = code_class::plain;
};
source_verdict src_classify_lines(const script_lines& lines);

// Whether it is one definition, beside which only comments and :Require stand; anything else is fixed as several
// things.
bool src_is_one_definition(const script_lines& lines);

// Whether lines stand beside its definitions that only run: then it is a script, and no fix can take it.
bool src_runs_lines(const script_lines& lines);

script_lines src_lines_of(const pocket* vector); // the errors of an argument that is none
action ibeam_classify_text();

} // namespace zalvor
