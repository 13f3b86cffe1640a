/*
 * Cuts a line into tokens by the class of the character at the position. One routine for each
 * class reports a kind, a length and a value, and the step then moves the position on by that
 * length. The state carries what later tokens depend on: open braces and brackets, an expected
 * label and the kind of the previous token. Before the steps, the line is searched for a label;
 * after each, the token goes to the idiom tracker and the callback. Faulty text becomes a token of
 * its own kind and does not stop the scan.
 */
#include "syntax/source/source_scan.h"

#include "codes/sysname.h"
#include "codes/token_codes.h"
#include "runtime/text/unicode.h"
#include "syntax/keywords.h"
#include "syntax/numeric.h"
#include "syntax/source/source_idioms.h"

#include <algorithm>
#include <cerrno>
#include <string>

namespace zalvor {

namespace {

using enum scan_token_kind;

// What a routine has recognised at the state's position: `length` characters.
struct found {
    scan_token_kind kind;
    std::size_t length;
    unsigned value = 0;
};

std::size_t run_length(const scan_state& state) { // of the same character
    const std::u32string_view rest = state.rest();
    // The search finds nothing when the run reaches the end of the line; the minimum then gives
    // the size of the rest. The rest must not be empty.
    return std::min(rest.find_first_not_of(rest[0]), rest.size());
}

std::size_t blanks_from(std::u32string_view text, std::size_t at) {
    while (at < text.size() && tok_is_blank(text[at])) ++at;
    return at;
}

found scan_symbol(const scan_state& state) {
    switch (state.peek()) {
    case U':': return {label_colon, 1};
    case U'⍞': return {system_variable, 1, sysvar::quote_quad};
    case U'⋄': {
        // Outside braces a ⋄ between parentheses or brackets is an error, as in (a⋄b). Within
        // braces the counts are not consulted, so {(a⋄b)} has a separator.
        const bool within = state.braces == 0 && (state.parentheses > 0 || state.brackets > 0);
        return {within ? error : separator, 1};
    }
    default: return {symbol, 1};
    }
}

num_record read_number(std::u32string_view text) {
    const num_record number = io_scan_number(num_syntax_apl, text, num_mode::float64);
    // A number out of range for a float gets a second reading as a decimal, and only if that fails
    // too is it an error. A complex one keeps its first error.
    const bool too_large = number.error == ERANGE && number.type != element_type::cmpx;
    return too_large ? io_scan_number(num_syntax_apl, text, num_mode::decimal) : number;
}

unsigned value_of(const num_record& number) {
    if (number.type != element_type::float64) return scan_value::other;
    if (number.re == 1) return scan_value::one;
    if (number.re == 0.5) return scan_value::half;
    if (number.re == 0) return scan_value::zero;
    return number.re == -1 ? scan_value::minus_one : scan_value::other;
}

found scan_number(const scan_state& state) {
    const std::u32string_view text = state.rest();
    const num_record first = read_number(text);
    // At least one character is taken, because a token of length 0 would leave the position where
    // it is and scan_line would never end.
    if (first.error != 0) return {error, std::max<std::size_t>(first.consumed, 1)};
    std::size_t end = first.consumed;
    // Numbers parted by blanks make one token. In 1 2 a the end moves from 1 to 3; then a is no
    // number, so the blank before it stays outside and the length is 3. Without a blank between
    // them, the next number is left for the next token.
    for (;;) {
        const std::size_t next = blanks_from(text, end);
        if (next == end || next == text.size()) break;
        const num_record number = read_number(text.substr(next));
        if (number.error != 0 || number.consumed == 0) break;
        end = next + number.consumed;
    }
    // Only a lone number has a value that idioms can use; 0 1 counts as other.
    return {number, end, end == first.consumed ? value_of(first) : unsigned(scan_value::other)};
}

found scan_string(const scan_state& state) {
    const std::u32string_view text = state.rest();
    for (std::size_t from = 1;;) {
        const std::size_t quote = text.find(U'\'', from);
        if (quote == text.npos) return {unclosed_text, text.size()};
        // A doubled quote stands for one within the text, and the search goes on behind the pair.
        // In 'it''s' the quotes at 3 and 4 are passed over and the one at 6 closes, so the length
        // is 7.
        if (quote + 1 == text.size() || text[quote + 1] != U'\'') return {scan_token_kind::text, quote + 1};
        from = quote + 2;
    }
}

found scan_system_name(const scan_state& state) {
    const std::size_t length = tok_name_length(state.text.substr(state.position + 1));
    if (length == 0) return {system_variable, 1, sysvar::quad};
    const std::u32string_view word = state.text.substr(state.position + 1, length);
    const sysname_row* const row =
        length <= longest_word ? sysfn_find_name(std::u16string(word.begin(), word.end()), true) : nullptr;
    constexpr unsigned is_public = 0x100;
    // A row without the public bit is treated like a name that is not found at all. The length
    // counts the ⎕ as well.
    if (!row || !(row->code & is_public)) return {bad_system_name, length + 1};
    const unsigned code = row->code & 0xFF;
    switch (row->kind) {
    case sysname_kind::function: return {system_function, length + 1, code};
    case sysname_kind::niladic: return {niladic_system_name, length + 1, code};
    case sysname_kind::op: return {system_operator, length + 1, code};
    case sysname_kind::variable: break;
    }
    // These two variables are written as a bare symbol, so a spelt name that leads to their codes
    // is bad.
    const bool has_only_a_symbol = code == sysvar::quad || code == sysvar::quote_quad;
    return {has_only_a_symbol ? bad_system_name : system_variable, length + 1, code};
}

found scan_name(scan_state& state) {
    const std::size_t length = tok_name_length(state.rest());
    // The exchange lets only the first name of the line be the label. It also sets label_seen, by
    // which scan_colon knows the colon that belongs to it.
    if (!std::exchange(state.label_pending, false)) return {name, length};
    state.label_seen = true;
    return {label, length};
}

found scan_special_run(const scan_state& state) {
    const std::size_t length = run_length(state);
    // Within braces ∇ and ∇∇ are names, and a third character makes the whole run bad. Outside
    // them only a lone ∇ is good.
    if (state.braces > 0) return {length <= 2 ? special_name : bad_special_name, length};
    if (length == 1 && state.peek() == U'∇') return {keyword, 1, control::definition};
    return {bad_special_name, length};
}

// An unsigned depth of 0 must not wrap. The mark of 512 also keeps the depth above 0, so that in
// a)⋄b the ⋄ is an error.
void close_one(std::uint16_t& depth) { depth = depth == 0 ? scan_state::too_many_closed : std::uint16_t(depth - 1); }

found scan_bracket(scan_state& state) {
    switch (state.peek()) {
    case U'(': ++state.parentheses; break;
    case U'[': ++state.brackets; break;
    case U')': close_one(state.parentheses); break;
    default: close_one(state.brackets);
    }
    return {symbol, 1};
}

found scan_brace_open(scan_state& state) {
    // Braces taken as symbols leave the depth alone, so what follows is still read as outside a
    // direct function.
    if (state.plain_braces) return {symbol, 1};
    ++state.braces;
    return {keyword, 1, control::open_brace};
}

found scan_brace_close(scan_state& state) {
    if (state.plain_braces) return {symbol, 1};
    // A } that closes nothing is still a keyword, but the depth stays at 0.
    if (state.braces > 0) --state.braces;
    return {keyword, 1, control::close_brace};
}

found scan_dot(const scan_state& state) {
    if (state.position + 1 == state.text.size()) return {error, 1};
    // A dot before a digit begins a number such as .5; otherwise it is a symbol, as in +.× for
    // example.
    return is_digit(state.peek(1)) ? scan_number(state) : found{symbol, 1};
}

found scan_hash(const scan_state& state) {
    const std::size_t length = run_length(state);
    return {length <= 2 ? space : bad_space, length};
}

bool keyword_fits(const scan_state& state, const keyword_row& row, std::size_t length) {
    // `previous` skips blanks, so indentation does not keep a keyword from being first in its
    // statement.
    const bool at_start = state.previous == none || state.previous == separator || state.previous == label_colon;
    if (row.starts_statement && !at_start) return false;
    // Such a keyword may be followed only by blanks, and then by a ⋄, a comment or the end of the
    // line.
    if (!row.ends_statement) return true;
    const std::size_t next = blanks_from(state.text, state.position + length);
    return next == state.text.size() || state.text[next] == U'⋄' || state.text[next] == U'⍝';
}

found scan_keyword(const scan_state& state) {
    const std::u32string_view behind = state.text.substr(state.position + 1);
    // Within braces a colon is a guard and two are an error guard, so control keywords are looked
    // for only outside them.
    if (state.braces > 0) {
        if (behind.starts_with(U':')) return {keyword, 2, control::error_guard};
        return {keyword, 1, control::guard};
    }
    const std::size_t length = tok_name_length(behind);
    const keyword_row* const row = length <= longest_word ? tok_keyword_by_text(behind.substr(0, length)) : nullptr;
    if (!row || !keyword_fits(state, *row, length + 1)) return {bad_keyword, length + 1};
    return {keyword, length + 1, row->code};
}

found scan_colon(scan_state& state) {
    // The flag is cleared as it is read: the first colon after a label belongs to the label, and
    // the next one begins a keyword.
    if (state.braces == 0 && std::exchange(state.label_seen, false)) return scan_symbol(state);
    return scan_keyword(state);
}

found scan_blanks(const scan_state& state) {
    return {blanks, blanks_from(state.text, state.position) - state.position};
}

found recognise(scan_state& state) {
    const char32_t c = state.peek();
    if (tok_is_blank(c)) return scan_blanks(state);
    switch (tok_char_token(c)) {
    case char_class::digit:
    case char_class::high_minus: return scan_number(state);
    case char_class::quote: return scan_string(state);
    case char_class::quad: return scan_system_name(state);
    case char_class::letter: return scan_name(state);
    case char_class::colon: return scan_colon(state);
    case char_class::special: return scan_special_run(state);
    // A comment takes the whole rest of the line, any ⋄ and quotes in it included.
    case char_class::lamp: return {comment, state.rest().size()};
    case char_class::dot: return scan_dot(state);
    case char_class::hash: return scan_hash(state);
    case char_class::open_brace: return scan_brace_open(state);
    case char_class::close_brace: return scan_brace_close(state);
    case char_class::group: return scan_bracket(state);
    case char_class::unknown: return {error, 1};
    default: return scan_symbol(state);
    }
}

void feed_all(idiom_tracker& idioms, std::u32string_view symbols, std::size_t start) {
    for (const char32_t c : symbols) idioms.feed(char16_t(c), start);
}

void follow_idioms(idiom_tracker& idioms, const scan_token& token, std::u32string_view spelt) {
    switch (token.kind) {
    case blanks: return;
    case symbol:
    case separator:
    case special_name: return feed_all(idioms, spelt, token.start);
    case keyword:
        if (token.value != control::open_brace && token.value != control::close_brace) break;
        return feed_all(idioms, spelt, token.start);
    case text:
        // Only the empty text and a single blank are fed, quotes included; other texts end the
        // matches.
        if (spelt != U"''" && spelt != U"' '") break;
        return feed_all(idioms, spelt, token.start);
    case number:
        if (token.value == scan_value::zero) return idioms.feed(u'0', token.start);
        if (token.value == scan_value::one) return idioms.feed(u'1', token.start);
        if (token.value == scan_value::half) return idioms.feed(idiom_tracker::half, token.start);
        break;
    default: break;
    }
    idioms.reset();
}

} // namespace

std::u32string scan_upper_case(std::u32string_view word) {
    std::u32string upper(word);
    for (char32_t& c : upper) c = scan_upper_case(c);
    return upper;
}

void scan_line_start(scan_state& state) {
    // With braces still open from an earlier line, a name before a colon is the condition of a
    // guard and no label.
    if (state.braces > 0) return;
    std::size_t at = blanks_from(state.text, state.position);
    const std::size_t length = tok_name_length(state.text.substr(at));
    at = blanks_from(state.text, at + length);
    state.label_pending = length > 0 && at < state.text.size() && state.text[at] == U':';
}

scan_token scan_step(scan_state& state) {
    const std::size_t start = state.position;
    const found what = recognise(state);
    const scan_token token{what.kind, start, what.length, what.value};
    state.position = token.end();
    // Must come after recognise, which still needs the kind of the token before this one.
    if (token.kind != blanks) state.previous = token.kind;
    return token;
}

void scan_line(scan_state& state, const scan_token_callback& callback) {
    scan_line_start(state);
    idiom_tracker idioms;
    while (!state.at_end()) {
        const scan_token token = scan_step(state);
        // The token is fed whole before a completed idiom is asked for, so an idiom cannot end
        // inside a token. It is fed before the callback, which may change the state.
        follow_idioms(idioms, token, state.text.substr(token.start, token.length));
        callback(token, state);
        // The idiom token spans from its first token to the end of this one: with ⌊ at 2 and + at
        // 6, ⌊0.5+ has start 2 and length 5.
        if (const auto start = idioms.completed())
            callback({scan_token_kind::idiom, *start, token.end() - *start}, state);
    }
}

} // namespace zalvor
