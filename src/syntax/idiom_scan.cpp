#include "syntax/idiom_scan.h"

#include <algorithm>
#include <bitset>

namespace zalvor {

namespace {

// Most tokens end no idiom, and the low byte of their last character tells.
bool may_end_idiom(char32_t c) {
    static const auto last_bytes = [] {
        std::bitset<UINT8_MAX + 1> bytes;
        for (const idiom_row& row : idiom_rows)
            if (row.use != idiom_use::unmarked) bytes.set(std::uint8_t(row.text.back()));
        return bytes;
    }();
    return last_bytes[std::uint8_t(c)];
}

bool spells(char32_t typed, char16_t wanted) { return typed == wanted || (typed == U'^' && wanted == u'∧'); }

} // namespace

// How many of the latest tokens make up the text; 0 when they don't.
std::size_t idiom_cursor::tokens_that_spell(std::u16string_view text) const {
    std::size_t count = 0;
    while (!text.empty()) {
        if (count == fed_) return 0;
        const std::u32string_view spelling = back(++count).spelling;
        if (spelling.size() > text.size() || !std::equal(spelling.rbegin(), spelling.rend(), text.rbegin(), spells))
            return 0;
        text.remove_suffix(spelling.size());
    }
    return count;
}

std::optional<idiom_cursor::found> idiom_cursor::longest_idiom() const {
    const char32_t last = back(1).spelling.back();
    if (!may_end_idiom(last)) return {};
    std::optional<found> best;
    std::size_t longest = 0;
    for (unsigned number = 0; number < idiom_count; ++number) {
        const idiom_row& row = idiom_rows[number];
        if (row.use == idiom_use::unmarked || row.text.back() != last) continue;
        const std::size_t tokens = tokens_that_spell(row.text);
        if (tokens <= longest) continue;
        longest = tokens;
        // In {⍵[⍋⍵]} the marker stands before the }, and what it marks begins behind the {.
        best = {number, back(row.use == idiom_use::body ? tokens - 1 : tokens).start};
    }
    return best;
}

} // namespace zalvor
