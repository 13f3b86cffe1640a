/*
 * Measures from a line's braces and colon keywords how far it stands back and how far the next
 * line goes in, and moves text to suit. Both entry points share this measure and adjust something
 * only with the cursor at the line's end. Enter first moves the finished line back, then breaks
 * it, then places the cursor from the finished line's new indentation.
 */
#include "ide/source/indentation.h"

#include "runtime/settings/session_options.h"
#include "syntax/keywords.h"

#include <algorithm>

namespace zalvor {

namespace {

int indent_of(const std::u32string& line) { return int(std::min(line.find_first_not_of(U' '), line.size())); }

struct line_levels {
    int own = 0;  // how far it stands back from the lines above, not above 0
    int next = 0; // and how far the next one goes in from it
};

line_levels levels_of(const std::u32string& line, const line_facts& facts) {
    const std::size_t first = std::size_t(indent_of(line));
    line_levels levels;
    int all = facts.after.braces() - facts.before.braces();
    if (first < line.size() && line[first] == U'}') levels.own = -1;
    for (const line_keyword& keyword : facts.keywords) {
        const keyword_row* const row = tok_keyword_row(keyword.code);
        if (!row || keyword.column >= line.size() || line[keyword.column] != U':') continue;
        all += row->indent_before + row->indent_after;
        if (keyword.column == first) levels.own = std::min(0, int(row->indent_before));
    }
    // What the line has already stepped back is not charged to the next one: a keyword with
    // indent_before -1 and indent_after 1 at the line's start gives all 0 and own -1, so next is 0
    // + 1 = 1.
    levels.next = std::max(0, all - levels.own);
    return levels;
}

// Only a line that stands where Enter has put it.
void move_back(edited_text& text, source_colours& code, int line) {
    const std::u32string whole = text.lines.text(line);
    const int own = levels_of(whole, code.facts(line)).own, now = indent_of(whole);
    int above = line - 1;
    while (above > 0 && indent_of(text.lines.text(above)) == text.lines.length(above)) --above;
    if (own == 0 || above < 0) return;
    const std::u32string& before = text.lines.text(above);
    const int usual = indent_of(before) + levels_of(before, code.facts(above)).next * cfg_options.tab_stops;
    const int wanted = usual + own * cfg_options.tab_stops;
    // With tab stops of 4, a line above at 4 that opens one level makes 8 usual, and a closing
    // line typed at 8 goes to 4. At any other column it is left alone.
    if (now != usual || wanted < 0) return;
    ed_change_line(text, line, std::u32string(std::size_t(wanted), U' ') + whole.substr(std::size_t(now)));
    ed_set_cursor(text, {line, text.lines.length(line)});
}

} // namespace

void src_enter_in_code(edited_text& text, source_colours& code) {
    const int line = text.cursor.line;
    const bool adds_line = ed_habits.inserts && text.selection.empty() && text.cursor.column >= text.lines.length(line);
    if (!adds_line || indent_of(text.lines.text(line)) == text.lines.length(line)) return ed_enter(text, true);
    edit_step step(text);
    // Must come before the line break, as the next line's place is reckoned from this line's final
    // indentation.
    move_back(text, code, line);
    ed_enter(text, true);
    const std::u32string& above = text.lines.text(line);
    const int deeper = levels_of(above, code.facts(line)).next * cfg_options.tab_stops;
    if (deeper > 0) ed_set_cursor(text, {line + 1, indent_of(above) + deeper});
}

void src_end_typing(edited_text& text, source_colours& code) {
    const int line = text.cursor.line;
    if (text.cursor.column < text.lines.length(line)) return;
    edit_step step(text);
    move_back(text, code, line);
}

} // namespace zalvor
