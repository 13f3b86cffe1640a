/*
 * Puts JSON or JSON5 text piece by piece into a buffer that belongs to the caller. Commas, line
 * breaks and indents follow from a depth and one flag, which open(), begin_item() and close()
 * share; so brackets must be paired, and begin_item() must come before each item or member. Short
 * plain strings are copied and tested in one pass, while the others are searched for bytes that
 * may need an escape.
 */
#include "data/json/json_writer.h"

#include "data/json/json_names.h"
#include "data/text/converting.h"
#include "data/text/utf8_text.h"
#include "memory/values/chars.h"

#include <algorithm>

namespace zalvor {

namespace {

constexpr signed char rubout = 0x7F;

bool is_identifier(std::string_view name) {
    if (name.empty() || !json_starts_identifier(utf8_first(name.data()))) return false;
    for (const char* at = name.begin(); at != name.end();)
        if (!json_continues_identifier(utf8_next(at))) return false;
    return true;
}

} // namespace

json_writer::json_writer(text_buffer& to, const json_options& given)
    : out(to), options(given), line_feed_(given.compact ? 0 : line_end_char()) {}

void json_writer::json_newline_indent() {
    // From depth 20 on the indent stays at 40 blanks.
    constexpr std::size_t step = 2, deepest = 20;
    if (options.compact) return;
    out.put_char(line_feed_);
    out.put_blanks(step * std::min(depth_, deepest));
}

void json_writer::open(char bracket) {
    out.put(bracket);
    ++depth_;
    first_item_ = true;
}

// One flag serves all depths: open() sets it for the new bracket, and close() clears it, because
// the bracket around then has an item.
void json_writer::begin_item() {
    if (!std::exchange(first_item_, false)) out.put(',');
    json_newline_indent();
}

void json_writer::close(char bracket, bool trailing_comma) {
    if (!std::exchange(first_item_, false) && trailing_comma && options.json5 && !options.compact) out.put(',');
    --depth_;
    json_newline_indent();
    out.put(bracket);
}

void json_writer::json_write_char(char32_t c) {
    constexpr std::string_view meanings = "\b\t\n\f\r\"'\\", letters = "btnfr\"'\\";
    constexpr char32_t after_controls = 0xA0;
    if (c >= after_controls && c != line_separator && c != paragraph_separator) return out.put_char(c);
    out.put('\\');
    if (const std::size_t known = c < 0x80 ? meanings.find(char(c)) : meanings.npos; known != meanings.npos)
        return out.put(letters[known]);
    if (options.json5 && c == '\v') return out.put('v');
    const bool one_byte = options.json5 && c <= 0xFF;
    out.put(one_byte ? 'x' : 'u');
    for (int digit = one_byte ? 2 : 4; digit-- > 0;) out.put("0123456789ABCDEF"[c >> 4 * digit & 15]);
}

void json_writer::write_escaped(std::string_view text, signed char quote) {
    // Bytes have a sign here: those of a character beyond ASCII are negative, and so less than a blank.
    const auto needs_a_look = [=](auto b) { return (b < ' ') | (b == quote) | (b == '\\') | (b == rubout); };
    for (const char* at = text.begin();; json_write_char(utf8_next(at))) {
        // For a"b the first round puts a, the loop step writes the escaped quote, and the second
        // round puts b and returns.
        const char* const start = std::exchange(at, find_byte(at, text.end(), needs_a_look));
        out.put({start, at});
        if (at == text.end()) return;
    }
}

// Most names and strings are short and have nothing to escape: they are tested as they are copied.
template <class Char> bool json_writer::wrote_as_it_is(const Char* chars, word count) {
    // JSON5 is left out because there the choice of the quote needs a count first.
    constexpr word longest = 32;
    if (count > longest || options.json5) return false;
    char* to = out.room(count + 2);
    *to++ = '"';
    for (const Char c : std::span(chars, count)) {
        // Characters beyond ASCII fail here too, either as large codes or, in a signed type, as
        // negative ones. The copy counts only after end_at(), so the caller can write the string
        // again from its start.
        if (c < ' ' || c >= Char(rubout) || c == '"' || c == '\\') return false;
        *to++ = char(c);
    }
    *to++ = '"';
    out.end_at(to);
    return true;
}

void json_writer::json_write_string(const pocket* text, word first, word count) {
    if (!with_chars(text, [&](const auto* chars, word) { return wrote_as_it_is(chars + first, count); }))
        json_write_string(scratch_.utf8_of(text, first, count));
}

void json_writer::write_member_name(std::u16string_view name) {
    if (wrote_as_it_is(name.data(), name.size())) return write_colon();
    json_write_name(utf8_from_utf32(json_name_from_apl(utf32_from_utf16(name))));
}

void json_writer::json_write_string(std::string_view text) {
    // The quote that needs fewer escapes is taken, and the double one on a tie: a"b becomes 'a"b'
    // in JSON5.
    const char quote = options.json5 && std::ranges::count(text, '"') > std::ranges::count(text, '\'') ? '\'' : '"';
    out.put(quote);
    write_escaped(text, quote);
    out.put(quote);
}

void json_writer::json_write_name(std::string_view name, bool may_be_bare) {
    if (options.json5 && may_be_bare && is_identifier(name))
        out.put(name);
    else
        json_write_string(name);
    write_colon();
}

void json_writer::write_colon() {
    out.put(':');
    if (!options.compact) out.put(' ');
}

const pocket* json_enclosed_text(held value) {
    return value->is_nested() && value->rank() == 0 && is_text_vector(*value->items()) ? value->items()->get()
                                                                                       : nullptr;
}

} // namespace zalvor
