/*
 * Turns line numbers into prompts, takes bracket commands off the front of a line and applies the
 * marks typed below a shown one. Nothing is kept between calls, and refused input gives an empty
 * optional. For commands, a bracket_reader works on its own view of the line, and
 * le_parse_brackets moves the caller's view on after each complete one.
 */
#include "session/editor/linecmd.h"

#include "runtime/text/unicode.h"

#include <algorithm>

namespace zalvor {

namespace {

using text_piece = std::u32string_view;

constexpr line_number whole = 10000; // one line further
// Numbers stay below this: four digits on both sides of the point make at most 99999999.
constexpr line_number end_of_numbers = whole * whole;
constexpr unsigned most_count = 255;

class bracket_reader {
    text_piece rest_;

    char32_t peek() {
        // With only blanks left the search gives npos, which min cuts to the size, so everything
        // goes and peek returns 0.
        rest_.remove_prefix(std::min(rest_.find_first_not_of(U' '), rest_.size()));
        return rest_.empty() ? 0 : rest_[0];
    }
    bool skip(char32_t c) {
        if (peek() != c) return false;
        rest_.remove_prefix(1);
        return true;
    }
    text_piece digits() {
        const std::size_t length = std::find_if_not(rest_.begin(), rest_.end(), is_digit) - rest_.begin();
        const text_piece found = rest_.substr(0, length);
        rest_.remove_prefix(length);
        return found;
    }

    std::optional<line_number> read_number() {
        text_piece integer = (peek(), digits()), fraction;
        // Zeros that add nothing go before the lengths are checked, so 00003.50000 passes as 3.5.
        integer.remove_prefix(std::min(integer.find_first_not_of(U'0'), integer.size()));
        if (!rest_.empty() && rest_[0] == U'.') {
            rest_.remove_prefix(1);
            fraction = digits();
            fraction = fraction.substr(0, fraction.find_last_not_of(U'0') + 1);
        }
        if (integer.size() > 4 || fraction.size() > 4) return {};
        line_number number = 0, place = whole;
        for (const char32_t c : integer) number = number * 10 + (c - U'0') * whole;
        // For 3.25 this adds 2 * 1000 and 5 * 100 to 30000, giving 32500.
        for (const char32_t c : fraction) number += (c - U'0') * (place /= 10);
        return number;
    }

    bool read_count(bracket_command& command) {
        peek();
        const text_piece found = digits();
        // The count stays unset here, which differs from a typed 0.
        if (found.empty()) return true;
        unsigned count = 0;
        for (const char32_t c : found)
            if ((count = count * 10 + (c - U'0')) > most_count) return false;
        command.count = count;
        return true;
    }

  public:
    explicit bracket_reader(text_piece line) : rest_(line) {}
    text_piece rest() const { return rest_; }
    bool at_command() { return skip(U'['); }

    bool read(bracket_command& command) {
        command.remove = skip(U'∆');
        command.display_all = !command.remove && skip(U'⎕');
        if (command.display_all && skip(U']')) return true;
        command.number = read_number();
        if (!command.number) return false;
        if (skip(U']')) return true;
        if (skip(U'∆'))
            command.remove = true;
        else if (skip(U'⎕'))
            command.display_from = true;
        else
            return false;
        return read_count(command) && skip(U']');
    }
};

} // namespace

// The step is the largest power of ten, up to a whole line, that divides n: 39900 goes up by 100
// to 40000, and 99990000 wraps round to 0.
line_number le_next_number(line_number n) {
    line_number step = whole;
    while (n % step != 0) step /= 10;
    return (n + step) % end_of_numbers;
}

std::u32string le_prompt_text(line_number n) {
    std::string number = std::to_string(n / whole);
    if (n % whole != 0) {
        // Adding whole keeps the zeros behind the point: 30500 leaves 500, then 10500, then 0500,
        // and the prompt says 3.05.
        number += '.' + std::to_string(whole + n % whole).substr(1);
        number.resize(number.find_last_not_of('0') + 1);
    }
    std::u32string prompt = U"[" + std::u32string(number.begin(), number.end()) + U"]";
    prompt.resize(prompt.size() <= 5 ? 5 : 12, U' ');
    return prompt;
}

std::optional<bracket_commands> le_parse_brackets(text_piece& line) {
    bracket_commands found;
    bracket_reader reader(line);
    while (reader.at_command()) {
        found.given = true;
        // A fresh command, since read does not reset count and display_from.
        found.last = {};
        if (!reader.read(found.last)) return {};
        found.number = found.last.number.value_or(found.number);
        // Moved only past a complete command: if a later one is misspelt, those before it are
        // already gone from the line.
        line = reader.rest();
    }
    return found;
}

// Marks work by column. With abcd above and a blank, a slash and ,x below, a stays, b goes and x
// comes before c: axcd, with the cursor at 1, in front of the x.
std::optional<marked_line> le_apply_marks(text_piece shown, text_piece marks, std::size_t width) {
    constexpr std::size_t longest = 255;
    marked_line made{{}, 0, marked_line::typed_on};
    std::optional<std::size_t> gap;
    std::size_t at = 0;
    for (; at < std::min(shown.size(), marks.size()); ++at) {
        const char32_t mark = marks[at];
        if (mark == U',' || mark == U'.') {
            const text_piece inserted = marks.substr(at + 1);
            if (mark == U',') {
                made.next = marked_line::marked_again;
                gap = made.text.size();
            } else if (!gap) {
                // Only a point without earlier digits or letters finishes the line; otherwise
                // typing goes on at the first gap.
                made.next = marked_line::finished;
                width = longest;
            }
            made.text += inserted;
            if (made.text.size() >= longest) return {};
            break;
        }
        if (mark == U'/') continue;
        const bool letter = mark >= U'A' && mark <= U'Z';
        if (letter || is_digit(mark)) {
            if (!gap) gap = made.text.size();
            // A makes 5 blanks, B 10; a 0 makes none but still sets the cursor.
            made.text.append(letter ? 5 * (mark - U'A' + 1) : mark - U'0', U' ');
        }
        made.text += shown[at];
    }
    made.text += shown.substr(at);
    if (made.text.size() > width) return {};
    made.cursor = gap.value_or(made.text.size());
    return made;
}

} // namespace zalvor
