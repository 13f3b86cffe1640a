/*
 * Reads the first line of a function or script as text, to tell what it defines, under which name,
 * and where it goes wrong. Names are found by cutting the header into parts and picking one by
 * their number; faults are found by a separate walk that keeps the column, so that it can be
 * shown. Both rest on name_length, which decides what a name is. The functions for names answer
 * with an empty text when the header can't be read.
 */
#include "ide/source/declared_names.h"

#include "classes/statements/fix_cursor.h"
#include "runtime/text/name_text.h"
#include "syntax/source/source_header.h"

#include <algorithm>
#include <vector>

namespace zalvor {

namespace {

using text_view = std::u32string_view;

constexpr text_view blanks = U" \t";

text_view without_blanks(text_view text) {
    // Where all is blank, nothing is found and the size stands in, so the prefix takes the whole
    // text. The search from the end then gives npos, and adding 1 wraps it to 0.
    text.remove_prefix(std::min(text.find_first_not_of(blanks), text.size()));
    return text.substr(0, text.find_last_not_of(blanks) + 1);
}

// The length of the name at the very start, 0 if none begins there: 3 for "foo bar", 0 for "1a"
// and for "⎕IO". A caller that allows system names must step over the ⎕ itself.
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
    // Each round removes one part, so the loop ends. "x (F op) y" gives the name x, the group "F
    // op" and the name y. A group ends at the first closing bracket of its kind, so brackets of
    // the same kind can't be nested.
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

constexpr struct {
    text_view keyword;
    source_kind kind;
} definitions[] = {{U":NAMESPACE", source_kind::name_space},
                   {U":CLASS", source_kind::a_class},
                   {U":INTERFACE", source_kind::interface}};

text_view first_word(text_view header) { return header.substr(0, header.find_first_of(blanks)); }

// Reads a header until something has no place there.
class fault_finder {
    const text_view code_;
    std::size_t at_ = 0;

  public:
    // Only the comment is cut off, at the end, so that positions remain columns of the header as
    // it was given. Blanks and a ∇ in front are stepped over, not removed.
    explicit fault_finder(text_view header) : code_(header.substr(0, header.find(U'⍝'))) {
        at_ = std::min(code_.find_first_not_of(blanks), code_.size());
        if (at_ < code_.size() && code_[at_] == U'∇') ++at_;
    }

    std::optional<header_fault> find() {
        if (auto fault = read_call()) return fault;
        return read_locals();
    }

  private:
    // There must be a character at the position; both callers have checked that.
    header_fault misplaced() const {
        const char32_t c = code_[at_];
        if ((c >= U'0' && c <= U'9') || c == U'¯') return {at_, U"a name cannot begin with a digit"};
        return {at_, std::u32string{c} + U" has no place in a header"};
    }
    static header_fault no_partner(std::size_t column) { return {column, U"this bracket has no partner"}; }

    // Stops at the first semicolon or the end, where read_locals takes over. Only what stands
    // outside brackets counts as a part, and a group counts once. In "r←x f y" the arrow clears
    // the r, which leaves three parts; "a b c d" has four, and the fault is at column 6, where the
    // d begins.
    std::optional<header_fault> read_call() {
        std::vector<std::size_t> open, parts; // where these begin
        for (; at_ < code_.size() && code_[at_] != U';'; ++at_) {
            const char32_t c = code_[at_];
            if (blanks.find(c) != blanks.npos) continue;
            const bool opens = c == U'(' || c == U'{';
            const std::size_t length = name_length(code_.substr(at_));
            if (open.empty() && (opens || length > 0)) parts.push_back(at_);
            if (opens) {
                open.push_back(at_);
            } else if (c == U')' || c == U'}') {
                if (open.empty() || code_[open.back()] != (c == U')' ? U'(' : U'{')) return no_partner(at_);
                open.pop_back();
            } else if (c == U'←' && open.empty() && parts.size() == 1) {
                parts.clear();
            } else if (length > 0) {
                // The loop's own step adds the last one.
                at_ += length - 1;
            } else {
                return misplaced();
            }
        }
        constexpr std::size_t most_parts = 3; // left argument, function, right argument
        if (!open.empty()) return no_partner(open.back());
        if (parts.empty()) return header_fault{at_, U"the function needs a name here"};
        if (parts.size() > most_parts)
            return header_fault{parts[most_parts], U"one name too many; several arguments go in parentheses: f(a b)"};
        return {};
    }

    // In "f;a;⎕IO" the first round goes from column 1 to the semicolon at 3, the second to the end
    // at 7. "f;" lacks a name at column 2, and in "f;a b" the b is misplaced. Each position is
    // held to the size, since substr throws beyond it.
    std::optional<header_fault> read_locals() {
        while (at_ < code_.size()) { // at a semicolon
            at_ = std::min(code_.find_first_not_of(blanks, at_ + 1), code_.size());
            const std::size_t sign = at_ < code_.size() && code_[at_] == U'⎕';
            const std::size_t length = name_length(code_.substr(at_ + sign));
            if (length == 0) return header_fault{at_, U"a local name is missing here"};
            at_ = std::min(code_.find_first_not_of(blanks, at_ + sign + length), code_.size());
            if (at_ < code_.size() && code_[at_] != U';') return misplaced();
        }
        return {};
    }
};

} // namespace

// True for "f←{⍵+1}", false for "r←{L} F R", where a name follows the closing brace. If
// scan_header can't read the line, its shape decides, and it counts as direct.
bool ed_is_direct_function(text_view header) {
    const std::size_t arrow = header.find(U'←');
    if (arrow == header.npos) return false;
    const text_view behind = without_blanks(header.substr(arrow + 1));
    if (!behind.starts_with(U'{') || begins_with_optional_argument(behind)) return false;
    const scanned_header whole = scan_header(header); // {L}(F op)R is none either
    return !whole || whole.is_direct();
}

// For a direct function the name is what stands before the arrow, if that is a single name.
// Otherwise the result is dropped and the parts are counted: the middle one of three is the
// function, else the first. So "r←x f y;a" and "f y" both give f.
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
    // The operator stands second in either form: op in "(F op G)" as in "(F op)".
    return std::u32string(operation[1].text);
}

// ":Class foo" gives foo. The text is empty both for a line of another kind and for a keyword
// without a name, so ask ed_script_header_kind to tell these apart.
std::u32string ed_script_header_name(text_view header) {
    if (!ed_script_header_kind(header)) return {};
    header = without_blanks(header);
    header.remove_prefix(first_word(header).size());
    header = without_blanks(header);
    return std::u32string(header.substr(0, name_length(header)));
}

std::optional<source_kind> ed_script_header_kind(text_view header) {
    const text_view keyword = first_word(without_blanks(header));
    for (const auto& one : definitions)
        if (oo_fix_same_word(keyword, one.keyword)) return one.kind;
    return {};
}

// Blank lines, comments and the two keywords below may stand before a definition; any other line
// ends the search for one.
bool ed_may_precede_definition(text_view line) {
    line = without_blanks(line);
    return line.empty() || line[0] == U'⍝' || oo_fix_same_word(first_word(line), U":REQUIRE") ||
           oo_fix_same_word(first_word(line), U":SECTION");
}

std::optional<header_fault> ed_header_fault(text_view header) { return fault_finder(header).find(); }

} // namespace zalvor
