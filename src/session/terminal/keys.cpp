#include "session/terminal/keys.h"

#include "runtime/text/utf.h"

#include <algorithm>
#include <string_view>
#include <utility>

namespace zalvor {

namespace {

constexpr double rest_of_a_key = 0.1; // seconds; what is still incomplete then was the Esc key, or nonsense
constexpr char escape = 0x1b;
constexpr std::string_view paste_begins = "[200~", paste_ends = "\x1b[201~";

// What follows Esc. Terminals disagree, so several stand for one key.
constexpr struct {
    std::string_view sequence;
    terminal_key what;
} sequences[] = {
    {"[A", terminal_key::up},
    {"OA", terminal_key::up},
    {"[B", terminal_key::down},
    {"OB", terminal_key::down},
    {"[C", terminal_key::right},
    {"OC", terminal_key::right},
    {"[D", terminal_key::left},
    {"OD", terminal_key::left},
    {"[H", terminal_key::home},
    {"OH", terminal_key::home},
    {"[1~", terminal_key::home},
    {"[7~", terminal_key::home},
    {"[F", terminal_key::end},
    {"OF", terminal_key::end},
    {"[4~", terminal_key::end},
    {"[8~", terminal_key::end},
    {"[3~", terminal_key::remove},
    {"[2~", terminal_key::strike_over},
    {"[1;5C", terminal_key::word_right},
    {"[1;5D", terminal_key::word_left},
};

constexpr char control(char letter) { return letter & 0x1f; }

terminal_key control_key(char c) {
    switch (c) {
    case '\r':
    case '\n': return terminal_key::enter;
    case '\t': return terminal_key::tab;
    case '\b':
    case '\x7f': return terminal_key::erase;
    case control('A'): return terminal_key::home;
    case control('B'): return terminal_key::left;
    case control('D'): return terminal_key::remove_or_end;
    case control('E'): return terminal_key::end;
    case control('F'): return terminal_key::right;
    case control('K'): return terminal_key::cut_after;
    case control('L'): return terminal_key::clear_screen;
    case control('N'): return terminal_key::down;
    case control('P'): return terminal_key::up;
    case control('U'): return terminal_key::cut_before;
    case control('W'): return terminal_key::erase_word;
    case control('Y'): return terminal_key::put_back;
    default: return terminal_key::unknown;
    }
}

terminal_key why_nothing_came(stream_status status) {
    switch (status) {
    case stream_status::interrupted: return terminal_key::disturbed;
    case stream_status::late: return terminal_key::late;
    default: return terminal_key::closed;
    }
}

} // namespace

stream_status key_reader::fetch(double seconds) {
    bytes_.erase(0, std::exchange(at_, 0));
    char buffer[4096];
    const stream_answer answer = os_read_stream(standard_input, buffer, sizeof buffer, seconds);
    bytes_.append(buffer, answer.bytes);
    return answer.status;
}

key_press key_reader::next(double seconds) {
    for (;;) {
        if (!more_waits())
            if (const auto status = fetch(seconds); status != stream_status::data) return {why_nothing_came(status)};
        if (const auto pressed = take()) return *pressed;
        if (const auto status = fetch(rest_of_a_key); status != stream_status::data) {
            forget();
            if (status != stream_status::late) return {why_nothing_came(status)};
        }
    }
}

// Nothing when the rest is still to come.
std::optional<key_press> key_reader::take() {
    const char first = bytes_[at_];
    if (first == escape) return take_sequence();
    if ((first >= 0 && first < ' ') || first == '\x7f') {
        ++at_;
        if (first == '\r' && more_waits() && bytes_[at_] == '\n') ++at_;
        return key_press{control_key(first)};
    }
    const char *const start = bytes_.data() + at_, *const end = bytes_.data() + bytes_.size(), *after = start;
    const char32_t c = rt_utf8_decode(after, end);
    constexpr std::ptrdiff_t longest = 4;
    if (c == invalid_char && after == end && end - start < longest) return {};
    at_ = std::size_t((c == invalid_char ? start + 1 : after) - bytes_.data());
    const bool printable = c != invalid_char && (c < 0x7f || c >= 0xa0);
    return key_press{printable ? terminal_key::character : terminal_key::unknown, c};
}

std::optional<key_press> key_reader::take_sequence() {
    const std::string_view rest = std::string_view(bytes_).substr(at_ + 1);
    if (rest.empty()) return {};
    if (rest[0] != '[' && rest[0] != 'O') { // Esc or Alt held with another key
        ++at_;
        if (rest[0] == escape) return key_press{terminal_key::unknown};
        if (!take()) {
            --at_;
            return {};
        }
        return key_press{terminal_key::unknown};
    }
    std::size_t last = 1;
    while (last < rest.size() && rest[last] >= ' ' && rest[last] < '@') ++last;
    if (last == 1 && rest.substr(0, 2) == "[[") ++last; // function keys of the Linux console: one letter more
    if (last >= rest.size()) return {};
    const std::string_view sequence = rest.substr(0, last + 1);
    at_ += 1 + sequence.size();
    if (sequence == paste_begins) return fetch_pasted();
    for (const auto& known : sequences)
        if (known.sequence == sequence) return key_press{known.what};
    return key_press{terminal_key::unknown};
}

// A paste is taken whole, so that nothing of it arrives while its first lines run. Should its end be missing, what came
// counts as typed.
key_press key_reader::fetch_pasted() {
    for (std::size_t searched = at_;;) {
        if (const std::size_t end = bytes_.find(paste_ends, searched); end != bytes_.npos) {
            bytes_.erase(end, paste_ends.size());
            return {terminal_key::unknown};
        }
        const std::size_t waiting = bytes_.size() - at_;
        if (const auto status = fetch(-1); status != stream_status::data) return {why_nothing_came(status)};
        searched = waiting - std::min(waiting, paste_ends.size());
    }
}

void key_reader::fetch_typed_ahead() {
    while (fetch(0) == stream_status::data) {
    }
}

// While lines are its own business, the terminal keeps a Ctrl+D as a zero.
void key_reader::fetch_echoed() {
    const std::size_t before = bytes_.size() - at_;
    fetch_typed_ahead();
    std::replace(bytes_.begin() + std::ptrdiff_t(before), bytes_.end(), '\0', control('D'));
}

stream_answer key_reader::next_byte(std::uint8_t& byte, double seconds) {
    if (!more_waits())
        if (const auto status = fetch(seconds); status != stream_status::data) return {status, 0};
    byte = std::uint8_t(bytes_[at_++]);
    return {stream_status::data, 1};
}

void key_reader::forget() {
    bytes_.clear();
    at_ = 0;
}

} // namespace zalvor
