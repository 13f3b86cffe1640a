// Names of members. One that is no APL name gets a ⍙ in front, and its other characters become ⍙, a number, and ⍙.
#pragma once

#include <string>
#include <string_view>

namespace zalvor {

std::u32string json_name_to_apl(std::u32string_view name);
std::u32string json_name_from_apl(std::u32string_view name); // what json_name_to_apl cannot have made stays as it is
constexpr char16_t json_name_mark = u'⍙';

// JSON5 takes such names without quotes.
bool json_starts_identifier(char32_t c);
bool json_continues_identifier(char32_t c);

} // namespace zalvor
