#include "com/values/status_names.h"

#include "codes/err.h"
#include "com/component.h"
#include "memory/interrupts.h"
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

std::int32_t com_status_from_exception() {
    const std::uint32_t error = err_from_exception().number;
    if (err_is_interrupt(error)) {
        ws_hand_interrupt_on();
        return ZALVOR_INTERRUPTED;
    }
    if (error == err::internal) return ZALVOR_E_FAIL;
    return error == err::ws_full ? ZALVOR_E_OUTOFMEMORY : ZALVOR_TYPE_MISMATCH;
}

} // namespace zalvor
