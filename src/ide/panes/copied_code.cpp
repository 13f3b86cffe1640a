/*
 * Turns coloured lines into an HTML page for the clipboard. Characters of like appearance are
 * gathered into runs, and each run becomes a span with its own colours, inside an outer span that
 * sets the pane's font and keeps blanks.
 */
#include "ide/panes/copied_code.h"

#include "ide/panes/pane_fonts.h"
#include "runtime/text/utf.h"

#include <array>
#include <cstdio>

namespace zalvor {

namespace {

// One pass over the source text, so the ampersands of entities already written are not escaped
// again: a<b&c becomes a&lt;b&amp;c.
std::string escaped(std::u32string_view text) {
    std::string written;
    for (const char32_t c : text) {
        switch (c) {
        case U'"': written += "&quot;"; break;
        case U'&': written += "&amp;"; break;
        case U'\'': written += "&#39;"; break;
        case U'<': written += "&lt;"; break;
        case U'>': written += "&gt;"; break;
        default: written += utf8_from_utf32({&c, 1});
        }
    }
    return written;
}

std::string web_colour(colour of) {
    // The size counts the terminating zero, 8 in all. Leading zeros are kept, so 0xff gives
    // #0000ff.
    std::array<char, sizeof "#rrggbb"> text;
    std::snprintf(text.data(), text.size(), "#%06x", of.hex());
    return text.data();
}

// Leaves the span open; write_line closes it.
std::string begin_run(const class_colours& looks) {
    std::string span =
        "<span style=\"background-color: " + web_colour(looks.ground) + "; color: " + web_colour(looks.ink) + ";";
    if (looks.style & text_attribute::italic) span += " font-style: italic;";
    if (looks.style & text_attribute::bold) span += " font-weight: bold;";
    return span + "\">";
}

// Without colours the line is one plain span. Otherwise there must be a colour for every character
// of the text.
void write_line(std::string& to, const coloured_line& line, const colour_set& colours) {
    const std::u32string_view text = line.text;
    if (line.colours.empty()) {
        to += "<span>" + escaped(text) + "</span>";
        return;
    }
    for (std::size_t from = 0, end; from < text.size(); from = end) {
        const class_colours& looks = colours[line.colours[from]];
        // Runs are compared by looks, not by class, so neighbouring classes that look the same
        // share a span. Starting at from + 1 makes each run at least one character long.
        for (end = from + 1; end < text.size() && colours[line.colours[end]] == looks;) ++end;
        to += begin_run(looks) + escaped(text.substr(from, end - from)) + "</span>";
    }
}

std::string pock_html_fragment(const std::vector<coloured_line>& lines, const colour_set& colours) {
    const font& shown_in = swin_fonts().regular;
    // The face name stands in single quotes within a double-quoted attribute, so both kinds of
    // quote in it must be escaped.
    std::string fragment = "<code>\n<span style=\"white-space: pre; font-family: '" +
                           (shown_in ? escaped(shown_in->plan().face) : std::string()) + "';\">";
    for (const coloured_line& line : lines) {
        // Breaks go between lines only, as one after the last would add an empty line when pasted.
        if (&line != &lines.front()) fragment += "<br>";
        write_line(fragment, line, colours);
    }
    return fragment + "</span>\n</code>";
}

} // namespace

std::string pock_clipboard_html(const std::vector<coloured_line>& lines, const colour_set& colours) {
    // The two fragment comments mark the part that a program pastes; the rest of the page is only
    // its wrapping.
    return "<!DOCTYPE html>\n<html>\n<head><title>Pasted From Zalvor</title><meta charset=\"utf-8\"/></head>\n<body>\n"
           "<!--StartFragment-->\n" +
           pock_html_fragment(lines, colours) + "<!--EndFragment-->\n</body>\n</html>";
}

} // namespace zalvor
