/*
 * Keeps the colours of log lines as notes on the lines themselves. They are made when first asked
 * for, and only for the line at the head and for lines marked as typed or changed; other lines
 * answer null unless they already have notes.
 */
#include "session/colouring/log_colours.h"

#include "session/colouring/source_check.h"

#include <algorithm>

namespace zalvor {

namespace {

struct typed_colours : line_notes {
    std::vector<colour_code> codes;
};

// The cast is unchecked, so notes on a log line must be typed_colours.
const std::vector<colour_code>* codes_of(const text_line& line) {
    return line.notes ? &static_cast<const typed_colours&>(*line.notes).codes : nullptr;
}

} // namespace

void sess_keep_colours(session_log& log, int line) {
    const std::u32string& text = log.text.lines.text(line);
    const std::size_t prompt = line == log.head() ? std::min<std::size_t>(log.prompt_length, text.size()) : 0;
    // True when the prompt is nothing but spaces, which are then coloured as part of the line.
    const bool is_blank = text.find_first_not_of(U' ') >= prompt;
    auto notes = std::make_unique<typed_colours>();
    notes->codes = sess_colour_session_line(text, is_blank ? 0 : prompt);
    log.text.lines.set_notes(line, std::move(notes));
}

const std::vector<colour_code>* sess_colours_in_log(session_log& log, int line) {
    const bool is_typed = line == log.head() || log.text.lines[line].marks & (log_mark::changed | log_mark::typed);
    if (is_typed && !codes_of(log.text.lines[line])) sess_keep_colours(log, line);
    return codes_of(log.text.lines[line]);
}

} // namespace zalvor
