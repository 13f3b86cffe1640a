/*
 * Compares the trimmed lines of a function before and after an edit and works out from that
 * pairing where its calls go on; a flag is on for as long as a calls_keep_their_lines lives.
 */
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

line_places tfn_lines_after_edit(held old_function, held new_function) {
    const std::vector<std::u32string> before = lines_of(old_function), now = lines_of(new_function);
    const std::vector<int> places = lines_after_edit(before, now);
    return {places, calls_after_edit(before, now, places)};
}

calls_keep_their_lines::calls_keep_their_lines() { tfn_calls_follow_lines = true; }
// It clears the flag instead of restoring an earlier value, so two of these must not overlap.
calls_keep_their_lines::~calls_keep_their_lines() { tfn_calls_follow_lines = false; }

} // namespace zalvor
