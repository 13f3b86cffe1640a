/*
 * Moves the comments in a range of lines to one column. ed_align_comments first finds out whether
 * all the lines are blank or begin with a comment, then looks up where each comment begins and
 * builds the line anew around it. Only a line that came out different is changed, and all changes
 * lie in one edit_step.
 */
#include "session/text/align_comments.h"

#include "runtime/settings/session_options.h"

#include <algorithm>

namespace zalvor {

namespace {

constexpr std::size_t none = std::u32string::npos;

// Each quote toggles, so a doubled quote inside a string leaves the state as it was. A ⍝ between
// quotes is passed over as text.
std::size_t comment_start(std::u32string_view line) {
    bool in_quotes = false;
    for (std::size_t i = 0; i < line.size(); ++i) {
        if (line[i] == U'\'')
            in_quotes = !in_quotes;
        else if (line[i] == U'⍝' && !in_quotes)
            return i;
    }
    return none;
}

bool begins_with_comment(std::u32string_view line) {
    const std::size_t first = line.find_first_not_of(U' ');
    return first == none || line[first] == U'⍝';
}

// At least one blank stays between code and comment.
std::u32string with_comment_at(std::u32string_view line, std::size_t comment, std::size_t column) {
    // In `a←1   ⍝ x` the code ends at 3: column 10 is taken as it is, column 2 becomes 4. Without
    // the test for 0, `comment - 1` would wrap and the whole line would be searched.
    const std::size_t code = comment == 0 ? 0 : line.find_last_not_of(U' ', comment - 1) + 1;
    const std::size_t begins = std::max(column, code > 0 ? code + 1 : 0);
    std::u32string aligned(line.substr(0, code));
    aligned.resize(begins, U' ');
    return aligned += line.substr(comment);
}

} // namespace

void ed_align_comments(edited_text& text, line_range lines, int column) {
    bool are_all_comments = true;
    for (int line = lines.first; line < lines.end(); ++line)
        are_all_comments = are_all_comments && begins_with_comment(text.lines.text(line));

    edit_step step(text);
    for (int line = lines.first; line < lines.end(); ++line) {
        const std::u32string& whole = text.lines.text(line);
        const std::size_t comment = comment_start(whole);
        if (comment == none || (begins_with_comment(whole) && !are_all_comments)) continue;
        // A negative setting counts as 0, as the cast would turn it into a huge number. Behind
        // code, column 0 comes to one blank after the code.
        const bool stays_left = comment < std::size_t(std::max(0, cfg_options.tab_stops));
        std::u32string aligned = with_comment_at(whole, comment, stays_left ? 0 : std::size_t(column));
        if (aligned != whole) ed_change_line(text, line, std::move(aligned));
    }
}

} // namespace zalvor
