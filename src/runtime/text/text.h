// Message formatting, comparison without case.
#pragma once

#include <concepts>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>

namespace zalvor {

// A number or a text that a message asks for. A text goes with %d, too, and is then taken as it is.
struct text_arg {
    std::int64_t number = 0;
    std::u16string_view text;
    bool is_number = false;

    text_arg(std::integral auto n) : number(std::int64_t(n)), is_number(true) {}
    text_arg(std::u16string_view t) : text(t) {}
    text_arg(const std::u16string& t) : text(t) {}
    text_arg(const char16_t* t) : text(t) {}
};

// The formatter of diagnostic messages. %d %i %u: 32 bits, %ld %li %lu: 64 bits, %ls: a text, %Q: the quad character.
// Anything else after a % is plain text and takes no argument; a missing argument gives nothing.
std::u16string rt_vqprintf(std::u16string_view format, std::span<const text_arg> arguments);
template <class... Argument> std::u16string rt_qprintf(std::u16string_view format, const Argument&... arguments) {
    const text_arg list[] = {text_arg(arguments)..., text_arg(0)};
    return rt_vqprintf(format, {list, sizeof...(Argument)});
}

int rt_wcsicmp(std::u16string_view a, std::u16string_view b); // -1, 0 or 1, case folded to lower

// Without the blanks, or the other characters named, at both ends.
std::u16string_view rt_trim_blanks(std::u16string_view text, std::u16string_view blanks = u" ");
std::u32string_view rt_trim_blanks(std::u32string_view text, std::u32string_view blanks = U" ");

} // namespace zalvor
