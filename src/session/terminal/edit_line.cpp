/*
 * Edits the line being typed, a text whose first margin_ characters are the prompt.
 * ed_input_line_key does the ordinary work of a key, and press() adjusts the margin, the cursor's
 * range and characters with accents around it. start() comes first for each line, as type_again()
 * puts its prompt back.
 */
#include "session/terminal/edit_line.h"

#include "platform/terminal.h"

namespace zalvor {

edit_line::edit_line() { text_.history.is_kept = text_.can_grow = false; }

void edit_line::set(std::u32string_view text, int column) {
    text_.lines.edit(0, [&](std::u32string& line) { line = text; });
    text_.cursor = {0, column};
}

void edit_line::start(std::u32string_view prompt, std::u32string_view typed, std::size_t cursor) {
    prompt_ = prompt;
    ed_habits.inserts = true;
    type_again(typed);
    text_.cursor.column = margin_ + int(std::min(cursor, typed.size()));
}

void edit_line::type_again(std::u32string_view typed) {
    const std::u32string all = prompt_ + std::u32string(typed);
    margin_ = int(prompt_.size());
    set(all, int(all.size()));
}

bool edit_line::joins(int column) const {
    return column > 0 && column < int(text().size()) && os_character_columns(text()[std::size_t(column)]) == 0;
}

void edit_line::tabulate() {
    constexpr int width = 8;
    // From column 3 the stop is (3 / 8 + 1) * 8 = 8, from column 8 it is 16.
    const int stop = (column() / width + 1) * width;
    std::u32string line = text();
    if (stop > int(line.size())) line.resize(std::size_t(stop), U' ');
    set(line, stop);
}

void edit_line::press(key_code code) {
    const int before = column();
    const std::size_t length = text().size();
    switch (code) {
    case keycmd::toggle_insert: ed_habits.inserts = !ed_habits.inserts; return;
    case keycmd::tab: return tabulate();
    case keycmd::left_limit: text_.cursor.column = before > margin_ ? margin_ : 0; return;
    case keycmd::destructive_backspace:
        // Ends at the margin, so Backspace spares the prompt. An accent takes its carrier along.
        while (column() > margin_) {
            const bool goes_on = joins(column() - 1);
            ed_input_line_key(text_, code);
            if (!goes_on) break;
        }
        return;
    case keycmd::delete_item:
        do ed_input_line_key(text_, code);
        while (joins(column()));
        break;
    default: ed_input_line_key(text_, code);
    }
    text_.cursor.column = std::min(column(), int(text().size()));
    // A movement that ends at an accent goes on in its direction to a whole character.
    const int step = column() < before ? -1 : 1;
    const bool has_changed = code > 0 || text().size() != length; // a positive code types a character
    while (!has_changed && joins(column())) text_.cursor.column += step;
    // An edit within the prompt turns the rest of it into typed text: margin 6 and a character
    // typed at column 2 leave margin 2.
    if (has_changed) margin_ = std::min({margin_, before, column()});
}

void edit_line::cut_over(key_code move) {
    const int here = column();
    press(move);
    // Moving left cuts no further than the margin: from 10 to 4 with margin 6, columns 6 to 9 go.
    const int from = std::min(here, std::max(margin_, column())), to = std::max(here, column());
    if (from >= to) {
        text_.cursor.column = here;
        return;
    }
    std::u32string line = text();
    ed_cut_off = line.substr(std::size_t(from), std::size_t(to - from));
    set(line.erase(std::size_t(from), std::size_t(to - from)), from);
}

} // namespace zalvor
