// The editor of a session without windows: a typed ∇ opens a definition, line by line, until a last ∇ fixes it.
#pragma once

#include "session/io.h"

#include <string>
#include <vector>

namespace zalvor {

// The session's line in reg.right, before it runs. True: it was for the editor, which has finished. A header that is
// followed by other lines was pasted with its function, and replaces an older one.
bool le_start(bool is_followed);
void le_keep_open_definition();                  // that somebody was typing when the system ends the session
std::vector<std::u32string> le_lines_argument(); // reg.right, a vector of character vectors
action ibeam_line_editor();                      // takes its lines from a vector, and answers what it has written

// With the setting ZALVOR_LINEEDITOR_MODE, a typed line that opens a direct function or control structure goes on until
// everything is closed. All of it runs as one function, whose call then stands in reg.right. A line that opens a
// namespace, a class or an interface goes on likewise, and the script is fixed.
std::int32_t& le_mode_setting(); // not 0: on
bool le_gathers_lines();         // it is on; or it isn't given at all, and the lines come from a script or a terminal
void le_collect_block();
bool le_run_block(std::vector<std::u32string> lines); // at once. False: the first one opens nothing
void le_forget_block();                               // the name of that function, once it has been called

// Takes the blanks off the start of a line, but no more than `most`: so many belong to its prompt.
std::u32string_view le_without_blanks(std::u32string_view line, std::size_t most);

// Reads a line, which comes back with its prompt in front. `offered` is a text to be corrected, `cursor` a place in it.
// Where lines can't be edited, the characters that are typed take the place of those from the cursor on.
line_read le_read_line(std::u32string_view prompt, std::u32string_view offered = {},
                       std::size_t cursor = std::u32string_view::npos);

} // namespace zalvor
