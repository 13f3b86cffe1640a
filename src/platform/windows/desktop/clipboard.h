// The clipboard. Other programs can fetch what we put there only while we take messages. Without a display it is the
// process's own, and without Qt it stays empty.
#pragma once

#include "platform/windows/drawing/bitmap.h"
#include "platform/windows/message.h"

#include <algorithm>
#include <map>
#include <optional>

namespace zalvor {

// One thing in as many forms as it has.
struct clipboard_contents {
    std::optional<std::u32string> text = {}; // lines end in a line feed
    image picture = {};
    std::map<std::string, std::string> others = {}; // bytes, by media type
};
void os_set_clipboard(const clipboard_contents& contents);

// A form that the log and the editors add to what they copy: numbers in that text are as APL writes them.
constexpr const char* apl_text_type = "application/x-apl-text";

std::optional<std::u32string> os_clipboard_text();
inline std::u32string os_in_one_line(std::u32string text) { // as a field of one line takes it
    text.erase(text.find_last_not_of(U"\r\n") + 1);
    std::erase(text, U'\r');
    std::ranges::replace(text, U'\n', U' ');
    return text;
}
image os_clipboard_picture();
std::optional<std::string> os_clipboard_bytes(const std::string& media_type);
std::vector<std::string> os_clipboard_types();

// The text that is selected somewhere on the desktop: the middle button pastes it.
void os_set_selected_text(std::u32string_view text);
std::u32string os_selected_text();

// While a mouse button is held: the user goes on dragging the text, into whatever program he likes. Returns when he has
// let go; all our windows stand still meanwhile.
void os_drag_text(std::u32string_view text);

struct clipboard_changed {};                 // by us, or by another program
void os_watch_clipboard(window_id observer); // it is posted that message for as long as it lives

} // namespace zalvor
