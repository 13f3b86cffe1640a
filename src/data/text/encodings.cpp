/*
 * Turns the bytes of text files into UTF-8 and back, and names, recognises and guesses their
 * encodings. A reader takes off a mark with tf_take_mark, or else guesses with tf_detect_encoding,
 * and then decodes; a writer encodes and gets the mark from text_encoding::mark, as tf_encode_span
 * puts none. UTF-8 is copied, UTF-16 and UTF-32 go through unit_form, and the rest through a table
 * of 256 characters. The guess uses the same unit_form and Windows table as the decoding, so both
 * agree on what is valid.
 */
#include "data/text/encodings.h"

#include "codes/messages/file_messages.h"
#include "data/text/converting.h"
#include "memory/values/pockutil.h"
#include "operators/variant.h"
#include "runtime/text/code_points.h"

#include <algorithm>

namespace zalvor {

namespace {

using enum encoding_code;
using namespace std::literals;

struct encoding_form {
    encoding_code code;
    bool marked;
};
constexpr bool bare = false, with_mark = true;

// The first name of a form is the one that it is reported by.
constexpr option_keyword_row<encoding_form> encoding_name_table[] = {
    {{implied, bare}, U"Implied"},
    {{ascii, bare}, U"ASCII"},
    {{windows_1252, bare}, U"Windows-1252"},
    {{windows_1252, bare}, U"ANSI"},
    {{utf8, bare}, U"UTF-8-NOBOM"},
    {{utf8, bare}, U"UTF-8"},
    {{utf8, bare}, U"UTF8"},
    {{utf8, with_mark}, U"UTF-8-BOM"},
    {{utf8, with_mark}, U"UTF8-BOM"},
    {{utf16_little, bare}, U"UTF-16LE-NOBOM"},
    {{utf16_little, bare}, U"UTF-16-NOBOM"},
    {{utf16_little, with_mark}, U"UTF-16LE-BOM"},
    {{utf16_little, with_mark}, U"UTF-16LE"},
    {{utf16_little, with_mark}, U"UTF-16-BOM"},
    {{utf16_little, with_mark}, U"UTF-16"},
    {{utf16_little, with_mark}, U"UTF16LE-BOM"},
    {{utf16_little, with_mark}, U"UTF16LE"},
    {{utf16_big, bare}, U"UTF-16BE-NOBOM"},
    {{utf16_big, with_mark}, U"UTF-16BE-BOM"},
    {{utf16_big, with_mark}, U"UTF-16BE"},
    {{utf16_big, with_mark}, U"UTF16BE-BOM"},
    {{utf16_big, with_mark}, U"UTF16BE"},
    {{utf32_little, bare}, U"UTF-32LE-NOBOM"},
    {{utf32_little, bare}, U"UTF-32-NOBOM"},
    {{utf32_little, with_mark}, U"UTF-32LE-BOM"},
    {{utf32_little, with_mark}, U"UTF-32LE"},
    {{utf32_little, with_mark}, U"UTF-32-BOM"},
    {{utf32_little, with_mark}, U"UTF-32"},
    {{utf32_big, bare}, U"UTF-32BE-NOBOM"},
    {{utf32_big, with_mark}, U"UTF-32BE-BOM"},
    {{utf32_big, with_mark}, U"UTF-32BE"},
};

// In the order in which marks are tried: that of UTF-32LE begins with that of UTF-16LE.
constexpr struct encoding_row {
    encoding_code code;
    // Marks with zero bytes need the sv suffix. Without it the literal would end at the first
    // zero: the mark of UTF-32LE would become that of UTF-16LE, and that of UTF-32BE would be
    // empty and match any bytes.
    std::string_view mark;
} marks[] = {
    {utf8, "\xEF\xBB\xBF"},     {utf32_little, "\xFF\xFE\0\0"sv}, {utf32_big, "\0\0\xFE\xFF"sv},
    {utf16_little, "\xFF\xFE"}, {utf16_big, "\xFE\xFF"},
};

constexpr code_page_table ascii_page = [] {
    code_page_table page;
    for (char32_t c = 0; c < page.size(); ++c) page[c] = c < 0x80 ? c : invalid_char;
    return page;
}();

// Bytes stand for themselves except from 0x80 to 0x9F, where the 32 characters of from_80 take
// their places. A ? there is a byte without a character, such as 0x81, and becomes invalid_char.
constexpr code_page_table windows_page = [] {
    constexpr std::u32string_view from_80 = U"€?‚ƒ„…†‡ˆ‰Š‹Œ?Ž??‘’“”•–—˜™š›œ?žŸ";
    code_page_table page;
    for (char32_t c = 0; c < page.size(); ++c) page[c] = c;
    std::ranges::replace_copy(from_80, page.begin() + 0x80, U'?', invalid_char);
    return page;
}();

// The answer may refer into the encoding, which must outlive it.
const code_page_table& page_of(const text_encoding& encoding) {
    if (encoding.code == ascii) return ascii_page;
    return encoding.code == windows_1252 ? windows_page : encoding.page;
}

text_encoding tf_set_user_code_page(held numbers) {
    text_encoding encoding{code_page};
    if (numbers->rank() != 1) err_signal(err::rank, why::invalid_file_encoding_definition);
    if (numbers->item_count() != encoding.page.size()) err_signal(err::length, why::invalid_file_encoding_definition);
    // The count has been checked, so each of the 256 places gets a number. -1 is let through for a
    // byte that stands for nothing.
    for (word i = 0; i < encoding.page.size(); ++i) {
        const auto c = whole_item(numbers.get(), i);
        if (!c || *c < -1 || *c > std::int32_t(last_unicode))
            err_signal(err::domain, why::file_encoding_has_invalid_codepoint);
        encoding.page[i] = char32_t(*c);
    }
    // Sorting brings equal numbers together. -1 has become the largest char32_t and sorts behind
    // all characters, so a character given twice is found before a repeated -1, which is allowed.
    code_page_table sorted = encoding.page;
    std::ranges::sort(sorted);
    if (const auto twice = std::ranges::adjacent_find(sorted); twice != sorted.end() && *twice != invalid_char)
        err_signal(err::domain, why::file_encoding_has_duplicate_codepoints);
    return encoding;
}

// UTF-16 and UTF-32, in either order of bytes.
struct unit_form {
    unsigned bytes;
    bool big;

    // Any other code gives four bytes, low byte first. tf_encode_span builds such a form for code
    // pages too, but does not use it.
    explicit unit_form(encoding_code code)
        : bytes(code == utf16_little || code == utf16_big ? 2 : 4), big(code == utf16_big || code == utf32_big) {}

    // With too few bytes left it answers invalid_char and leaves the position alone. The highest
    // byte is taken first: 41 00 in little order is read as 00, then 41, and gives 0x41. The cast
    // keeps bytes from 0x80 on from spreading their sign.
    char32_t take_unit(const char*& at, const char* end) const {
        if (std::size_t(end - at) < bytes) return invalid_char;
        char32_t unit = 0;
        for (unsigned i = 0; i < bytes; ++i) unit = unit << 8 | std::uint8_t(at[big ? i : bytes - 1 - i]);
        at += bytes;
        return unit;
    }

    // Calls visit for each character until it answers false or no character comes; answers the bytes passed.
    template <class Visit> std::size_t each(std::string_view data, Visit visit) const {
        const char* at = data.begin();
        // The position `at` stays at the start of a character while `next` runs ahead, so a
        // character that is cut off, faulty or refused by visit is not counted. In the little
        // order 41 00 3D D8 gives A, then half a pair with nothing behind it, and the answer is 2.
        for (const char* next = at;; at = next) {
            char32_t c = take_unit(next, data.end());
            if (bytes == 2 && is_high_surrogate(c))
                if (const char32_t low = take_unit(next, data.end()); is_low_surrogate(low))
                    c = join_surrogates(c, low);
            if (!is_unicode_scalar(c) || !visit(c)) return at - data.begin();
        }
    }

    void put_unit(char32_t unit, text_buffer& to) const {
        // 0x20AC is shifted by 8 and then 0 in the big order, which gives 20 AC; the little order
        // gives AC 20.
        for (unsigned i = 0; i < bytes; ++i) to.put(char(unit >> 8 * (big ? bytes - 1 - i : i)));
    }

    bool put(char32_t c, text_buffer& to) const {
        if (!is_unicode_scalar(c)) return false;
        // From first_pair on, UTF-16 needs two units, the high one first in either order of bytes:
        // U+1F600 becomes D83D DE00.
        if (bytes == 2 && c >= first_pair) {
            put_unit(high_surrogate_of(c), to);
            c = low_surrogate_of(c);
        }
        put_unit(c, to);
        return true;
    }
};

bool put_from_page(char32_t c, const code_page_table& page, text_buffer& to) {
    // Most text maps to itself and skips the search. The comparison is needed as well as the
    // range: U+0080 is no character of Windows-1252, where byte 0x80 is €. A search without
    // success gives 256, and the answer is false.
    const std::size_t byte = c < page.size() && page[c] == c ? c : std::ranges::find(page, c) - page.begin();
    to.put(char(byte));
    return byte < page.size();
}

// What a guess at the encoding believes to find in text. Bytes have a sign here: those from 0x80 on are negative, and
// count as odd.
constexpr auto is_odd_byte = [](auto b) {
    // Controls are odd except those from \a to \r, which hold tab and the line ends, and escape.
    // The single & and | evaluate every part, without a branch.
    constexpr signed char escape = 0x1B, rubout = 0x7F;
    return ((b < ' ') & ((b < '\a') | (b > '\r')) & (b != escape)) | (b == rubout);
};
bool is_likely_char(char32_t c) {
    // The controls from 0x80 to 0x9F hardly occur in real text, apart from next_line.
    constexpr char32_t after_controls = 0xA0;
    return c < 0x80 ? !is_odd_byte(static_cast<signed char>(c)) : c >= after_controls || c == next_line;
}

bool looks_like_utf8(std::string_view bytes) {
    // Valid form comes first, as the loop decodes without checking. It then jumps from one odd
    // byte to the next and looks at whole characters there; plain ASCII between them costs no
    // decoding.
    if (utf8_names_prefix(bytes) != bytes.size()) return false;
    for (const char* at = bytes.begin(); (at = find_byte(at, bytes.end(), is_odd_byte)) != bytes.end();)
        if (!is_likely_char(utf8_next(at))) return false;
    return true;
}

bool looks_like_windows_1252(std::string_view bytes) {
    return std::ranges::all_of(
        bytes, [](signed char b) { return b < 0 ? windows_page[std::uint8_t(b)] != invalid_char : !is_odd_byte(b); });
}

// Blanks and line ends speak for an encoding; none are counted when anything speaks against it.
std::size_t count_spacing(std::string_view bytes, encoding_code code) {
    std::size_t count = 0;
    // An odd number of bytes in UTF-16 or an unlikely character ends the walk early, and the count
    // is dropped. The bytes 68 00 0A 00 give 1 in the little order and 0 in the big one, where
    // they are 0x6800 and 0x0A00.
    const std::size_t passed = unit_form(code).each(bytes, [&](char32_t c) {
        count += c == ' ' || c == '\r' || c == '\n' || c == next_line;
        return is_likely_char(c);
    });
    return passed == bytes.size() ? count : 0;
}

} // namespace

std::string_view text_encoding::mark() const {
    // The search is not checked for failure: marked may be set only with a code that has a row in
    // marks.
    return marked ? std::ranges::find(marks, code, &encoding_row::code)->mark : "";
}

text_encoding tf_parse_encoding(held value, implied_encoding implied_is) {
    if (value->is_numeric()) return tf_set_user_code_page(value);
    if (implied_is == implied_encoding::allowed) {
        const encoding_form form = op_variant_match_keyword(encoding_name_table, slot{value});
        return {form.code, form.marked};
    }
    require_text_vector(value, why::invalid_file_encoding_type);
    const std::u32string name = pock_to_u32(value.get());
    // Names must match exactly here. Implied is passed over and so ends in the DOMAIN ERROR below.
    for (const auto& [form, known] : encoding_name_table)
        if (known == name && form.code != implied) return {form.code, form.marked};
    err_signal(err::domain, why::invalid_file_encoding_type);
}

held tf_encoding_name(const text_encoding& encoding) {
    for (const auto& [form, name] : encoding_name_table)
        if (form.code == encoding.code && form.marked == encoding.marked) return pock_from_utf8(utf8_from_utf32(name));
    // Only a code page has no name. It goes out as its 256 numbers, in the form that
    // tf_set_user_code_page takes.
    return pock_from_vector(element_type::int32, encoding.page.data(), encoding.page.size());
}

line_ending tf_parse_line_ending(held value) {
    require_numeric_vector(value, why::invalid_line_ending);
    const word count = value->item_count();
    if (count == 0) return line_ending::usual;
    if (count > 2) err_signal(err::length, why::invalid_line_ending);
    // An item that is not a whole number gives an empty optional, which equals none of the codes
    // and ends in DOMAIN ERROR. So does 10 13, as the order counts.
    const auto first = whole_item(value.get(), 0);
    if (count == 2 && first == '\r' && whole_item(value.get(), 1) == '\n') return line_ending::crlf;
    if (count == 1 && first == '\r') return line_ending::cr;
    if (count == 1 && first == '\n') return line_ending::lf;
    if (count == 1 && first == std::int32_t(next_line)) return line_ending::nel;
    err_signal(err::domain, why::invalid_line_ending);
}

held tf_line_ending_vector(line_ending kind) {
    // UTF-16 gives one item for each character, where a line end beyond ASCII has several bytes in
    // UTF-8.
    const std::u16string codes = utf16_from_utf8(line_ending_text(kind));
    return pock_from_vector(element_type::int16, codes.data(), codes.size());
}

void tf_take_mark(std::string_view& bytes, text_encoding& encoding) {
    // Without a mark the code stays as the caller set it; with one the mark wins.
    encoding.marked = false;
    for (const auto& [code, mark] : marks)
        if (bytes.starts_with(mark)) {
            encoding.code = code;
            encoding.marked = true;
            return bytes.remove_prefix(mark.size());
        }
}

// The strictest test comes first, as nearly any bytes without controls pass for Windows-1252. Text
// of ASCII alone leaves nothing to test after find_byte and is UTF-8, and so is what no test
// recognises.
encoding_code tf_detect_encoding(std::string_view bytes) {
    if (looks_like_utf8({find_byte(bytes.begin(), bytes.end(), is_odd_byte), bytes.end()})) return utf8;
    if (looks_like_windows_1252(bytes)) return windows_1252;
    // UTF-32 falls through here: its characters below 0x10000 hold a unit of zero, which
    // is_likely_char refuses, so both counts are 0. Equal counts go to the little order.
    const std::size_t little = count_spacing(bytes, utf16_little), big = count_spacing(bytes, utf16_big);
    if (little != 0 || big != 0) return big > little ? utf16_big : utf16_little;
    for (const encoding_code code : {utf32_little, utf32_big})
        if (count_spacing(bytes, code) != 0) return code;
    return utf8;
}

std::size_t tf_decode_span(std::string_view bytes, const text_encoding& encoding, text_buffer& text) {
    if (encoding.code == utf8) {
        // Less than the full size tells the caller where decoding stopped; the good part before it
        // has already been appended.
        const std::size_t good = utf8_wide_prefix(bytes);
        text.put(bytes.substr(0, good));
        return good;
    }
    if (encoding.is_unicode())
        return unit_form(encoding.code).each(bytes, [&](char32_t c) {
            text.put_char(c);
            return true;
        });
    const code_page_table& page = page_of(encoding);
    std::size_t done = 0;
    for (; done < bytes.size() && page[std::uint8_t(bytes[done])] != invalid_char; ++done)
        text.put_char(page[std::uint8_t(bytes[done])]);
    return done;
}

void tf_encode_span(std::string_view text, const text_encoding& encoding, text_buffer& bytes, std::uint32_t message) {
    if (encoding.code == utf8) return bytes.put(text);
    const unit_form units(encoding.code);
    const code_page_table& page = page_of(encoding);
    // The bytes of characters before a faulty one are already in the buffer when the error is
    // signalled.
    for (const char* at = text.begin(); at != text.end();) {
        const char32_t c = utf8_next(at);
        if (!(encoding.is_unicode() ? units.put(c, bytes) : put_from_page(c, page, bytes)))
            err_signal(err::translation, message);
    }
}

} // namespace zalvor
