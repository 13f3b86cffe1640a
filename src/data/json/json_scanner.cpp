/*
 * Reads JSON or JSON5 text from front to back and hands out its tokens, while the caller decides
 * which one to ask for. at_ is the place reached, and end_ is where the valid UTF-8 stops, so bad
 * bytes behave like an end until an error is reported. Strings and names come as views: into the
 * input if they have no escapes, and otherwise into unescaped_, which the next string with an
 * escape overwrites. Errors are signalled and do not return.
 */
#include "data/json/json_scanner.h"

#include "codes/messages/text_messages.h"
#include "data/json/json_names.h"
#include "runtime/text/text.h"
#include "runtime/text/unicode.h"

#include <charconv>

namespace zalvor {

namespace {

constexpr std::ptrdiff_t longest_number = 1023;

bool ends_line(char32_t c) { return c == '\n' || c == '\r' || c == line_separator || c == paragraph_separator; }

bool is_json5_space(char32_t c) {
    constexpr char32_t byte_order_mark = 0xFEFF;
    return c == '\t' || c == '\v' || c == '\f' || c == ' ' || ends_line(c) ||
           (c >= 0x80 && (c == byte_order_mark || uc_general_category(c) == uc_category::Zs));
}

} // namespace

json_scanner::json_scanner(std::string_view bytes, bool json5)
    : bytes_(bytes), at_(bytes.begin()), end_(at_ + utf8_unicode_prefix(bytes)), json5_(json5) {}

// If bytes follow end_, the true cause is an invalid character, whatever the caller found. At the
// real end the place moves back to the last character. The offset counts characters from 0, so [1
// without its bracket fails at offset 1.
void json_scanner::fail_at(const char* place, std::uint32_t message) const {
    if (place == end_ && end_ != bytes_.end())
        message = why::json_import_invalid_character;
    else if (place == end_ && place != bytes_.begin())
        place = utf8_before(place);
    err_signal(err::domain, message, rt_qprintf(u" at offset %lu", utf8_length({bytes_.begin(), place})));
}

void json_scanner::fail(std::uint32_t message) const { fail_at(at_, message); }
void json_scanner::fail_behind(std::uint32_t message) const { fail_at(utf8_before(at_), message); }
void json_scanner::fail_or_end(std::uint32_t message) const {
    fail(at_ == end_ ? why::json_import_unexpected_end_of_input : message);
}

void json_scanner::finish() {
    skip_space();
    // The comparison is with the end of the bytes and not with end_, so invalid bytes behind the
    // value fail as well.
    if (at_ != bytes_.end()) fail(why::json_import_end_of_input_expected);
}

void json_scanner::skip_space() {
    if (!json5_) {
        at_ = find_byte(at_, end_, [](auto b) { return (b != ' ') & (b != '\n') & (b != '\r') & (b != '\t'); });
        return;
    }
    while (at_ != end_)
        if (is_json5_space(utf8_first(at_)))
            utf8_next(at_);
        else if (!skip_comment())
            return;
}

// Returns false if no comment begins here. A line comment may also end with the text, but a block
// comment must be closed.
bool json_scanner::skip_comment() {
    const std::string_view rest(at_, end_);
    if (rest.starts_with("//")) {
        while (at_ != end_ && !ends_line(utf8_next(at_))) {
        }
        return true;
    }
    if (!rest.starts_with("/*")) return false;
    const std::size_t close = rest.find("*/", 2);
    if (close == rest.npos) fail_at(end_, why::json_import_unexpected_end_of_input);
    at_ += close + 2;
    return true;
}

void json_scanner::literal(std::string_view spelling) {
    for (const char c : spelling)
        if (!take(c)) fail_or_end(why::json_import_invalid_character);
}

bool json_scanner::digits() {
    const char* const start = at_;
    const char* at = start;
    while (at != end_ && is_decimal_digit(*at)) ++at;
    return (at_ = at) != start;
}

// The caller has taken the 0x, which from_chars does not accept. 0x1F gives 31.
double json_scanner::hexadecimal() {
    const char* const start = at_;
    while (hex_digit_value(peek()) != no_digit) ++at_;
    if (at_ == start || at_ - start > longest_number) fail(why::json_import_invalid_number);
    double x = 0;
    if (std::from_chars(start, at_, x, std::chars_format::hex).ec != std::errc{})
        fail(why::json_import_number_out_of_range);
    return x;
}

// The grammar is checked by hand, and from_chars then converts what was passed over. It starts
// behind the sign, because it takes no plus.
std::variant<double, std::string_view> json_scanner::number() {
    constexpr auto invalid = why::json_import_invalid_number;
    const char* const first = at_;
    const bool negative = take('-');
    if (json5_) {
        if (!negative) take('+');
        if (peek() == 'I') {
            literal("Infinity");
            return negative ? "-Infinity" : "Infinity";
        }
        if (peek() == 'N') {
            literal("NaN");
            return "NaN";
        }
    }
    const char* const start = at_;
    const bool zero = take('0');
    if (zero && json5_ && (take('x') || take('X'))) return negative ? 0 - hexadecimal() : hexadecimal();
    // A zero must be the whole integer part, so 01 is refused.
    if (zero && is_decimal_digit(peek())) fail(invalid);
    const bool whole = zero || digits();
    // JSON5 lets a number begin with its point, as in .5. If nothing at all was taken, the message
    // is about the character and not about a number.
    if (!whole && !(json5_ && peek() == '.'))
        at_ == first ? fail_or_end(why::json_import_invalid_character) : fail(invalid);
    // Digits must follow the point, except that JSON5 takes 5. but not a point alone.
    if (take('.') && !digits() && !(json5_ && whole)) fail(invalid);
    if (take('e') || take('E')) {
        if (!take('-')) take('+');
        if (!digits()) fail(invalid);
    }
    if (at_ - first > longest_number) fail(invalid);
    double x = 0;
    if (std::from_chars(start, at_, x).ec != std::errc{}) fail(why::json_import_number_out_of_range);
    // Subtracting from 0 turns -0 into plain 0, where a minus sign would give a negative zero.
    return negative ? 0 - x : x;
}

std::string_view json_scanner::string() { return quoted(why::json_import_invalid_string); }

std::string_view json_scanner::name() {
    // The test for the end comes first, as utf8_first needs a character to read.
    if (peek_after_space() == end_of_text || !json5_ || !json_starts_identifier(utf8_first(at_)))
        return quoted(why::json_import_invalid_name);
    const char* const start = at_;
    while (at_ != end_ && json_continues_identifier(utf8_first(at_))) utf8_next(at_);
    return {start, at_};
}

std::string_view json_scanner::quoted(std::uint32_t message) {
    const auto quote = static_cast<signed char>(peek());
    if (!take('"') && !(json5_ && take('\''))) fail_or_end(message);
    const auto run = [&] {
        const char* const start = at_;
        // The bytes of longer UTF-8 characters are negative here, so b >= 0 keeps them from
        // counting as control characters. The quote is a signed char for the same comparison.
        at_ = find_byte(at_, end_, [=](auto b) { return (b == quote) | (b == '\\') | ((b >= 0) & (b < ' ')); });
        return std::string_view(start, at_);
    };
    const std::string_view plain = run();
    if (take(quote)) return plain;
    unescaped_.clear();
    // Runs of plain text and escapes take turns until the quote that began the string. If a run
    // stops at neither a quote nor a backslash, it met a control character or the end.
    for (unescaped_.put(plain); !take(quote); unescaped_.put(run())) {
        if (!take('\\')) fail_or_end(message);
        escape(message);
    }
    return unescaped_.view();
}

void json_scanner::escape(std::uint32_t message) {
    constexpr std::string_view letters = "\"/\\bfnrt", meanings = "\"/\\\b\f\n\r\t";
    if (at_ == end_) fail_or_end(message);
    // The two texts go in step: the place of a letter in the first is the place of its meaning in
    // the second.
    if (const std::size_t known = letters.find(*at_); known != letters.npos) {
        ++at_;
        return unescaped_.put(meanings[known]);
    }
    if (take('u')) return unescaped_.put_char(utf16_escape());
    if (!json5_) fail(message);
    json5_escape(message);
}

// \0 is allowed if no digit follows, and \1 to \9 are refused. A backslash before a line end adds
// nothing, and a carriage return with its line feed counts as one. \x41 gives A, and other
// characters stand for themselves.
void json_scanner::json5_escape(std::uint32_t message) {
    const bool zero = take('0');
    if (is_decimal_digit(peek())) fail(message);
    if (zero) return unescaped_.put('\0');
    const char32_t c = utf8_next(at_);
    if (c == '\r') take('\n');
    if (ends_line(c)) return;
    if (c == 'x') return unescaped_.put_char(hex_digits(2));
    unescaped_.put_char(c == 'v' ? U'\v' : c);
}

char32_t json_scanner::hex_digits(int count) {
    char32_t value = 0;
    for (; count > 0; --count, ++at_) {
        if (hex_digit_value(peek()) == no_digit) fail_or_end(why::json_import_invalid_hexadecimal_digit);
        value = 16 * value + hex_digit_value(peek());
    }
    return value;
}

char32_t json_scanner::utf16_escape() {
    constexpr auto invalid = why::json_import_invalid_utf_16_encoding;
    const char32_t unit = hex_digits(4);
    if (is_low_surrogate(unit)) fail_behind(invalid);
    if (!is_high_surrogate(unit)) return unit;
    if (!take('\\') || !take('u')) fail_or_end(invalid);
    const char32_t low = hex_digits(4);
    if (!is_low_surrogate(low)) fail_behind(invalid);
    return join_surrogates(unit, low);
}

} // namespace zalvor
