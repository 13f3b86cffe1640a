// The rows of a document, made as the parser meets its items. Texts come as they are written, references replaced;
// line ends and white space are settled here.
#pragma once

#include "data/xml/xml.h"

#include <deque>
#include <unordered_map>

namespace zalvor {

class xml_rows {
  public:
    xml_rows(const xml_options& options, std::size_t expected);

    struct open_element {
        std::string_view name;
        xml_whitespace mode;
        word row;
    };
    const std::vector<open_element>& open() const { return open_; }
    xml_whitespace mode() const { return open_.empty() ? options_.whitespace : open_.back().mode; }

    text_buffer data; // the character data since the last item

    void add_attribute(std::string_view name, std::string_view value); // of the element that opens next
    void open_element_row(std::string_view name, xml_whitespace mode); // the name must stay where it is
    void close_element();
    void add_markup(std::string_view text, std::uint8_t type); // type: xml_type::comment, for example
    held finish();

  private:
    struct row {
        std::int32_t level, tag;
        std::uint8_t type;
    };

    std::string_view folded(std::string_view text, bool squeeze_blanks);
    std::string_view take_data(bool before_tag);
    void add_text_row(std::string_view text);
    void xml_new_row(std::string_view tag, std::uint8_t type, held text);
    std::int32_t tag_number(std::string_view tag);
    held matrix();
    held inverted();

    const xml_options& options_;
    std::vector<open_element> open_;
    std::vector<row> rows_;
    std::unordered_map<std::string_view, std::int32_t> tag_numbers_;
    std::deque<std::string> tag_texts_;
    text_buffer folded_;
    temp_entry no_attributes_;
    held_list tags_, texts_, attributes_, pairs_; // pairs_: name, value … of the next element's attributes
};

} // namespace zalvor
