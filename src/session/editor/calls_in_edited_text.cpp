#include "session/editor/calls_in_edited_text.h"

#include "core/functions/function.h"
#include "runtime/text/text.h"
#include "session/display/source_text.h"
#include "session/editor/lines_after_edit.h"

namespace zalvor {

namespace {

std::vector<std::u32string> lines_of(held function) {
    std::vector<std::u32string> lines = disp_function_lines(function);
    for (std::u32string& line : lines) line = rt_trim_blanks(line); // a new structure around a line indents it
    return lines;
}

} // namespace

std::vector<int> tfn_lines_after_edit(held old_function, held new_function) {
    return lines_after_edit(lines_of(old_function), lines_of(new_function));
}

calls_keep_their_lines::calls_keep_their_lines() { tfn_calls_follow_lines = true; }
calls_keep_their_lines::~calls_keep_their_lines() { tfn_calls_follow_lines = false; }

} // namespace zalvor
