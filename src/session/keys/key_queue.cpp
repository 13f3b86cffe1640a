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

void evt_clear_keys() { waiting.clear(); }

} // namespace zalvor
