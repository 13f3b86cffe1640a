/*
 * Finds the name at a column of a line, or else the one just before it, and opens it at the line
 * whose number follows in brackets.
 */
#include "ide/editor/name_at_cursor.h"

#include "ide/documents/opening.h"
#include "session/completion/value_tips.h"

namespace zalvor {

namespace {

// The number in [12], blanks allowed; 0: there is none.
int number_in_brackets(std::u32string_view text) {
    constexpr int most = 1'000'000;
    std::size_t at = text.find_first_not_of(U' ');
    if (at == text.npos || text[at] != U'[') return 0;
    at = text.find_first_not_of(U' ', at + 1);
    int number = 0;
    // The limit keeps the number from overflowing: of 12345678 it reads seven digits, then finds
    // an 8 where the bracket should be, and the result is 0.
    for (; at < text.size() && text[at] >= U'0' && text[at] <= U'9' && number < most; ++at)
        number = number * 10 + int(text[at] - U'0');
    at = text.find_first_not_of(U' ', at);
    return at != text.npos && text[at] == U']' ? number : 0;
}

} // namespace

document* ed_open_name_at(std::u32string_view line, int column) {
    auto name = sess_name_at(line, std::size_t(column));
    if (!name && column > 0) name = sess_name_at(line, std::size_t(column) - 1); // the cursor stands behind it
    if (!name) return nullptr;
    return ed_open_window(line.substr(name->start, name->end - name->start),
                          {.line = number_in_brackets(line.substr(name->end))});
}

} // namespace zalvor
