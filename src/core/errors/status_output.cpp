/*
 * Brings status messages to their place. The functions that write lines drop a message whose
 * category is switched off, and end in ide_status_append, which filters nothing. There a capture
 * hook takes all text; otherwise the Status window is offered it, and then it goes to the
 * session's output or to standard error, depending on the echo level.
 */
#include "core/errors/status_output.h"

#include "codes/err.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "runtime/settings/settings.h"
#include "runtime/text/stream_encodings.h"
#include "runtime/text/utf.h"
#include "session/io.h"

namespace zalvor {

namespace {

std::int32_t ide_status_echo_level = 0;

} // namespace

void (*ide_status_capture_hook)(std::u16string_view, std::uint32_t) = nullptr;

bool ide_status_category_enabled(std::uint32_t category) {
    using namespace status_category;
    // The setting is read at the first call and then kept, so a later change has no effect while
    // the program runs. Without a setting, detail is left out.
    static const std::uint32_t ide_status_flags = cfg_get_int("StatusFlags", information | error | warning);
    return ide_status_flags & category;
}

void ide_status_append(std::u16string_view text, std::uint32_t category) {
    if (ide_status_capture_hook) return ide_status_capture_hook(text, category);
    // The window is asked before the echo level is looked at, so with an echo the text can appear
    // in both.
    const bool is_shown = ide_status_shown_hook && ide_status_shown_hook(text, category);
    if (ide_status_echo_level != 0) return io_write(text);
    if (is_shown && !(category & status_category::echoed)) return;
    io_flush();
    std::string bytes;
    rt_stdio_append(standard_error, bytes, utf32_from_utf16(text));
    os_write_stream(standard_error, bytes.data(), bytes.size());
}

void ide_status_write_line(std::u16string_view text, std::uint32_t category) {
    ide_status_write_indented(0, text, category);
}

void ide_status_write_indented(unsigned levels, std::u16string_view text, std::uint32_t category) {
    if (ide_status_category_enabled(category))
        ide_status_append(std::u16string(levels, u'\t').append(text) + u'\n', category);
}

void ide_status_vprintf(std::u16string_view format, std::uint32_t category, std::span<const text_arg> arguments) {
    // A text of 8192 units or more is replaced as a whole, not cut short; one of 8191 still
    // passes.
    constexpr std::size_t too_long = 8192;
    const std::u16string text = rt_vqprintf(format, arguments);
    ide_status_write_line(
        text.size() < too_long ? text : u"There was an error while attempting to display the [status] message\n",
        category);
}

action ide_status_echo_ibeam() {
    const std::int32_t level = pock_require_numeric_singleton(reg.right.value, INT32_MIN, INT32_MAX, 0);
    // The answer is the level that was in force before, with which a caller can restore it.
    return give(pock_from_int(std::exchange(ide_status_echo_level, level)));
}

action ibeam_status_text() {
    constexpr std::size_t longest = 512;
    // An argument that is not character is passed over without an error. The text is cut while it
    // is UTF-32, so the cut can't split a surrogate pair.
    if (reg.right->is_character() && ide_status_category_enabled(status_category::information))
        ide_status_append(utf16_from_utf32(pock_to_u32(reg.right.get()).substr(0, longest)),
                          status_category::information);
    return action::act_none;
}

} // namespace zalvor
