/*
 * Turns the bytes from standard input into keystrokes. fetch() appends what arrives to one buffer,
 * and next() has take() consume one key of it; take() answers nothing, and leaves at_ in its
 * place, while a key is incomplete. A paste is rewritten within the same buffer, and pasted_end_
 * marks how far it reaches. Since fetch() drops the consumed bytes, a position in the buffer does
 * not outlast it.
 */
#include "session/terminal/keys.h"

#include "runtime/text/utf.h"
#include "session/text/input_line.h"
#include "session/text/pasted_lines.h"

#include <algorithm>
#include <charconv>
#include <string_view>
#include <utility>

namespace zalvor {

namespace {

constexpr double rest_of_a_key = 0.1; // seconds; what is still incomplete then was the Esc key, or nonsense
constexpr char escape = 0x1b, delete_left = 0x7f, ctrl_d = 4;
constexpr std::string_view paste_begins = "[200~", paste_ends = "\x1b[201~";

// What stands at the end of a sequence, as in CSI A and CSI 1 ; 5 A.
constexpr std::pair<char, key> lettered_keys[] = {
    {'A', key::up},   {'B', key::down}, {'C', key::right}, {'D', key::left}, {'E', key::clear}, {'F', key::end},
    {'H', key::home}, {'P', key::f1},   {'Q', key::f2},    {'R', key::f3},   {'S', key::f4},    {'Z', key::tab}};

// What begins it, as in CSI 3 ~ and CSI 3 ; 2 ~. Terminals disagree, so several stand for one key.
constexpr std::pair<int, key> numbered_keys[] = {
    {1, key::home}, {2, key::insert}, {3, key::del},          {4, key::end}, {5, key::page_up}, {6, key::page_down},
    {7, key::home}, {8, key::end},    {11, key::f1},          {12, key::f2}, {13, key::f3},     {14, key::f4},
    {15, key::f5},  {17, key::f6},    {18, key::f7},          {19, key::f8}, {20, key::f9},     {21, key::f10},
    {23, key::f11}, {24, key::f12},   {29, key::context_menu}};

key find(const auto& keys, auto wanted) {
    const auto found = std::ranges::find(keys, wanted, [](const auto& row) { return row.first; });
    return found == std::end(keys) ? key::none : found->second;
}

// A character that is known with the keys held beside it.
keystroke with_shift(char32_t c, shift_state shift) {
    switch (c) {
    case U'\b':
    case delete_left: return {key::backspace, shift};
    case U'\t': return {key::tab, shift};
    case U'\r': return {key::enter, shift};
    case escape: return {key::escape, shift};
    default: break;
    }
    keystroke pressed{key::none, shift};
    if (c >= U'a' && c <= U'z') pressed.code = key_of(char(c - U'a' + U'A'));
    if ((c >= U'0' && c <= U'9') || (c >= U'A' && c <= U'Z')) pressed.code = key_of(char(c));
    // With Control or Alt held the key is a command, so it carries a code but no character to
    // type.
    if (!shift.control && !shift.alt) pressed.character = c;
    return pressed;
}

keystroke control_key(char c) {
    if (c == '\0') return {key::space, {.control = true}};
    if (c == '\n') return {key::enter};
    if (c == '\b' || c == '\t' || c == '\r' || c == delete_left) return with_shift(char32_t(c), {});
    // Setting the bit of '@' gives back the letter: byte 1 becomes 'A', so it is Ctrl+A.
    return with_shift(char32_t(c | '@'), {.control = true});
}

// CSI n ; m X, where m tells of Shift, Alt and Control.
keystroke key_of_sequence(std::string_view sequence) {
    const char last = sequence.back();
    int numbers[3] = {};
    int count = 0;
    // Starts behind the '[' or 'O' and steps over one separator after each number. CSI 1 ; 5 A
    // gives 1 and 5; a number that is left out stays 0.
    for (const char *at = sequence.data() + 1, *const end = &sequence.back(); at < end && count < 3; ++count) {
        const auto [stop, error] = std::from_chars(at, end, numbers[count]);
        at = stop + 1;
    }
    // The modifier is one more than the sum of 1 for Shift, 2 for Alt and 4 for Control: 5 leaves
    // 4, Control alone. Without a modifier the 0 must not become -1, which would set all three.
    const int held = std::max(numbers[1] - 1, 0);
    const shift_state shift{bool(held & 1), bool(held & 4), bool(held & 2)};
    constexpr int any_character = 27; // CSI 27 ; m ; character ~
    if (last == 'u') return with_shift(char32_t(numbers[0]), shift);
    if (last == '~' && numbers[0] == any_character) return with_shift(char32_t(numbers[2]), shift);
    if (last == '~') return {find(numbered_keys, numbers[0]), shift};
    // Shift+Tab has a sequence of its own, which need not mention Shift, so it is added here.
    if (last == 'Z') return {key::tab, {.shift = true}};
    return {find(lettered_keys, last), shift};
}

// The keys of pasted text, in which terminals end lines as the Enter key does.
std::string typed_as_source(std::string_view pasted) {
    std::u32string text;
    for (const char32_t c : utf32_from_utf8(pasted)) {
        // Makes one line end of CR LF; a CR that stands alone is replaced below.
        if (c == U'\n' && text.ends_with(U'\r')) text.pop_back();
        text += c;
    }
    std::ranges::replace(text, U'\r', U'\n');
    std::string typed;
    for (const auto& line : lines_without_prompts(text, le_blank_prompt().size()))
        typed += utf8_from_utf32(line->text) + '\r';
    // The last line loses its Enter: lines a and b become a, Enter, b, and b stays open for
    // editing.
    typed.pop_back();
    return typed;
}

} // namespace

stream_status key_reader::fetch(double seconds) {
    // Has to come before at_ is reset, as both positions move with the erased bytes: at_ 10 and
    // pasted_end_ 25 become 0 and 15.
    pasted_end_ -= std::min(pasted_end_, at_);
    bytes_.erase(0, std::exchange(at_, 0));
    char buffer[4096];
    const stream_answer answer = os_read_stream(standard_input, buffer, sizeof buffer, seconds);
    bytes_.append(buffer, answer.bytes);
    return answer.status;
}

key_reader::answer key_reader::next(double seconds) {
    for (;;) {
        // The caller's time limit counts only while the buffer is empty; a key that has begun gets
        // the short wait below instead.
        if (!more_waits())
            if (const auto status = fetch(seconds); status != stream_status::data) return {status};
        if (const auto taken = take()) return *taken;
        if (const auto status = fetch(rest_of_a_key); status != stream_status::data) {
            const bool was_escape = std::string_view(bytes_).substr(at_) == std::string_view(&escape, 1);
            // The incomplete bytes go whatever the reason. After a mere delay a lone Esc becomes
            // the Esc key; for anything else the loop waits anew, with the full time.
            forget();
            if (status != stream_status::late) return {status};
            if (was_escape) return {stream_status::data, {key::escape}};
        }
    }
}

std::optional<key_reader::answer> key_reader::take() {
    const char first = bytes_[at_];
    // Where char is signed, bytes from 0x80 on are negative. They belong to UTF-8 characters and
    // must not pass for control characters.
    const bool is_control = (first >= 0 && first < ' ') || first == delete_left;
    // Within a paste only CR acts as a key. A tab is typed, and other control characters, Esc
    // among them, become empty keystrokes, so pasted text starts no sequence.
    if (is_control && first != '\r' && at_ < pasted_end_) {
        ++at_;
        return answer{stream_status::data, {.character = first == '\t' ? U'\t' : 0}};
    }
    if (first == escape) return take_sequence();
    if (is_control) {
        ++at_;
        if (first == '\r' && more_waits() && bytes_[at_] == '\n') ++at_;
        return answer{stream_status::data, control_key(first)};
    }
    const char *const start = bytes_.data() + at_, *const end = bytes_.data() + bytes_.size(), *after = start;
    const char32_t c = rt_utf8_decode(after, end);
    constexpr std::ptrdiff_t longest = 4;
    // An invalid result that used up fewer than four bytes may be the beginning of a longer
    // character, so the rest is awaited. Otherwise one byte is skipped and decoding resumes at the
    // next.
    if (c == invalid_char && after == end && end - start < longest) return {};
    at_ = std::size_t((c == invalid_char ? start + 1 : after) - bytes_.data());
    const bool printable = c != invalid_char && (c < 0x7f || c >= 0xa0);
    return answer{stream_status::data, {.character = printable ? c : 0}};
}

std::optional<key_reader::answer> key_reader::take_sequence() {
    const std::string_view rest = std::string_view(bytes_).substr(at_ + 1);
    if (rest.empty()) return {};
    if (rest[0] != '[' && rest[0] != 'O') { // Alt held with another key, or Esc before one
        ++at_;
        // Of two Esc bytes only the first is consumed, since the second may begin a sequence.
        if (rest[0] == escape) return answer{stream_status::data, {key::escape}};
        std::optional<answer> with_alt = take();
        if (!with_alt) {
            // Puts the Esc back, so that the next attempt sees the whole key again.
            --at_;
            return {};
        }
        keystroke& pressed = with_alt->pressed;
        // Finds the key code of the character, 'X' for x, before the character is cleared so that
        // it isn't typed.
        if (pressed.character != 0) pressed = with_shift(pressed.character, {});
        pressed.character = 0;
        pressed.shift.alt = true;
        return with_alt;
    }
    std::size_t last = 1;
    while (last < rest.size() && rest[last] >= ' ' && rest[last] < '@') ++last;
    // The second '[' would otherwise count as the final byte, and the letter behind it would be
    // typed.
    const bool is_console_key = last == 1 && rest.starts_with("[["); // of Linux: CSI [ A is F1
    if (is_console_key) ++last;
    if (last >= rest.size()) return {};
    const std::string_view sequence = rest.substr(0, last + 1);
    at_ += 1 + sequence.size();
    // The paste itself answers with an empty keystroke; its characters come with the following
    // calls.
    if (sequence == paste_begins) return answer{fetch_pasted()};
    if (is_console_key) return answer{stream_status::data, {key(int(key::f1) + sequence.back() - 'A')}};
    return answer{stream_status::data, key_of_sequence(sequence)};
}

// A paste is taken whole, so that nothing of it arrives while its first lines run. Should its end be missing, what came
// counts as typed.
stream_status key_reader::fetch_pasted() {
    for (std::size_t searched = at_;;) {
        if (const std::size_t end = bytes_.find(paste_ends, searched); end != bytes_.npos) {
            const std::string typed = typed_as_source(std::string_view(bytes_).substr(at_, end - at_));
            bytes_.replace(at_, end + paste_ends.size() - at_, typed);
            pasted_end_ = at_ + typed.size();
            return stream_status::data;
        }
        // Counted before fetch(), which moves the waiting bytes to the front. The end mark may be
        // split between two reads, so the search resumes its length before the old end: with 100
        // bytes waiting, at 94.
        const std::size_t waiting = bytes_.size() - at_;
        if (const auto status = fetch(-1); status != stream_status::data) return status;
        searched = waiting - std::min(waiting, paste_ends.size());
    }
}

void key_reader::fetch_typed_ahead() {
    while (fetch(0) == stream_status::data) {
    }
}

// While lines are its own business, the terminal keeps a Ctrl+D as a zero.
void key_reader::fetch_echoed() {
    // After fetch() has dropped the consumed bytes, the new ones begin at this index, and only
    // their zeros are changed.
    const std::size_t before = bytes_.size() - at_;
    fetch_typed_ahead();
    std::replace(bytes_.begin() + std::ptrdiff_t(before), bytes_.end(), '\0', ctrl_d);
}

stream_answer key_reader::next_byte(std::uint8_t& byte, double seconds) {
    if (!more_waits())
        if (const auto status = fetch(seconds); status != stream_status::data) return {status, 0};
    // Takes from the same buffer as the keys, so bytes that were fetched ahead are not lost to
    // this reader.
    byte = std::uint8_t(bytes_[at_++]);
    return {stream_status::data, 1};
}

key_reader& io_terminal_keys() {
    static key_reader keys;
    return keys;
}

// at_ may already be past the paste, and must not go back. What was typed behind the paste stays.
void key_reader::forget_pasted() { at_ = std::max(at_, pasted_end_); }

void key_reader::forget() {
    bytes_.clear();
    at_ = pasted_end_ = 0;
}

} // namespace zalvor
