/*
 * Text is taken apart into characters and put together again in another encoding. A reader for
 * UTF-8 or UTF-16 hands one char32_t at a time to a sink, which appends it to the result or stores
 * it in a string made long enough beforehand. The table of UTF-8 forms serves both directions:
 * decoding strips the marker bits of the lead by it and refuses overlong sequences, encoding finds
 * the shortest form in it. Nothing is kept between calls.
 */
#include "runtime/text/utf.h"

#include "runtime/text/code_points.h"

namespace zalvor {

namespace {

constexpr bool is_continuation(char byte) { return (byte & 0xC0) == 0x80; }

// One row for each length from 1 to 6 bytes. The mask is also the highest character of the form,
// and lowest the first one that needs this length. The rows have to stay in order of length: the
// encoder takes the first that is large enough, and the decoder counts continuation bytes by them.
constexpr struct {
    std::uint8_t lead_mask, lead;
    std::uint8_t shift;
    char32_t mask, lowest;
} utf8_forms[] = {
    {0x80, 0x00, 0, 0x7F, 0},
    {0xE0, 0xC0, 6, 0x7FF, 0x80},
    {0xF0, 0xE0, 12, 0xFFFF, 0x800},
    {0xF8, 0xF0, 18, 0x1FFFFF, 0x10000},
    {0xFC, 0xF8, 24, 0x3FFFFFF, 0x200000},
    {0xFE, 0xFC, 30, 0x7FFFFFFF, 0x4000000},
};

template <class Sink> void each_utf8(std::string_view text, Sink&& sink) {
    const char* at = text.data();
    const char* const end = at + text.size();
    while (at < end) {
        if (std::uint8_t(*at) < 0x80) {
            sink(char32_t(*at++));
            continue;
        }
        // The decoder moves its pointer even when it fails, so it gets a copy: at still stands on
        // the lead byte when the skipping begins.
        const char* next = at;
        const char32_t c = rt_utf8_decode(next, end);
        if (c > last_unicode) { // skip the lead byte and what belongs to it
            sink(replacement_char);
            do ++at;
            while (at < end && is_continuation(*at));
        } else {
            sink(c);
            at = next;
        }
    }
}

template <class Sink> void each_utf16(std::u16string_view text, Sink&& sink) {
    for (std::size_t i = 0; i < text.size(); ++i) {
        const char16_t c = text[i];
        if (is_high_surrogate(c) && i + 1 < text.size() && is_low_surrogate(text[i + 1]))
            sink(join_surrogates(c, text[++i]));
        else
            sink(char32_t(c));
    }
}

// There are never more characters than units: room for all is made at once.
template <class Each> std::u32string collected(std::size_t units, Each each) {
    std::u32string out(units, U'\0');
    char32_t* to = out.data();
    // The sink is copied on its way through each; it holds the pointer by reference, so the copies
    // advance the same one.
    each([&to](char32_t c) { *to++ = c; });
    out.resize(std::size_t(to - out.data()));
    return out;
}

} // namespace

char32_t rt_utf8_decode(const char*& at, const char* end) {
    const std::uint8_t lead = *at++;
    if (lead < 0x80) return lead;
    const auto six_bits = [&at](unsigned i) { return char32_t(at[i] & 0x3F); };
    char32_t usual = 0; // nearly all sequences are as short as these
    if ((lead & 0xE0) == 0xC0 && end - at >= 1 && is_continuation(at[0]))
        usual = char32_t(lead & 0x1F) << 6 | six_bits(0);
    else if ((lead & 0xF0) == 0xE0 && end - at >= 2 && is_continuation(at[0]) && is_continuation(at[1]))
        usual = char32_t(lead & 0xF) << 12 | six_bits(0) << 6 | six_bits(1);
    const unsigned more = lead < 0xE0 ? 1 : 2;
    // An overlong C1 81 gives 0x41 here, less than 0x80, and goes on to the loop, which refuses
    // it. The pointer hasn't moved yet, so the loop begins right behind the lead byte.
    if (usual >= (more == 1 ? 0x80 : 0x800)) {
        at += more;
        return usual;
    }
    char32_t value = lead;
    for (unsigned form = 1; form < std::size(utf8_forms); ++form) {
        if (at == end || !is_continuation(*at)) return invalid_char;
        value = value << 6 | (*at++ & 0x3F);
        const auto& f = utf8_forms[form];
        if ((lead & f.lead_mask) == f.lead) {
            // The marker bits of the lead were shifted along with the value: F0 9F 98 80 has
            // become 0x3C1F600, and the mask 0x1FFFFF leaves 0x1F600.
            value &= f.mask;
            return value < f.lowest && value != 0 ? invalid_char : value; // 0 also comes as C0 80
        }
    }
    // Stray continuation bytes and the leads FE and FF match no row and end here.
    return invalid_char;
}

unsigned rt_utf8_encode(char32_t c, char* out) {
    unsigned form = 0;
    // 0x20AC is above 0x7FF and takes the third row: E2 with the top four bits, then 82 and AC
    // with six bits each.
    while (utf8_forms[form].mask < c)
        if (++form == std::size(utf8_forms)) return 0;
    unsigned shift = utf8_forms[form].shift;
    *out++ = char(utf8_forms[form].lead | c >> shift);
    while (shift > 0) {
        shift -= 6;
        *out++ = char(0x80 | (c >> shift & 0x3F));
    }
    return form + 1;
}

void utf8_append(std::string& to, char32_t c) {
    if (c < 0x80) {
        to.push_back(char(c));
        return;
    }
    char bytes[6];
    to.append(bytes, rt_utf8_encode(c, bytes));
}

void utf8_append(std::string& to, std::u32string_view text) {
    // Most text is ASCII: room for that is made at once, and filled in one pass.
    const std::size_t start = to.size();
    to.resize(start + text.size());
    char* out = to.data() + start;
    std::size_t i = 0;
    for (; i < text.size() && text[i] < 0x80; ++i) *out++ = char(text[i]);
    // Gives back the room that wasn't filled: of a and é one byte is written, the string shrinks
    // to it, and é is then appended as two bytes.
    to.resize(start + i);
    for (; i < text.size(); ++i) utf8_append(to, text[i]);
}

void utf16_append(std::u16string& to, char32_t c) {
    if (c > last_unicode) c = replacement_char;
    if (c >= first_pair) {
        to.push_back(char16_t(high_surrogate_of(c)));
        c = low_surrogate_of(c);
    }
    to.push_back(char16_t(c));
}

std::u16string utf16_from_utf8(std::string_view text) {
    std::u16string out;
    // UTF-16 needs no more units than UTF-8 has bytes: two for a character of four bytes, one for
    // others and for a malformed sequence.
    out.reserve(text.size());
    each_utf8(text, [&](char32_t c) { utf16_append(out, c); });
    return out;
}

std::u32string utf32_from_utf8(std::string_view text) {
    return collected(text.size(), [&](auto take) { each_utf8(text, take); });
}

std::string utf8_from_utf16(std::u16string_view text) {
    std::string out;
    out.reserve(text.size());
    each_utf16(text, [&](char32_t c) { utf8_append(out, c); });
    return out;
}

std::string utf8_from_utf32(std::u32string_view text) {
    std::string out;
    utf8_append(out, text);
    return out;
}

std::u32string utf32_from_utf16(std::u16string_view text) {
    return collected(text.size(), [&](auto take) { each_utf16(text, take); });
}

std::u16string utf16_from_utf32(std::u32string_view text) {
    std::u16string out;
    out.reserve(text.size());
    for (const char32_t c : text) utf16_append(out, c);
    return out;
}

} // namespace zalvor
