#include "runtime/text/textin.h"

#include "runtime/text/code_points.h"
#include "runtime/text/utf.h"

#include <algorithm>

namespace zalvor {

namespace {

constexpr struct {
    std::string_view bytes;
    rt_text_input::encoding encoding;
} marks[] = {
    // the long ones first: one begins like a short one
    {{"\xFF\xFE\0\0", 4}, rt_text_input::encoding::utf32_little},
    {{"\0\0\xFE\xFF", 4}, rt_text_input::encoding::utf32_big},
    {"\xEF\xBB\xBF", rt_text_input::encoding::utf8},
    {"\xFF\xFE", rt_text_input::encoding::utf16_little},
    {"\xFE\xFF", rt_text_input::encoding::utf16_big},
};
constexpr std::size_t longest_mark = 4;

constexpr bool ends_line(char32_t c) { return (c >= 0x0A && c <= 0x0D) || c == 0x85 || c == 0x2028 || c == 0x2029; }

} // namespace

void rt_text_input::find_mark(bool at_end) {
    if (!looks_for_mark_ || (bytes_.size() < longest_mark && !at_end)) return;
    looks_for_mark_ = false;
    for (const auto& mark : marks)
        if (bytes_.starts_with(mark.bytes)) {
            encoding_ = mark.encoding;
            at_ = mark.bytes.size();
            return;
        }
}

bool rt_text_input::next_unit(char32_t& unit, unsigned size, bool big) {
    if (bytes_.size() - at_ < size) return false;
    unit = 0;
    for (unsigned i = 0; i < size; ++i) unit |= char32_t(std::uint8_t(bytes_[at_ + i])) << 8 * (big ? size - 1 - i : i);
    at_ += size;
    return true;
}

bool rt_text_input::next(char32_t& c, bool at_end) {
    switch (encoding_) {
    case encoding::utf32_little: return next_unit(c, 4, false);
    case encoding::utf32_big: return next_unit(c, 4, true);
    case encoding::utf16_little:
    case encoding::utf16_big: {
        const bool big = encoding_ == encoding::utf16_big;
        const std::size_t start = at_;
        if (!next_unit(c, 2, big)) return false;
        if (!is_high_surrogate(c)) return true;
        char32_t low;
        if (!next_unit(low, 2, big)) {
            at_ = start;
            return false;
        }
        if (is_low_surrogate(low))
            c = join_surrogates(c, low);
        else
            at_ -= 2;
        return true;
    }
    case encoding::utf8: break;
    }
    constexpr std::size_t longest_sequence = 6;
    const char* const start = bytes_.data() + at_;
    const char* at = start;
    const char* const end = bytes_.data() + bytes_.size();
    if (at == end) return false;
    c = rt_utf8_decode(at, end);
    if (c == invalid_char) {
        if (at == end && !at_end && bytes_.size() - at_ < longest_sequence) return false; // the rest is to come
        c = replacement_char;
        at = std::find_if(start + 1, end, [](char b) { return (b & 0xC0) != 0x80; });
    }
    at_ = at - bytes_.data();
    return true;
}

void rt_text_input::convert(std::string& text, bool at_end) {
    find_mark(at_end);
    if (looks_for_mark_) return;
    for (char32_t c; next(c, at_end);) {
        const bool belongs_to_return = after_return_ && c == U'\n';
        after_return_ = c == U'\r';
        if (!belongs_to_return) utf8_append(text, ends_line(c) ? U'\n' : c);
    }
    bytes_.erase(0, at_);
    at_ = 0;
}

void rt_text_input::feed(std::string_view bytes, std::string& text) {
    bytes_.append(bytes);
    convert(text, false);
}

void rt_text_input::finish(std::string& text) { convert(text, true); }

} // namespace zalvor
