// The words and the layout of JSON text, for the export of values and of the matrix form (json.h). Nothing here
// allocates in the workspace.
#pragma once

#include "data/json/json.h"

namespace zalvor {

class json_writer {
  public:
    json_writer(text_buffer& out, const json_options& options);

    text_buffer& out;
    const json_options& options;

    // {"n":[7]} is written by open('{') begin_item() write_member_name(u"n") open('[') begin_item(), the number, which
    // the caller puts into `out`, close(']') and close('}').
    void open(char bracket);
    void begin_item();
    void close(char bracket, bool trailing_comma = true); // which only formatted JSON5 has

    void json_write_string(std::string_view text);
    void json_write_string(const pocket* text, word first, word count);
    void write_member_name(std::u16string_view apl_name);
    void json_write_name(std::string_view name, bool may_be_bare = true);
    void write_escaped(const pocket* text) {
        write_escaped(scratch_.utf8_of(text, 0, text->item_count()), '"');
    } // without quotes

  private:
    template <class Char> bool wrote_as_it_is(const Char* chars, word count);
    void write_colon();
    void write_escaped(std::string_view text, signed char quote);
    void json_write_char(char32_t c);
    void json_newline_indent();

    const char32_t line_feed_;
    std::size_t depth_ = 0;
    bool first_item_ = true;
    text_buffer scratch_;
};

// The text in an enclosed text, such as ⊂'true'; else null.
const pocket* json_enclosed_text(held value);

void json_export_matrix(held matrix, json_writer& writer);

} // namespace zalvor
