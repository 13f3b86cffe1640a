// The names of HRESULTs, as LastError and messages have them.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

namespace zalvor {

std::u16string com_hresult_name(std::int32_t status);                        // or its hexadecimal digits
std::optional<std::int32_t> com_hresult_from_name(std::u16string_view name); // in any letter case

} // namespace zalvor
