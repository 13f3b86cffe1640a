/*
 * Finds the character that two others make when struck over each other, by a linear search through
 * a table of triples.
 */
#include "session/display/overstrike.h"

#include <string_view>
#include <utility>

namespace zalvor {

namespace {

constexpr std::u32string_view triples = // two characters and what they make
    U"'.!'⎕⍞:⎕⍠⎕=⌸∘¨⍤○¨⍥_⍳⍸_⊂⊆⎕⋄⌺_⍺⍶_⍵⍹~∇⍫¨∇⍢_AⒶ_BⒷ_CⒸ_DⒹ_EⒺ_FⒻ_GⒼ_HⒽ_IⒾ_JⒿ_KⓀ_LⓁ_MⓂ_NⓃ_OⓄ_PⓅ_QⓆ_RⓇ_SⓈ_TⓉ_UⓊ_VⓋ_WⓌ"
    U"_XⓍ_YⓎ_ZⓏ_∆⍙_=≡_≠≢_∊⍷0~⍬L-£S|$∆|⍋¨~⍨¨*⍣[∘{[]⌷/-⌿\\-⍀\\○⍉<>⋄∨∧⋄∨~⍱∧~⍲-○⊖-|ɫ-,⍪-(⊢-)⊣-E€÷⎕⌹○*⍟○|⌽∇|⍒∘∩⍝∘⊥⍎∘⊤⍕∘]}"
    U"⊂|¢⊥⊤⌶";

char32_t lookup(char32_t first, char32_t second) {
    for (std::size_t i = 0; i < triples.size(); i += 3)
        if (triples[i] == first && triples[i + 1] == second) return triples[i + 2];
    return 0;
}

} // namespace

char32_t sess_overstrike_combine(char32_t a, char32_t b) {
    if (a == b || b == U' ') return a;
    if (a == U' ') return b;
    // After this the order of striking no longer matters. L and - stand in the table higher code
    // first, so the second lookup finds them.
    if (a > b) std::swap(a, b);
    const char32_t combined = lookup(a, b);
    return combined != 0 ? combined : lookup(b, a);
}

} // namespace zalvor
