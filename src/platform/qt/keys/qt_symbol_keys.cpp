/*
 * Finds keys for the symbols of APL on the desktop's first layout, and tells users which keys type
 * a character. symbol_keys_on hands the keyboard to a placement, whose constructor does all the
 * work and leaves the result in `placed`, in order of preference. key_for_character searches the
 * layouts and that result in turn. The table of symbols serves both for the usual keys and for the
 * numbers by which symbols are passed on.
 */
#include "platform/qt/keys/qt_symbol_keys.h"

#include "platform/qt/qt_values.h"

#include <QChar>
#include <algorithm>
#include <cstdlib>
#include <optional>

namespace zalvor::qt {

namespace {

struct stroke {
    int key;
    bool shift;
    bool operator==(const stroke&) const = default;
};

// Each symbol has the key that the layout "APL" gives it. These begin with the key 1, and a row of keys has 14 numbers.
constexpr int first_key = 10, keys_in_a_row = 14, backquote = 49;
// The first index is Shift, the place in the string is the key less first_key, and a space is a
// place without a symbol. The ? has place 14, so its key is 24.
constexpr std::u32string_view symbols[] = {U"¨¯<≤=≥>≠∨∧×÷  ?⍵∊⍴~↑↓⍳○*←→  ⍺⌈⌊_∇∆∘'⎕⍎⍕⋄ ⊢⊂⊃∩∪⊥⊤|⍝⍀⌿",
                                           U"⌶⍫⍒⍋⌽⍉⊖⍟⍱⍲!⌹  ⍰⍹⍷⌾⍨  ⍸⍥⍣⍞⍬  ⍶   ⍢ ⍤⌸⌷≡≢⌺ ⊣⊆   ⍭⍡∥⍪⍙⍠"};
// One index has to fit both strings, and with at most 64 places in each the highest number is 127.
static_assert(symbols[0].size() == symbols[1].size() && symbols[0].size() <= 64);

bool is_ascii(char32_t c) { return c > U' ' && c < U'\x7F'; }

// The levels are in such an order that Alt Gr adds 2 and Shift adds 1.
const typed_character& on(const keyboard::layout& layout, stroke at, bool altgr) {
    return layout[std::size_t(at.key)][std::size_t(altgr * keyboard::with_altgr + at.shift)];
}

// Without Shift if there are several, and none that waits for the space bar unless there is no other.
std::optional<stroke> place_of(const keyboard::layout& layout, char32_t c, bool altgr) {
    for (const bool with_space : {false, true})
        for (const bool shift : {false, true})
            for (int key = 0; key < keyboard::keys; ++key)
                if (on(layout, {key, shift}, altgr) == typed_character{c, with_space}) return stroke{key, shift};
    // Among equals the lowest key wins. is_needed relies on this fixed order: only the first place
    // of a character counts as the one to keep.
    return {};
}

// It keeps references into the keyboard, which must outlive it and have at least one layout.
class placement {
  public:
    explicit placement(const keyboard& desktop) : desktop(desktop), layout(desktop.layouts.front()) {
        std::vector<symbol_key> homeless;
        for_each_symbol([&](symbol_key wanted) {
            // The keyboard types these itself; they get their usual key in the last round, if it
            // is still free.
            if (is_ascii(wanted.symbol)) return;
            // A symbol whose key the desktop needs tries the same key with Shift, and only then
            // becomes homeless.
            if (is_taken({wanted.key, wanted.shift})) wanted.shift = true;
            const stroke at{wanted.key, wanted.shift};
            (is_taken(at) || is_placed(at) ? homeless : placed).push_back(wanted);
        });
        // The homeless wait until the others have their places, or they would drive those from
        // their usual keys. One that finds nothing free gets no key.
        for (const symbol_key& one : homeless)
            if (const auto free = nearest_free(one)) placed.push_back({free->key, free->shift, one.symbol});
        // Whoever knows the layout "APL" finds the rest of it, too, as far as the desktop leaves it to us.
        for_each_symbol([&](const symbol_key& usual) {
            // This asks is_needed, not is_taken: with a right Alt that is Alt, ⋄ has a free key
            // from the round before and now gets its usual key 49 as a second one.
            const stroke at{usual.key, usual.shift};
            if (!is_needed(at) && !is_placed(at)) placed.push_back(usual);
        });
        if (desktop.right_alt_is_alt) silence_others();
    }
    std::vector<symbol_key> placed; // where a symbol has two keys, the first always works

  private:
    const keyboard& desktop;
    const keyboard::layout& layout;

    static void for_each_symbol(auto action) {
        for (const bool shift : {false, true})
            for (std::size_t i = 0; i < symbols[shift].size(); ++i)
                if (symbols[shift][i] != U' ') action(symbol_key{first_key + int(i), shift, symbols[shift][i]});
    }

    // Menus are for the left Alt key.
    void silence_others() {
        // A copy, because the loop adds to `placed`.
        const std::vector<symbol_key> symbols_placed = placed;
        for (const symbol_key& one : symbols_placed)
            if (!is_placed({one.key, !one.shift})) placed.push_back({one.key, !one.shift, 0});
    }

    // What this keyboard types nowhere else, as { [ ] } \ @ ~ | on a German one.
    bool is_needed(stroke at) const {
        const auto [c, with_space] = on(layout, at, true);
        // A character with several Alt Gr places needs only the first of them.
        if ((!is_ascii(c) && c != U'€') || place_of(layout, c, true) != at) return false;
        // It isn't needed if it comes without Alt Gr, unless it waits there for the space bar and
        // here comes at once.
        const std::optional<stroke> without = place_of(layout, c, false);
        return !without || (on(layout, *without, false).with_space && !with_space);
    }
    // With an Alt key ` changes between windows, on most desktops.
    bool is_taken(stroke at) const { return is_needed(at) || (at.key == backquote && desktop.right_alt_is_alt); }

    bool is_placed(stroke at) const {
        return std::ranges::any_of(placed,
                                   [&](const symbol_key& one) { return one.key == at.key && one.shift == at.shift; });
    }

    static int distance(int a, int b) {
        // The key ` lies outside the numbering of the rows, so it gets the place left of the key
        // 1: its distance to key 10 is 1. Key 39 is in row 2 and column 1, so its distance to key
        // 24 is 2.
        const auto row = [](int key) { return key == backquote ? 0 : (key - first_key) / keys_in_a_row; };
        const auto column = [](int key) { return key == backquote ? -1 : (key - first_key) % keys_in_a_row; };
        return std::abs(row(a) - row(b)) + std::abs(column(a) - column(b));
    }

    std::optional<stroke> nearest_free(const symbol_key& homeless) const {
        std::optional<stroke> nearest;
        // Shift costs as much as a whole row, 14: a free key without Shift that is 13 away is
        // better than the symbol's own key with Shift.
        const auto cost = [&](stroke at) { return distance(at.key, homeless.key) + at.shift * keys_in_a_row; };
        for (const bool shift : {false, true})
            for (std::size_t i = 0; i < symbols[shift].size(); ++i) {
                const stroke at{first_key + int(i), shift};
                // A gap in the table without Shift is no key for symbols, so it isn't offered with
                // Shift either.
                const bool is_key = symbols[false][i] != U' ';
                if (is_key && !is_taken(at) && !is_placed(at) && (!nearest || cost(at) < cost(*nearest))) nearest = at;
            }
        // With equal cost the first one found stays, which is the one without Shift.
        return nearest;
    }
};

// The first layout that types something visible on the key names it, with its capital.
std::u32string name_of(const keyboard& desktop, int key) {
    for (const keyboard::layout& layout : desktop.layouts)
        if (const char32_t c = layout[std::size_t(key)][keyboard::plain].character; c > U' ')
            return {QChar::toUpper(c)};
    return {};
}

std::u32string key_on_layout(const keyboard& desktop, const keyboard::layout& layout, char32_t c, bool altgr) {
    const std::optional<stroke> at = place_of(layout, c, altgr);
    // The empty text tells callers to look elsewhere.
    if (!at) return {};
    return std::u32string(altgr ? U"AltGr+" : U"") + (at->shift ? U"Shift+" : U"") + name_of(desktop, at->key) +
           (on(layout, *at, altgr).with_space ? U", Space" : U"");
}

} // namespace

std::vector<symbol_key> symbol_keys_on(const keyboard& desktop) {
    constexpr char32_t iota = U'⍳';
    // A layout that has ⍳ is taken for one that types APL, and then we place nothing, even if it
    // isn't the layout of the moment.
    const auto types_apl = [](const keyboard::layout& layout) {
        return place_of(layout, iota, false) || place_of(layout, iota, true);
    };
    if (desktop.layouts.empty() || std::ranges::any_of(desktop.layouts, types_apl)) return {};
    return placement(desktop).placed;
}

unsigned number_of_symbol(char32_t symbol) {
    // The second string goes on where the first ends: ¨ has the number 0, and ⌶, the first with
    // Shift, has 52. The symbol must be in one of the two.
    const std::size_t at = symbols[0].find(symbol);
    return unsigned(at != symbols[0].npos ? at : symbols[0].size() + symbols[1].find(symbol));
}

char32_t symbol_numbered(unsigned number) {
    // Only for numbers that number_of_symbol gives; others would lead beyond the table.
    return number < symbols[0].size() ? symbols[0][number] : symbols[1][number - symbols[0].size()];
}

std::u32string key_for_character(char32_t c) {
    const keyboard desktop = read_keyboard();
    if (desktop.layouts.empty()) return {};
    const keyboard::layout& now = desktop.layouts.front();
    if (std::u32string key = key_on_layout(desktop, now, c, false); !key.empty()) return key;
    // Our keys come before the desktop's Alt Gr, since a placement spares only ASCII and € there
    // and may have put a symbol over the rest.
    const std::vector<symbol_key> own =
        host->right_alt_types_symbols() ? symbol_keys_on(desktop) : std::vector<symbol_key>();
    // The first one found is the one to name, for a second key of the same symbol may not work.
    if (const auto found = std::ranges::find(own, c, &symbol_key::symbol); found != own.end())
        return std::u32string(U"Right Alt+") + (found->shift ? U"Shift+" : U"") + name_of(desktop, found->key);
    if (std::u32string key = key_on_layout(desktop, now, c, true); !key.empty()) return key;
    for (std::size_t other = 1; other < desktop.layouts.size(); ++other)
        for (const bool altgr : {false, true})
            if (const std::u32string key = key_on_layout(desktop, desktop.layouts[other], c, altgr); !key.empty())
                return key + U" (second layout)";
    return {};
}

} // namespace zalvor::qt
