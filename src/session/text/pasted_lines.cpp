/*
 * Splits pasted text into lines and takes prompts or a common indentation off their beginnings.
 * The first line that is not blank and the least indentation of the lines after it decide how much
 * is cut. If there is no later line with text, or a later one is indented less in a way no prompt
 * explains, the indentation stays.
 */
#include "session/text/pasted_lines.h"

#include "codes/token_codes.h"

#include <algorithm>
#include <ranges>

namespace zalvor {

namespace {

constexpr std::size_t prompt = 6, blank_line = std::u32string::npos;

std::size_t indentation(const std::unique_ptr<text_line>& line) { return line->text.find_first_not_of(U' '); }

// Web pages indent with blanks of other kinds, such as U+00A0.
bool is_odd_blank(char32_t c) { return c != U' ' && c != U'\t'; }

// At most the leading blanks go, so a line with less indentation loses no text. For a blank line
// the search gives npos, and erase stops at its end.
void cut(text_line& line, std::size_t blanks) {
    line.text.erase(0, std::min(blanks, line.text.find_first_not_of(U' ')));
}

} // namespace

line_list lines_without_prompts(std::u32string_view pasted, std::size_t further_prompt) {
    line_list lines = lines_pasted(pasted);
    for (const auto& line : lines)
        std::ranges::replace_if(line->text | std::views::take_while(tok_is_blank), is_odd_blank, U' ');
    const auto begin = std::ranges::find_if(lines, [](const auto& line) { return indentation(line) != blank_line; });
    if (begin == lines.end() || begin + 1 == lines.end()) return lines;
    const std::size_t first = indentation(*begin);
    const auto later = std::ranges::subrange(begin + 1, lines.end());
    // Blank lines give npos, the greatest number, and so do not lower the minimum.
    const std::size_t least = std::ranges::min(later | std::views::transform(indentation));
    if (least == blank_line) return lines;

    std::size_t of_later = first;                               // of a text that is indented as a whole
    // With a further prompt of 7, a first line at 0 and later ones at 6 lose 0 and 6 blanks; at 6
    // and 9 they lose 6 and 7, which leaves an indentation of 2. At 3 and 5 no prompt is seen, and
    // all lose 3.
    if (first == prompt || (first < prompt && least >= prompt)) // selected from behind the prompt on
        of_later = least >= further_prompt ? further_prompt : prompt;
    else if (least < first)
        return lines;
    cut(**begin, first);
    for (const auto& line : later) cut(*line, of_later);
    return lines;
}

} // namespace zalvor
