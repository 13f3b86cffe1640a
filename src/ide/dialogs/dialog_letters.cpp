#include "ide/dialogs/dialog_letters.h"

#include "parts/mnemonics.h"
#include "runtime/text/casemap.h"

#include <set>

namespace zalvor {

namespace {

bool is_letter(char32_t c) { return (c >= U'A' && c <= U'Z') || (c >= U'a' && c <= U'z'); }

// The beginnings of words are easiest to find.
std::size_t best_place(const std::u32string& caption, const std::set<char32_t>& taken) {
    std::size_t inside_a_word = caption.npos;
    for (std::size_t i = 0; i < caption.size(); ++i) {
        if (!is_letter(caption[i]) || taken.contains(case_upper(caption[i]))) continue;
        if (i == 0 || !is_letter(caption[i - 1])) return i;
        if (inside_a_word == caption.npos) inside_a_word = i;
    }
    return inside_a_word;
}

} // namespace

void dlg_mark_letters(const std::vector<std::u32string*>& captions) {
    std::set<char32_t> taken;
    for (const std::u32string* caption : captions) taken.insert(swin_mnemonic_of(*caption));
    for (std::u32string* caption : captions) {
        if (swin_mnemonic_of(*caption) != 0) continue;
        const std::size_t place = best_place(*caption, taken);
        if (place == caption->npos) continue;
        taken.insert(case_upper((*caption)[place]));
        caption->insert(place, 1, U'&');
    }
}

std::u32string dlg_plain_caption(std::u32string_view text) {
    std::u32string doubled;
    for (const char32_t c : text) doubled.append(c == U'&' ? 2 : 1, c);
    return doubled;
}

} // namespace zalvor
