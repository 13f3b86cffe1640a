/*
 * Hands each clipboard, selection and drag request to the backend through one helper, ask, which
 * holds the only test for a missing Qt. Callers therefore need no check of their own: they get an
 * empty result, and setters do nothing.
 */
#include "platform/windows/desktop/clipboard.h"

#include "platform/windows/window_record.h"

namespace zalvor {

namespace {

// The first question loads Qt. Without Qt, or once its display has gone, the answer is empty.
template <class R, class... Wanted, class... Given> R ask(R (backend::*question)(Wanted...), const Given&... given) {
    // the_backend() must be asked first, as it does the loading; loaded_backend() then tells
    // whether it can still be used.
    backend* const qt = the_backend() ? loaded_backend() : nullptr;
    // R() is valid for void too, so one template serves setters and questions.
    return qt ? (qt->*question)(given...) : R();
}

} // namespace

void os_set_clipboard(const clipboard_contents& contents) { ask(&backend::set_clipboard, contents); }
std::optional<std::u32string> os_clipboard_text() { return ask(&backend::clipboard_text); }
image os_clipboard_picture() { return ask(&backend::clipboard_picture); }
std::optional<std::string> os_clipboard_bytes(const std::string& type) { return ask(&backend::clipboard_bytes, type); }
std::vector<std::string> os_clipboard_types() { return ask(&backend::clipboard_types); }
void os_set_selected_text(std::u32string_view text) { ask(&backend::set_selected_text, text); }
std::u32string os_selected_text() { return ask(&backend::selected_text); }
void os_drag_text(std::u32string_view text) { ask(&backend::drag_text, text); }
void os_watch_clipboard(window_id observer) { ask(&backend::watch_clipboard, observer); }

} // namespace zalvor
