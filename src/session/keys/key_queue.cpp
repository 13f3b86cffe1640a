/*
 * Keeps the waiting keys in one queue, first in, first out. Each entry takes the current counts of
 * interrupts and key presses with it when it is made, and the functions that drop or hold keys
 * compare these later. The functions that push keys call evt_keys_came, if it is set, once the
 * queue is filled.
 */
#include "session/keys/key_queue.h"

#include <algorithm>
#include <deque>

namespace zalvor {

namespace {

std::deque<queued_key> waiting;
unsigned latest_text = 0, text_of_line = 0; // the latter: from which the latest line came that runs

void push(queued_key pressed) { waiting.push_back(std::move(pressed)); }
bool runs_line(const queued_key& key) { return key.code == keycmd::enter || key.code == keycmd::trace; }
void tell() {
    if (evt_keys_came) evt_keys_came();
}

} // namespace

void evt_push_input_key(key_code code, std::u32string text) {
    push({code, false, std::move(text)});
    tell();
}

void evt_push_char_key(char32_t c) {
    if (c < U' ') return;
    push({key_code(c), true});
    tell();
}

void evt_push_text(std::u32string_view text, key_code line_end) {
    ++latest_text;
    while (!text.empty()) {
        // For "ab", a line feed and "cd" this pushes ab, a line end and cd: the last line gets no
        // line end of its own, and an empty line gives a line end alone.
        const std::size_t length = std::min(text.find(U'\n'), text.size());
        if (length != 0) push({keycmd::no_key, true, std::u32string(text.substr(0, length)), latest_text});
        if (length != text.size()) push({.code = line_end, .of_text = latest_text});
        text.remove_prefix(std::min(length + 1, text.size()));
    }
    tell();
}

const queued_key* evt_peek_key() { return waiting.empty() ? nullptr : &waiting.front(); }

std::optional<queued_key> evt_read_key() {
    if (waiting.empty()) return {};
    queued_key first = std::move(waiting.front());
    waiting.pop_front();
    // Remembers the text that the line came by, or 0 for a typed one, for evt_drop_rest_of_text.
    if (runs_line(first)) text_of_line = first.of_text;
    return first;
}

std::u32string evt_text_typed_ahead() {
    constexpr std::u32string_view end_of_line = U"⏎ ";
    constexpr std::size_t widest_row = 1000;
    std::u32string text;
    for (const queued_key& pressed : waiting) {
        if (text.size() > widest_row) break;
        for (const char32_t c : std::u32string_view(pressed.text).substr(0, widest_row))
            text += c == U'\n' ? end_of_line : std::u32string_view(&c, 1);
        if (pressed.code >= key_code(U' ') && pressed.code != keycmd::no_key) text += char32_t(pressed.code);
        if (pressed.code == keycmd::enter) text += end_of_line;
        // Takes back a character of the same line only: a, b, Backspace, Enter, Backspace shows as
        // a⏎ and a blank.
        if (pressed.code == keycmd::destructive_backspace && !text.empty() && !text.ends_with(end_of_line))
            text.pop_back();
    }
    return text;
}

void evt_clear_keys() { waiting.clear(); }
void evt_drop_interrupted_keys() {
    std::erase_if(waiting, [](const queued_key& key) { return key.interrupts != rt_interrupts; });
}

void evt_drop_rest_of_text() {
    // Typed keys carry 0 as well, and would all be dropped.
    if (text_of_line == 0) return;
    std::erase_if(waiting, [](const queued_key& key) { return key.of_text == text_of_line; });
}

void evt_hold_typed_lines(unsigned presses) {
    const auto is_new = [presses](const queued_key& key) { return key.presses > presses && runs_line(key); };
    if (!waiting.empty() && is_new(waiting.back())) waiting.pop_back(); // or an empty line would stand at the end
    // If all were typed since, a, Enter, b, Enter has now become a, insert_line, b. An Enter from
    // before keeps its code and still runs its line.
    for (queued_key& key : waiting)
        if (is_new(key)) key.code = keycmd::insert_line;
}

} // namespace zalvor
