// A text doesn't say what it is: its first decisive line does.
#pragma once

#include "classes/script/fix_cursor.h"
#include "codes/action.h"
#include "memory/pocket.h"

namespace zalvor {

enum class source_kind : std::int32_t {
    function = 0x1,
    text = 0x10,
    markup = 0x80,
    name_space = 0x100,
    a_class = 0x200,
    interface = 0x400,
    several = 0x4000,
    executable = 0x8000,
};
enum class code_class : std::int32_t { plain, code, json, xml };

struct source_verdict {
    bool found = false;
    source_kind kind = source_kind::text;
    code_class is = code_class::plain;
};
source_verdict src_classify_lines(const script_lines& lines);

script_lines src_lines_of(const pocket* vector); // the errors of an argument that is none
action ibeam_classify_text();

} // namespace zalvor
