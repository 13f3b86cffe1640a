#include "runtime/text/text.h"

#include "runtime/text/casemap.h"

#include <algorithm>

namespace zalvor {

namespace {

void append_number(std::u16string& to, auto n) {
    const std::string digits = std::to_string(n);
    to.append(digits.begin(), digits.end());
}

template <class C> std::basic_string_view<C> trim(std::basic_string_view<C> text, std::basic_string_view<C> blanks) {
    text.remove_prefix(std::min(text.find_first_not_of(blanks), text.size()));
    return text.substr(0, text.find_last_not_of(blanks) + 1);
}

} // namespace

std::u16string rt_vqprintf(std::u16string_view format, std::span<const text_arg> arguments) {
    std::u16string out;
    const text_arg nothing(std::u16string_view{});
    std::size_t used = 0;
    for (std::size_t i = 0; i < format.size(); ++i) {
        if (format[i] != '%' || i + 1 == format.size()) {
            out.push_back(format[i]);
            continue;
        }
        const bool wide = format[i + 1] == 'l' && i + 2 < format.size();
        const char16_t letter = format[i + (wide ? 2 : 1)];
        const std::u16string_view directive = format.substr(i, wide ? 3 : 2);
        i += directive.size() - 1;

        const bool takes_argument = letter == 'd' || letter == 'i' || letter == 'u' || (wide && letter == 's');
        const bool given = used < arguments.size();
        const text_arg& argument = takes_argument && given ? arguments[used++] : nothing;
        if (!takes_argument && !wide && letter == '%')
            out.push_back('%');
        else if (!takes_argument && !wide && letter == 'Q')
            out.push_back(u'⎕');
        else if (!takes_argument)
            out.append(directive);
        else if (letter == 's' || !argument.is_number)
            out.append(argument.text);
        else if (letter == 'u')
            wide ? append_number(out, std::uint64_t(argument.number))
                 : append_number(out, std::uint32_t(argument.number));
        else
            wide ? append_number(out, argument.number) : append_number(out, std::int32_t(argument.number));
    }
    return out;
}

int rt_wcsicmp(std::u16string_view a, std::u16string_view b) {
    for (std::size_t i = 0; i < a.size() && i < b.size(); ++i) {
        if (a[i] == b[i]) continue;
        const char32_t x = case_lower(a[i]), y = case_lower(b[i]);
        if (x != y) return x < y ? -1 : 1;
    }
    if (a.size() == b.size()) return 0;
    return a.size() < b.size() ? -1 : 1;
}

std::u16string_view rt_trim_blanks(std::u16string_view text, std::u16string_view blanks) { return trim(text, blanks); }
std::u32string_view rt_trim_blanks(std::u32string_view text, std::u32string_view blanks) { return trim(text, blanks); }

} // namespace zalvor
