#include "session/keys/key_queue.h"

#include <deque>

namespace zalvor {

namespace {

std::deque<queued_key> waiting;

void push(queued_key pressed) { waiting.push_back(pressed); }
void tell() {
    if (evt_keys_came) evt_keys_came();
}

} // namespace

void evt_push_input_key(key_code code) {
    push({code});
    tell();
}

void evt_push_char_key(char32_t c) {
    if (c < U' ') return;
    push({key_code(c), true});
    tell();
}

void evt_push_text(std::u32string_view text) {
    for (const char32_t c : text) {
        if (c == U'\n') push({keycmd::enter});
        if (c >= U' ') push({key_code(c), true});
    }
    tell();
}

std::optional<queued_key> evt_peek_key() { return waiting.empty() ? std::nullopt : std::optional(waiting.front()); }

std::optional<queued_key> evt_read_key() {
    const std::optional<queued_key> first = evt_peek_key();
    if (first) waiting.pop_front();
    return first;
}

std::u32string evt_text_typed_ahead() {
    constexpr std::u32string_view end_of_line = U"⏎ ";
    std::u32string text;
    for (const queued_key& pressed : waiting) {
        if (pressed.code >= key_code(U' ') && pressed.code != keycmd::no_key) text += char32_t(pressed.code);
        if (pressed.code == keycmd::enter) text += end_of_line;
        if (pressed.code == keycmd::destructive_backspace && !text.empty() && !text.ends_with(end_of_line))
            text.pop_back();
    }
    return text;
}

void evt_clear_keys() { waiting.clear(); }

} // namespace zalvor
