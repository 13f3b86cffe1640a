#include "com/values/status_names.h"

#include "runtime/text/text.h"
#include "runtime/text/utf.h"

#include <cstdio>

namespace zalvor {

namespace {

constexpr struct {
    std::u16string_view name;
    std::uint32_t status;
} names[] = {
#define STATUS(name, status) {u"" #name, status},
#include "com/values/status_names.inc"
#undef STATUS
};

} // namespace

std::u16string com_hresult_name(std::int32_t status) {
    for (const auto& row : names)
        if (row.status == std::uint32_t(status)) return std::u16string(row.name);
    char digits[sizeof "FFFFFFFF"];
    std::snprintf(digits, sizeof digits, "%X", std::uint32_t(status));
    return utf16_from_utf8(digits);
}

std::optional<std::int32_t> com_hresult_from_name(std::u16string_view name) {
    for (const auto& row : names)
        if (rt_wcsicmp(row.name, name) == 0) return std::int32_t(row.status);
    return {};
}

} // namespace zalvor
