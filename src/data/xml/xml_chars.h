// The characters that XML allows in text and in names.
#pragma once

#include "data/xml/xml.h"

namespace zalvor {

constexpr char xml_kept_entity = 0x1B; // stands for the & of an entity that is not known

bool xml_is_char(char32_t c, const xml_options& options);
std::size_t xml_char_prefix(std::string_view text, const xml_options& options); // bytes up to the first that is none
std::size_t xml_name_prefix(std::string_view text);                             // bytes of the name at its start

// The mode that a value of xml:space asks for; nothing for any other value.
constexpr std::string_view xml_space_attribute = "xml:space";
std::optional<xml_whitespace> xml_space_mode(std::string_view value, const xml_options& options);

} // namespace zalvor
