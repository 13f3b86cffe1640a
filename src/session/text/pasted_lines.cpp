#include "session/text/pasted_lines.h"

#include <algorithm>
#include <ranges>

namespace zalvor {

namespace {

constexpr std::size_t prompt = 6, prompt_in_definition = 7; // the second: on terminals
constexpr std::size_t blank_line = std::u32string::npos;

std::size_t indentation(const std::unique_ptr<text_line>& line) { return line->text.find_first_not_of(U' '); }

void cut(text_line& line, std::size_t blanks) {
    line.text.erase(0, std::min(blanks, line.text.find_first_not_of(U' ')));
}

} // namespace

line_list lines_without_prompts(std::u32string_view pasted) {
    line_list lines = lines_pasted(pasted);
    const auto begin = std::ranges::find_if(lines, [](const auto& line) { return indentation(line) != blank_line; });
    if (begin == lines.end() || begin + 1 == lines.end()) return lines;
    const std::size_t first = indentation(*begin);
    const auto later = std::ranges::subrange(begin + 1, lines.end());
    const std::size_t least = std::ranges::min(later | std::views::transform(indentation));

    std::size_t of_first = first, of_later = 0;
    if (first == 0 && least != blank_line && least >= prompt) // selected from behind the first prompt on
        of_later = least == prompt_in_definition ? least : prompt;
    else if (first == prompt && least == prompt_in_definition)
        of_later = least;
    else if (least >= first || first == prompt) // all of it is indented, or answers stand between
        of_later = first;
    else
        of_first = 0;
    cut(**begin, of_first);
    for (const auto& line : later) cut(*line, of_later);
    return lines;
}

} // namespace zalvor
