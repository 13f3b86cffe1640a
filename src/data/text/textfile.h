// Whole text files, read and written in any encoding; ⎕NGET and ⎕NPUT.
#pragma once

#include "codes/action.h"
#include "data/text/encodings.h"

#include <functional>
#include <optional>
#include <string>

namespace zalvor {

std::u32string tf_file_name(held value); // of an argument; the errors of a name that cannot be one

// For /dev/stdout, /dev/stderr and their other names: the descriptor that is open already. If it leads to a file, one
// that is opened anew by the name would write over what the session writes there.
std::optional<int> tf_standard_stream(std::u32string_view name);

// Of the bytes of a file. Those that older workspaces keep have 0 in `mixed`.
struct text_checksum {
    std::uint32_t shown = 0; // the exclusive or of its 32-bit words, which programs know
    std::uint32_t mixed = 0; // also tells apart what has the same words elsewhere, or the same change in two of them

    bool is_same(const text_checksum& other) const {
        return shown == other.shown && (mixed == other.mixed || mixed == 0 || other.mixed == 0);
    }
};

// What reading found out. The checksum is that which writing the same bytes gives.
struct text_facts {
    text_encoding encoding;
    line_ending first_ending = line_ending::none; // of CR, LF, CR LF and NEL
    text_checksum checksum{};
    std::int64_t written = 0; // milliseconds since 1970
};

// A mark in the bytes beats the encoding that is asked for. One text has an LF behind every line.
enum class text_content { one_text, lines };
text_facts tf_read_text(std::u32string_view name, text_content form, const text_encoding& asked, slot& content);
text_facts tf_read_text(std::string_view bytes, text_content form, const text_encoding& asked, slot& content);
text_facts tf_read_utf8(std::u32string_view name, const text_encoding& asked, text_buffer& text); // as one text
text_facts tf_read_utf8(std::string_view bytes, const text_encoding& asked, text_buffer& text);

enum class write_mode { create, overwrite, append };
enum class translated_breaks { none, line_feeds, all }; // which become the line ending

struct file_style {
    text_encoding encoding{encoding_code::utf8};
    line_ending ending = line_ending::usual;
    translated_breaks breaks = translated_breaks::line_feeds;
};

struct text_written {
    std::uint64_t bytes;
    text_checksum checksum{};
};

// The content is a text or a vector of lines. No file is touched before all of it has been encoded.
text_written tf_write_text(std::u32string_view name, held content, write_mode mode, const file_style& style);
// Writes line(0) to line(count - 1), of which there is at least one, in place of what is in the file. Old lines keep
// their own ends, unless all breaks are translated. If the old last line had none, the new one gets none either, unless
// it is empty.
text_written tf_replace_lines(std::u32string_view name, std::size_t count,
                              const std::function<std::u32string_view(std::size_t)>& line, const file_style& style);
text_written tf_write_utf8(std::u32string_view name, std::string_view text, write_mode mode,
                           const text_encoding& encoding);

// Into a pipe, a terminal or a device, which may take their time. The result is the number of bytes, if one is
// expected.
action tf_write_into_stream(std::u32string_view name, std::string_view text, const text_encoding& encoding);
action tf_give_bytes_written(std::uint64_t bytes);

// Nothing: it cannot be read.
std::optional<text_checksum> tf_file_checksum(std::u32string_view name);
std::optional<std::string> tf_file_bytes(std::u32string_view name);

action sysfn_nget();
action sysfn_nput();

} // namespace zalvor
