// The line editor's own little language: line numbers, commands in brackets, and marks typed below a line.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace zalvor {

// In ten-thousandths, so that lines go between others: 3.5 is 35000.
using line_number = unsigned;
constexpr line_number le_finest_step = 1;     // leaves room for most lines
line_number le_next_number(line_number n);    // 4 after 3, 3.6 after 3.5; 0 after the last one
std::u32string le_prompt_text(line_number n); // "[3.5]", with blanks up to 5 or 12 characters

// [3] goes to line 3. [⎕] shows all lines, [⎕3] those from line 3 on. [3⎕] shows line 3; [3⎕7] lets the user type marks
// below it, from column 7 on; [3⎕0] lets him go on typing at its end. [3∆] or [∆3] deletes line 3, [3∆2] that and the
// next.
struct bracket_command {
    // Set by ∆, by ⎕ or ⎕3, and by 3⎕ or 3⎕7. The last is about line 3 alone.
    bool remove = false, display_all = false, display_from = false;
    std::optional<line_number> number;
    std::optional<unsigned> count; // behind ⎕ or ∆: a column, or how many lines
};
struct bracket_commands {
    bool given = false;
    bracket_command last;   // of several only the last one is carried out
    line_number number = 0; // the latest one named
};
// Takes the commands off the front of the line. Nothing when one is misspelt.
std::optional<bracket_commands> le_parse_brackets(std::u32string_view& line);

// What the marks below a line make of it: / deletes the character above, digits and letters make room before it, and
// what follows a comma or point is inserted there.
struct marked_line {
    std::u32string text;
    std::size_t cursor;                             // where typing goes on
    enum { typed_on, marked_again, finished } next; // marked again after a comma; finished: it is entered now
};
std::optional<marked_line> le_apply_marks(std::u32string_view shown, std::u32string_view marks, std::size_t width);

} // namespace zalvor
