/*
 * Colours typed lines and hangs the result on each as notes, with the brackets open before and
 * after it. Each line of a source starts with what the one above leaves open, so sess_keep_colours
 * first fills in uncoloured lines above, then goes on below as long as the brackets there no
 * longer fit. sess_colours_in_log does this when a typed line without notes is asked for.
 */
#include "session/log/log_colours.h"

#include "session/colouring/source_check.h"

#include <algorithm>

namespace zalvor {

namespace {

struct typed_colours : line_notes {
    std::vector<colour_code> codes;
    open_brackets before, after; // a definition may go on over several lines
};

// Null until the line has been coloured.
const typed_colours* notes_of(const session_log& log, int line) {
    return static_cast<const typed_colours*>(log.text.lines[line].notes.get());
}

// What is open above holds here too: in a group, and in lines that have been pasted together.
bool is_in_same_source(const session_log& log, int line) {
    return sess_goes_on_group(log, line) || (line > 0 && log.text.lines[line].marks & log_mark::inserted);
}

void colour_typed_line(session_log& log, int line) {
    const std::u32string& text = log.text.lines.text(line);
    const bool has_prompt = line == log.head() && !log.has_blank_prompt;
    const std::size_t prompt = has_prompt ? std::min<std::size_t>(log.prompt_length, text.size()) : 0;
    auto notes = std::make_unique<typed_colours>();
    // In a continued source the line above must have its notes by now; sess_keep_colours sees to
    // that.
    notes->before = notes->after =
        is_in_same_source(log, line) ? notes_of(log, line - 1)->after : sess_open_in_session(text, prompt);
    notes->codes = sess_colour_session_line(text, prompt, notes->after);
    log.text.lines.set_notes(line, std::move(notes));
}

} // namespace

void sess_keep_colours(session_log& log, int line) {
    int first = line;
    while (is_in_same_source(log, first) && !notes_of(log, first - 1)) --first;
    while (first < line) colour_typed_line(log, first++);
    colour_typed_line(log, line);
    const auto is_another_below = [&] {
        const typed_colours* const below =
            line < log.head() && is_in_same_source(log, line + 1) ? notes_of(log, line + 1) : nullptr;
        return below && !(below->before == notes_of(log, line)->after);
    };
    while (is_another_below()) colour_typed_line(log, ++line);
}

const std::vector<colour_code>* sess_colours_in_log(session_log& log, int line) {
    const bool being_typed = line == log.head() && log.prompt_length != 0;
    const bool is_typed = being_typed || log.text.lines[line].marks & (log_mark::changed | log_mark::typed);
    if (is_typed && !notes_of(log, line)) sess_keep_colours(log, line);
    const typed_colours* const notes = notes_of(log, line);
    return notes ? &notes->codes : nullptr;
}

} // namespace zalvor
