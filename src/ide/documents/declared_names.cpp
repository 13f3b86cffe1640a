#include "ide/documents/declared_names.h"

#include "classes/script/fix_cursor.h"
#include "runtime/text/name_text.h"

#include <algorithm>
#include <vector>

namespace zalvor {

namespace {

using text_view = std::u32string_view;

constexpr text_view blanks = U" \t";

text_view without_blanks(text_view text) {
    text.remove_prefix(std::min(text.find_first_not_of(blanks), text.size()));
    return text.substr(0, text.find_last_not_of(blanks) + 1);
}

std::size_t name_length(text_view text) {
    if (text.empty() || (text[0] >= U'0' && text[0] <= U'9') || text[0] == U'⎕' || text[0] == U'¯') return 0;
    std::size_t length = 0;
    while (length < text.size() && trans_is_name_char(text[length], name_dots::separate)) ++length;
    return length;
}

// A name, or what stands in ( ) or { }.
struct header_part {
    text_view text;
    bool is_group;
};

// False: there is something that no header has.
bool cut_header(text_view text, std::vector<header_part>& parts) {
    for (text = without_blanks(text); !text.empty(); text = without_blanks(text)) {
        if (text[0] == U'(' || text[0] == U'{') {
            const std::size_t end = text.find(text[0] == U'(' ? U')' : U'}');
            if (end == text.npos) return false;
            parts.push_back({text.substr(1, end - 1), true});
            text.remove_prefix(end + 1);
        } else {
            const std::size_t length = name_length(text);
            if (length == 0) return false;
            parts.push_back({text.substr(0, length), false});
            text.remove_prefix(length);
        }
    }
    return true;
}

// {L} F R, and not the body of a direct function.
bool begins_with_optional_argument(text_view text) {
    const std::size_t end = text.find(U'}');
    return end != text.npos && name_length(without_blanks(text.substr(end + 1))) > 0;
}

} // namespace

bool ed_is_direct_function(text_view header) {
    const std::size_t arrow = header.find(U'←');
    if (arrow == header.npos) return false;
    const text_view behind = without_blanks(header.substr(arrow + 1));
    return behind.starts_with(U'{') && !begins_with_optional_argument(behind);
}

std::u32string ed_header_name(text_view header) {
    header = without_blanks(header);
    if (header.starts_with(U'∇')) header = without_blanks(header.substr(1));
    header = header.substr(0, header.find(U'⍝'));
    if (const std::size_t arrow = header.find(U'←'); arrow != header.npos) {
        const text_view before = without_blanks(header.substr(0, arrow)),
                        behind = without_blanks(header.substr(arrow + 1));
        if (ed_is_direct_function(header))
            return std::u32string(name_length(before) == before.size() ? before : text_view());
        header = behind;
    }
    std::vector<header_part> parts;
    if (!cut_header(header.substr(0, header.find(U';')), parts) || parts.empty() || parts.size() > 3) return {};
    const header_part defined = parts[parts.size() == 3 ? 1 : 0];
    if (!defined.is_group) return std::u32string(defined.text);
    std::vector<header_part> operation; // (F op) or (F op G)
    if (!cut_header(defined.text, operation) || operation.size() < 2 || operation.size() > 3) return {};
    return std::u32string(operation[1].text);
}

std::u32string ed_script_header_name(text_view header) {
    constexpr text_view definitions[] = {U":CLASS", U":NAMESPACE", U":INTERFACE"};
    header = without_blanks(header);
    const text_view keyword = header.substr(0, header.find_first_of(blanks));
    if (std::ranges::none_of(definitions, [=](text_view one) { return oo_fix_same_word(keyword, one); })) return {};
    header.remove_prefix(keyword.size());
    header = without_blanks(header);
    return std::u32string(header.substr(0, header.find_first_of(U" \t:⍝")));
}

} // namespace zalvor
