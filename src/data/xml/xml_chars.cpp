/*
 * Decides which characters may stand in XML text and in names, and measures how many bytes of a
 * text keep to that. The check of text passes over plain ASCII in blocks and decodes only control
 * characters and what lies beyond ASCII. Names look up ASCII in a table built from the same ranges
 * that serve the other characters. Both prefix routines decode without checks, so their text must
 * be well-formed UTF-8.
 */
#include "data/xml/xml_chars.h"

#include "data/text/utf8_text.h"

#include <algorithm>

namespace zalvor {

namespace {

struct char_range {
    char32_t first, last;
};
constexpr char_range name_starts[] = {
    {'a', 'z'},       {'A', 'Z'},       {':', ':'},       {'_', '_'},         {0xC0, 0xD6},     {0xD8, 0xF6},
    {0xF8, 0x2FF},    {0x370, 0x37D},   {0x37F, 0x1FFF},  {0x200C, 0x200D},   {0x2070, 0x218F}, {0x2C00, 0x2FEF},
    {0x3001, 0xD7FF}, {0xF900, 0xFDCF}, {0xFDF0, 0xFFFD}, {0x10000, 0xEFFFF},
};
constexpr char_range name_parts[] = {{'0', '9'}, {'-', '.'}, {0xB7, 0xB7}, {0x300, 0x36F}, {0x203F, 0x2040}};

constexpr bool is_within(std::span<const char_range> ranges, char32_t c) {
    return std::ranges::any_of(ranges, [=](char_range r) { return c >= r.first && c <= r.last; });
}

// The order counts: xml_name_prefix compares roles by size, so that a start also passes where a
// part will do.
enum class name_role : std::uint8_t { none, part, start };
constexpr name_role role_of(char32_t c) {
    if (is_within(name_starts, c)) return name_role::start;
    return is_within(name_parts, c) ? name_role::part : name_role::none;
}
constexpr auto ascii_roles = [] {
    std::array<name_role, 0x80> roles{};
    for (char32_t c = 0; c < roles.size(); ++c) roles[c] = role_of(c);
    return roles;
}();

} // namespace

bool xml_is_char(char32_t c, const xml_options& options) {
    constexpr char32_t first_noncharacter = 0xFFFE, last_noncharacter = 0xFFFF;
    if (c >= ' ') return is_unicode_scalar(c) && c != first_noncharacter && c != last_noncharacter;
    return c == '\t' || c == '\n' || c == '\r' || (c == xml_kept_entity && options.keep_unknown_entities);
}

std::size_t xml_char_prefix(std::string_view text, const xml_options& options) {
    // Bytes beyond ASCII are negative, so the first comparison finds them along with the control
    // characters.
    const auto needs_a_look = [](auto b) { return (b < ' ') & (b != '\n') & (b != '\r') & (b != '\t'); };
    const char* at = text.begin();
    while ((at = find_byte(at, text.end(), needs_a_look)) != text.end() && xml_is_char(utf8_first(at), options))
        utf8_next(at);
    return at - text.begin();
}

std::size_t xml_name_prefix(std::string_view text) {
    const char* at = text.begin();
    // Only the first character must be a start. For a-1 followed by a blank the answer is 3, for
    // 1a it is 0.
    for (name_role needed = name_role::start; at != text.end(); needed = name_role::part) {
        const char* next = at;
        const char32_t c = utf8_next(next);
        if ((c < ascii_roles.size() ? ascii_roles[c] : role_of(c)) < needed) break;
        at = next;
    }
    return at - text.begin();
}

// The value default goes back to the mode in the options, not to that of the enclosing element.
std::optional<xml_whitespace> xml_space_mode(std::string_view value, const xml_options& options) {
    if (value == "default") return options.whitespace;
    if (value == "preserve") return xml_whitespace::preserve;
    return {};
}

} // namespace zalvor
