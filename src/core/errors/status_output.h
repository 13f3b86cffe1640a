// Messages of the system about itself: faults of a script, a callback that cannot be found. Without a Status window
// they go to standard error.
#pragma once

#include "codes/action.h"
#include "runtime/text/text.h"

namespace zalvor {

// What kind of message it is. The setting StatusFlags says which kinds are shown; programs give these numbers to
// AddText, and remote editors get them with the text. With `echoed` it goes to standard error even if a window shows
// it. never_forwarded has no effect.
namespace status_category {
enum : std::uint32_t { information = 1, error = 2, warning = 4, detail = 8, never_forwarded = 16, echoed = 32 };
}

bool ide_status_category_enabled(std::uint32_t category);
void ide_status_append(std::u16string_view text, std::uint32_t category); // as it is, whatever StatusFlags says
void ide_status_write_line(std::u16string_view text, std::uint32_t category);
void ide_status_write_indented(unsigned levels, std::u16string_view text, std::uint32_t category);
void ide_status_vprintf(std::u16string_view format, std::uint32_t category, std::span<const text_arg> arguments);

template <std::uint32_t Category = status_category::error, class... Argument>
void ide_status_printf(std::u16string_view format, const Argument&... arguments) {
    const std::initializer_list<text_arg> list{text_arg(arguments)...};
    ide_status_vprintf(format, Category, list);
}

// The Status window's. False: it is closed, and the text takes the usual way.
inline bool (*ide_status_shown_hook)(std::u16string_view text, std::uint32_t category) = nullptr;

// While it is set, it gets all text instead.
extern void (*ide_status_capture_hook)(std::u16string_view text, std::uint32_t category);

action ide_status_echo_ibeam(); // 2107⌶1: from now on into the session's output, not to standard error
action ibeam_status_text();     // 2108⌶'text' shows it as information

} // namespace zalvor
