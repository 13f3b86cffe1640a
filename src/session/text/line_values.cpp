/*
 * Turns APL values into texts and lines, turns lines into a value, and splits or joins text at a
 * separator. ed_lines_from_value runs through ed_texts_from_value and lines_of_texts, while
 * ed_window_lines goes the other way. A list made from a value or by splitting has at least one
 * text, which may be empty.
 */
#include "session/text/line_values.h"

#include "memory/values/pockutil.h"
#include "spaces/sysvars/quadavu.h"

#include <algorithm>

namespace zalvor {

std::vector<std::u32string> ed_texts_from_value(const slot& value) {
    std::vector<std::u32string> texts;
    if (value->is_nested()) {
        for (word i = 0; i < value->item_count(); ++i) {
            const held item = value->items()[i];
            texts.push_back(item->item_count() == 0 ? std::u32string() : pock_to_u32(item.get()));
        }
    } else {
        const std::u32string all = pock_to_u32(value.get());
        // The last axis gives the length of a row: a 2 by 3 matrix with `abcdef` becomes `abc` and
        // `def`. A scalar counts as one column.
        const std::size_t columns = value->rank() == 0 ? 1 : value->shape()[value->rank() - 1];
        // Rows without columns hold no characters to count by, and the division would be by zero.
        // A 3 by 0 matrix thus gives three empty texts, an empty vector none until the line below
        // adds one.
        const std::size_t rows = columns == 0 ? value->shape()[0] : all.size() / columns;
        for (std::size_t row = 0; row < rows; ++row) texts.push_back(all.substr(row * columns, columns));
    }
    if (texts.empty()) texts.emplace_back();
    return texts;
}

line_list lines_of_texts(std::vector<std::u32string> texts) {
    line_list lines;
    lines.reserve(texts.size());
    for (std::u32string& text : texts) lines.push_back(std::make_unique<text_line>(text_line{std::move(text)}));
    return lines;
}

std::vector<std::u32string> texts_of_lines(const text_lines& lines, int count) {
    std::vector<std::u32string> texts;
    for (int line = 0; line < std::min(count, lines.count()); ++line) texts.push_back(lines.text(line));
    return texts;
}

line_list ed_lines_from_value(const slot& value) { return lines_of_texts(ed_texts_from_value(value)); }

held ed_window_lines(const text_lines& lines, int most_lines, int most_characters) {
    std::vector<std::u32string> texts;
    for (int line = 0; line < std::min(lines.count(), most_lines); ++line)
        texts.push_back(lines.text(line).substr(0, std::size_t(most_characters)));
    return pock_from_texts(texts);
}

char32_t ed_line_separator(std::u32string_view text) {
    constexpr std::uint8_t new_line_place = 3; // in ⎕AV
    const char32_t new_line = avu_tables()[new_line_place];
    const std::size_t first = text.find_first_of(std::u32string{U'\n', new_line});
    return first == text.npos ? new_line : text[first];
}

std::vector<std::u32string> ed_split_text(std::u32string_view text, char32_t separator) {
    std::vector<std::u32string> lines;
    // A separator at the end leaves an empty last line, so `a`, separator gives `a` and an empty
    // text; an empty text gives one empty line. For the last piece `to` is npos, and substr stops
    // at the end of the text.
    for (std::size_t from = 0, to = 0; to != text.npos; from = to + 1) {
        to = text.find(separator, from);
        lines.emplace_back(text.substr(from, to - from));
    }
    return lines;
}

std::u32string ed_joined_text(const std::vector<std::u32string>& lines, char32_t separator) {
    std::u32string joined;
    // The comparison of addresses gives a count of 0 for the first line and 1 for later ones, so
    // separators stand between lines only, even where two lines have the same text.
    for (const std::u32string& line : lines) joined.append(&line != &lines.front(), separator) += line;
    return joined;
}

} // namespace zalvor
