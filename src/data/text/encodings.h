// The encodings of text files: their names, their byte-order marks, and the way from their bytes to UTF-8 and back.
#pragma once

#include "data/text/text_buffer.h"
#include "data/text/utf8_text.h"
#include "memory/regs.h"

#include <array>

namespace zalvor {

enum class encoding_code : std::uint8_t {
    implied, // whoever reads finds it out
    ascii,
    windows_1252,
    utf8,
    utf16_little,
    utf16_big,
    utf32_little,
    utf32_big,
    code_page,
};

using code_page_table = std::array<char32_t, 256>; // invalid_char: the byte stands for nothing

struct text_encoding {
    encoding_code code = encoding_code::implied;
    bool marked = false;    // with a byte-order mark
    code_page_table page{}; // of a code page only

    bool is_unicode() const { return code >= encoding_code::utf8 && code != encoding_code::code_page; }
    std::string_view mark() const; // empty unless it is marked
};

// A name, or the 256 numbers of a code page.
enum class implied_encoding { refused, allowed };
text_encoding tf_parse_encoding(held value, implied_encoding implied = implied_encoding::refused);
held tf_encoding_name(const text_encoding& encoding);

line_ending tf_parse_line_ending(held value);
held tf_line_ending_vector(line_ending kind);

// A mark at the start of the bytes settles the encoding, and is taken off them.
void tf_take_mark(std::string_view& bytes, text_encoding& encoding);
encoding_code tf_detect_encoding(std::string_view bytes); // of bytes without a mark

// Appends the characters up to the first that is none of the encoding, or is cut off; answers how many bytes they were.
std::size_t tf_decode_span(std::string_view bytes, const text_encoding& encoding, text_buffer& text);

// Appends the bytes of the text; TRANSLATION ERROR with the message for a character that the encoding lacks.
void tf_encode_span(std::string_view text, const text_encoding& encoding, text_buffer& bytes, std::uint32_t message);

} // namespace zalvor
