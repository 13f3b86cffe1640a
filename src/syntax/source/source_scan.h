// Cuts a line of source into tokens without a workspace: it enters no name, allocates nothing and takes any text.
// Colours, completion and the editor stand on it, so it must see what the tokeniser sees (syntax/scan.h).
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

namespace zalvor {

enum class scan_token_kind : std::uint8_t {
    none,
    comment,
    unclosed_text,
    blanks,
    text,
    number,
    label,
    name,
    space,     // # and ##
    bad_space, // ### and longer
    special_name,
    bad_special_name,
    niladic_system_name,
    system_function,
    system_variable,
    bad_system_name,
    keyword, // also ∇, and the braces and guards of direct functions
    bad_keyword,
    dot,
    symbol,
    error,
    function_name,
    direct_function_name,
    idiom, // follows its last token
    system_operator,
    separator,
    label_colon,
};

// What a token's `value` says of a number, for idioms such as ⌊0.5+ and 0=⍴. Of a keyword it is the code, of a ⎕ name
// the low byte of its code.
namespace scan_value {
enum code : std::uint8_t { other, minus_one, zero, half, one };
}

struct scan_token {
    scan_token_kind kind;
    std::size_t start, length;
    unsigned value = 0;

    std::size_t end() const { return start + length; }
};

struct scan_state {
    std::u32string_view text;
    std::size_t position = 0;

    // The count after a ) or ] that closes nothing.
    static constexpr std::uint16_t too_many_closed = 512;
    std::uint16_t braces = 0, parentheses = 0, brackets = 0; // open ones

    bool label_pending = false;                       // the line begins with a label
    bool label_seen = false;                          // its colon comes next
    bool plain_braces = false;                        // they are symbols, as in a header
    scan_token_kind previous = scan_token_kind::none; // but for blanks

    explicit scan_state(std::u32string_view text) : text(text) {}
    bool at_end() const { return position == text.size(); }
    char32_t peek(std::size_t ahead = 0) const { return position + ahead < text.size() ? text[position + ahead] : 0; }
    std::u32string_view rest() const { return text.substr(position); }
};

// May change the state with which scanning goes on.
using scan_token_callback = std::function<void(const scan_token&, scan_state&)>;

void scan_line(scan_state& state, const scan_token_callback& callback); // from its position to the end
// The same step by step: first scan_line_start, which looks for a label, then scan_step until at_end().
void scan_line_start(scan_state& state);
scan_token scan_step(scan_state& state);

// Keywords, ⎕ names and commands are the same in either case of a to z.
constexpr char32_t scan_upper_case(char32_t c) { return c >= U'a' && c <= U'z' ? c - (U'a' - U'A') : c; }
std::u32string scan_upper_case(std::u32string_view word);

} // namespace zalvor
