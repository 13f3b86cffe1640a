// ⎕XML: XML text, and the array that has a row for each of its items: level, tag, data, attributes and type. The
// inverted form has a vector for each column, and in the place of the tags their indices and the distinct tags.
#pragma once

#include "codes/action.h"
#include "data/text/converting.h"
#include "data/text/text_buffer.h"

namespace zalvor {

enum class xml_whitespace { preserve, strip, trim };

struct xml_options {
    xml_whitespace whitespace = xml_whitespace::strip;
    bool keep_markup = false;           // comments, declarations and processing instructions
    bool keep_unknown_entities = false; // with an escape character for their &
    bool inverted = false;
    char32_t line_end = line_end_char();

    bool is_white(char32_t c) const { return c == ' ' || c == '\t' || c == '\n' || c == '\r' || c == line_end; }
    auto white() const {
        return [this](char32_t c) { return is_white(c); };
    }
};

namespace xml_column {
enum : unsigned { level, tag, data, attributes, type, count };
}
namespace xml_inverted {
enum : unsigned { levels, tag_indices, tags, data, attributes, types, count };
}
namespace xml_type { // of an element: what it holds, too
enum : std::uint8_t { element = 1, children = 2, text = 4, declaration = 8, comment = 16, instruction = 32 };
}

held xml_parse(std::string_view utf8, const xml_options& options); // the text must not lie in the workspace
void xml_write_array(held array, const xml_options& options, text_buffer& utf8);

action sysfn_xml();

} // namespace zalvor
