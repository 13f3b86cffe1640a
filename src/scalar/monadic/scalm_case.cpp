// Characters mapped to another case, as a monadic scalar function.
#include "codes/err.h"
#include "codes/messages/general_messages.h"
#include "memory/values/pockutil.h"
#include "memory/values/unshare.h"
#include "runtime/text/casemap.h"
#include "scalar/monadic/scalm_arrays.h"

#include <algorithm>
#include <emmintrin.h>

namespace zalvor {

namespace {

using enum element_type;
using mapping = char32_t (*)(char32_t);

// Codes not listed, scal_lower_text among them, map to lower case.
constexpr mapping mapping_of(unsigned code) {
    switch (code) {
    case scal_upper_case:
    case scal_upper_text: return case_upper;
    case scal_fold_case: return case_fold;
    default: return case_lower;
    }
}

// False at the first character that needs a wider type.
template <class Out, class In> bool map_text(Out* out, const In* in, word count, mapping map) {
    for (word i = 0; i < count; ++i) {
        const char32_t c = map(in[i]);
        if (c != Out(c)) return false;
        out[i] = Out(c);
    }
    return true;
}

constexpr word ascii_at_once = 16;

// ASCII up to the first few characters that hold another: there the letters of one case change, by one bit. Answers how
// many were done.
word map_ascii(std::uint8_t* out, const std::uint8_t* in, word count, mapping map) {
    // Mapping the letter a shows the direction: if it stays as it is, capitals are the letters to
    // change.
    const __m128i first = _mm_set1_epi8(map(U'a') == U'a' ? 'A' : 'a'), last = _mm_set1_epi8('z' - 'a');
    const __m128i case_bit = _mm_set1_epi8('a' ^ 'A');
    word i = 0;
    for (; i + ascii_at_once <= count; i += ascii_at_once) {
        const __m128i text = _mm_loadu_si128(reinterpret_cast<const __m128i*>(in + i));
        // A byte of 128 or more has its top bit set and ends the fast loop.
        if (_mm_movemask_epi8(text) != 0) break;
        const __m128i place = _mm_sub_epi8(text, first); // in the alphabet
        // The subtraction wraps, so one unsigned comparison with 25 tests both ends of the
        // alphabet. Towards upper case, c gives 2 and changes, while ! gives 192 and stays.
        const __m128i changes = _mm_cmpeq_epi8(_mm_min_epu8(place, last), place);
        _mm_storeu_si128(reinterpret_cast<__m128i*>(out + i), _mm_xor_si128(text, _mm_and_si128(changes, case_bit)));
    }
    return i;
}

// After the fast loop stops, up to 16 characters go one by one, which covers both non-ASCII text
// and a short tail. Then the fast loop gets another chance.
bool map_narrow_text(std::uint8_t* out, const std::uint8_t* in, word count, mapping map) {
    for (word i = 0; i < count;) {
        i += map_ascii(out + i, in + i, count - i, map);
        const word others = std::min(count - i, ascii_at_once);
        if (!map_text(out + i, in + i, others, map)) return false;
        i += others;
    }
    return true;
}

} // namespace

void scal_map_case(unsigned code) {
    if (!reg.right->is_character()) {
        // The text codes insist on characters; the other codes pass anything else through
        // unchanged.
        if (code == scal_upper_text || code == scal_lower_text) err_signal(err::domain, why::invalid_right_argument);
        return reg.result.take(reg.right);
    }
    const mapping map = mapping_of(code);
    const word count = reg.right->item_count();
    const element_type type = reg.right->element();
    pocket* made = pock_new_like(reg.result, type == char8 ? wchar8 : type, reg.right);
    const pocket* text = reg.right.get();
    switch (type) {
    case wchar32: map_text(made->data<char32_t>(), text->data<char32_t>(), count, map); return;
    case wchar16: map_text(made->data<char16_t>(), text->data<char16_t>(), count, map); return;
    default: break;
    }
    if (map_narrow_text(made->data(), text->data(), count, map)) return;
    // The narrow attempt wrote to a separate pocket, so the mapping can start again from the
    // untouched argument with 16-bit items.
    made = pock_new_like(reg.result, wchar16, reg.right);
    map_text(made->data<char16_t>(), reg.right->data(), count, map);
}

} // namespace zalvor
