// Every ⎕ name: its kind and code.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

namespace zalvor {

enum class sysname_kind : std::uint8_t { function, variable, niladic, op };
struct sysname_row { const char16_t* name; std::uint16_t code; sysname_kind kind; };   // name without the ⎕

std::span<const sysname_row> sysfn_all_names();
const sysname_row* sysfn_find_name(std::u16string_view name, bool fold_case = false);
std::u16string sysfn_name_by_code(std::uint8_t code, sysname_kind kind);   // with the ⎕; empty when there is none

} // namespace zalvor
