// File names as APL code sees them, and as the system does. The system's names are bytes: where they are no UTF-8, and
// where they hold a backslash, APL sees U+DC00 + the byte, so that every name comes back as it was.
#pragma once

#include "runtime/text/code_points.h"

#include <string>
#include <string_view>

namespace zalvor {

constexpr char32_t raw_byte = first_low_surrogate; // no character has these numbers, so bytes that are none may
constexpr bool is_raw_byte(char32_t c) { return c >= raw_byte && c <= raw_byte + 0xFF; }

constexpr std::size_t file_name_limit = 4096; // every name is shorter, as the system has it

std::string nf_system_path(std::u32string_view name); // a typed \ becomes /
std::u32string nf_apl_name(std::string_view path);

// Other text that names of files may stand in, such as a command or an argument: there a backslash is one.
std::string nf_system_text(std::u32string_view text);
std::u32string nf_apl_text(std::string_view bytes);

bool nf_is_too_long(std::string_view path);
std::u32string nf_without_trailing_blanks(std::u32string name);
std::u16string nf_name_text(std::u32string_view name); // for the %ls of a message

} // namespace zalvor
