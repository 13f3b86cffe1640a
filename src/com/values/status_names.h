// HRESULTs: their names, as LastError and messages have them, and what stands for an exception.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

namespace zalvor {

std::u16string com_hresult_name(std::int32_t status);                        // or its hexadecimal digits
std::optional<std::int32_t> com_hresult_from_name(std::u16string_view name); // in any letter case

// For the catch (...) in functions of ours that other programs call: these throw nothing, and answer this status. An
// interrupt is raised again, for the line of APL that runs meanwhile.
std::int32_t com_status_from_exception();

} // namespace zalvor
