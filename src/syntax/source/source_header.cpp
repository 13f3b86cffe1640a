/*
 * Reads a function header from source text and tells its flags and where the name stands in the
 * line. scan_header skips blanks and one ∇, call_items turns the tokens into header items, and
 * hdr_read_call judges them. Where that finds no header, a line beginning with a name, ← and {
 * still counts as a direct function; otherwise the result is empty.
 */
#include "syntax/source/source_header.h"

#include "codes/token_codes.h"
#include "syntax/header_reader.h"
#include "syntax/keywords.h"
#include "syntax/source/source_scan.h"

#include <algorithm>
#include <optional>
#include <vector>

namespace zalvor {

namespace {

// Used where only the beginning name←{ is known, whatever the body does with its arguments.
constexpr std::uint32_t direct_function = header::valid | header::right | header::left | header::left_optional |
                                          header::result | header::direct | header::always;

std::optional<header_item> item_of(char32_t symbol) {
    switch (symbol) {
    case U'(': return header_item{token::open_parenthesis, 0};
    case U')': return header_item{token::close_parenthesis, 0};
    case U'{': return header_item{token::control, control::open_brace};
    case U'}': return header_item{token::control, control::close_brace};
    case U'←': return header_item{token::assign, 0};
    default: return {};
    }
}

// The call in a header, up to the semicolon or comment behind it.
class call_items {
  public:
    std::vector<scan_token> names; // each one once
    std::vector<header_item> items;

    bool read(scan_state state) { // false: something stands there that is in no header
        constexpr std::size_t most_items = 1000;
        for (; !state.at_end();) {
            const scan_token token = scan_step(state);
            const std::u32string_view spelt = state.text.substr(token.start, token.length);
            if (token.kind == scan_token_kind::blanks) continue;
            // Also bounds the work of number_of, which searches all names found so far.
            if (items.size() == most_items) return false;
            if (token.kind == scan_token_kind::comment || spelt == U";") break;
            if (token.kind == scan_token_kind::name) {
                items.push_back({token::first_name, number_of(token, state.text)});
            } else {
                const auto item = token.kind == scan_token_kind::symbol ? item_of(spelt[0]) : std::nullopt;
                if (!item) return false;
                items.push_back(*item);
            }
        }
        return true;
    }

    // Works after a failed read() too. In f←{⍵+1} reading stops at ⍵, but the three items before
    // it are kept and suffice.
    bool names_direct_function() const {
        return items.size() >= 3 && items[0].code == token::first_name && items[1].code == token::assign &&
               items[2].code == token::control && items[2].value == control::open_brace;
    }

  private:
    // Equal spellings get equal numbers: r←r f x gives 0, 0, 1, 2.
    unsigned number_of(const scan_token& name, std::u32string_view text) {
        const auto spelt = [text](const scan_token& t) { return text.substr(t.start, t.length); };
        const auto known = std::find_if(names.begin(), names.end(),
                                        [&](const scan_token& other) { return spelt(other) == spelt(name); });
        if (known == names.end()) {
            names.push_back(name);
            return unsigned(names.size() - 1);
        }
        return unsigned(known - names.begin());
    }
};

} // namespace

bool scanned_header::is_direct() const { return flags & header::direct; }

scanned_header scan_header(std::u32string_view line) {
    scan_state state(line);
    const auto skip_blanks = [&] {
        while (tok_is_blank(state.peek())) ++state.position;
    };
    skip_blanks();
    if (state.peek() == U'∇') ++state.position;
    // Must be set before read(), which takes the state by value.
    state.plain_braces = true;

    call_items call;
    const bool is_call = call.read(state);
    const header_analysis found = is_call ? hdr_read_call(call.items) : header_analysis{};
    if (found.flags != 0) {
        // name_token is the number from number_of plus first_name, so the subtraction gives the
        // index into names.
        const scan_token& name = call.names[found.name_token - token::first_name];
        return {found.flags, name.start, name.length};
    }
    if (call.names_direct_function()) return {direct_function, call.names[0].start, call.names[0].length};
    return {};
}

} // namespace zalvor
