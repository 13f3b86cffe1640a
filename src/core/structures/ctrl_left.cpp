#include "core/structures/ctrl_left.h"

#include "core/structures/ctrl_frames.h"
#include "core/structures/ctrl_statement.h"
#include "core/structures/ctrl_traps.h"

namespace zalvor {

bool ctrl_holds_line(code_pocket* code, word keyword, word line) {
    if (keyword == 0 || line == 0) return false; // the function has changed, or has ended
    word last = keyword; // the links lead on to the end of the structure, and from there to its opener
    while (!is_opener(*code->at(keyword))) {
        last = keyword;
        keyword = ctrl_link(code->at(keyword));
    }
    const word end_of_line_before = code->lines()[line - 1].offset();
    return keyword <= end_of_line_before && end_of_line_before < last;
}

structure_frame* ctrl_next_to_end(structure_frame* s, code_pocket* code, word line) {
    while (s && !(s->type & structure_frame::ends_by_jump && !ctrl_holds_line(code, s->keyword_link(), line)))
        s = s->link.as<structure_frame>();
    return s;
}

void ctrl_leave_by_jump(word line) {
    const auto code = [] { return reg.code.value.as<code_pocket>(); };
    const auto next = [&] {
        return ctrl_next_to_end(function_frame()->structures.as<structure_frame>(), code(), line);
    };
    while (structure_frame* const s = next()) ctrl_end_effect(s);
    ctrl_follow_jump(code(), line);
}

} // namespace zalvor
