// The words of JSON and JSON5 text: white space, literals, numbers and strings. Errors tell the offset.
#pragma once

#include "codes/err.h"
#include "data/text/text_buffer.h"
#include "data/text/utf8_text.h"

#include <variant>

namespace zalvor {

class json_scanner {
  public:
    static constexpr int end_of_text = -1;

    json_scanner(std::string_view bytes, bool json5);

    int peek() const { return at_ != end_ ? std::uint8_t(*at_) : end_of_text; } // a byte
    int peek_after_space() {
        if (const int c = peek(); c > ' ' && !json5_) [[likely]]
            return c;
        skip_space();
        return peek();
    }
    bool take(char wanted) { return peek() == wanted && (++at_, true); }
    bool take_after_space(char wanted) { return peek_after_space() == wanted && (++at_, true); }

    void literal(std::string_view spelling);
    std::variant<double, std::string_view> number(); // or, in JSON5, the text "Infinity", "-Infinity" or "NaN"
    std::string_view string();                       // this and the next: good until one of them is called again
    std::string_view name();
    void finish(); // fails if anything but white space is left

    const char* here() const { return at_; }
    void go_back(const char* to) { at_ = to; }

    [[noreturn]] void fail(std::uint32_t message) const;        // at the character that comes next
    [[noreturn]] void fail_behind(std::uint32_t message) const; // at the one taken last

  private:
    [[noreturn]] void fail_at(const char* place, std::uint32_t message) const;
    [[noreturn]] void fail_or_end(std::uint32_t message) const;
    void skip_space();
    bool skip_comment();
    bool digits();
    double hexadecimal();
    std::string_view quoted(std::uint32_t message);
    void escape(std::uint32_t message);
    void json5_escape(std::uint32_t message);
    char32_t hex_digits(int count);
    char32_t utf16_escape();

    const std::string_view bytes_;
    const char* at_;
    const char* const end_; // of the text, or of as much of it as is well-formed UTF-8
    const bool json5_;
    text_buffer unescaped_;
};

} // namespace zalvor
