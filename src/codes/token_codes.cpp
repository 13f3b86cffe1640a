#include "codes/token_codes.h"

#include <algorithm>

namespace zalvor {

namespace {

constexpr bool is_function(unsigned code) {
    return (code >= token::plus && code <= token::not_equal && code != token::comment) ||
           (code >= token::depth && code <= token::squad) || code == token::nest || code == token::left_tack ||
           code == token::right_tack || code == token::where;
}

constexpr bool product_dot_follows(unsigned code) {
    if (is_function(code)) return code != token::nest;
    switch (code) {
    case token::jot:
    case token::branch:
    case token::assign:
    case token::quad:
    case token::quote_quad:
    case token::system_function:
    case token::slash:
    case token::slash_first:
    case token::backslash:
    case token::backslash_first:
    case token::system_operator:
    case token::each:
    case token::commute:
    case token::ibeam:
    case token::over:
    case token::variant:
    case token::rank_operator:
    case token::at: return true;
    default: return false;
    }
}

constexpr segment_kind kind_of(unsigned code) {
    if (code >= token::first_name) return segment_kind::name;
    if (is_function(code)) return segment_kind::primitive;
    switch (code) {
    case 0:
    case 1:
    case token::comment:
    case token::opaque:
    case token::keyword_text:
    case token::unrecognised:
    case token::reserved_single:
    case token::reserved_pair:
    case token::optional_open:
    case token::optional_close:
    case token::running_function: return segment_kind::none;
    case token::each:
    case token::spawn:
    case token::commute:
    case token::ibeam:
    case token::key: return segment_kind::monadic_operator;
    case token::slash:
    case token::slash_first:
    case token::backslash:
    case token::backslash_first: return segment_kind::slash;
    case token::open_parenthesis: return segment_kind::open_parenthesis;
    case token::open_bracket: return segment_kind::open_bracket;
    case token::close_parenthesis: return segment_kind::close_parenthesis;
    case token::close_bracket: return segment_kind::close_bracket;
    case token::root_space: return segment_kind::root_space;
    case token::parent_space: return segment_kind::parent_space;
    case token::system_function: return segment_kind::system_function;
    case token::system_variable: return segment_kind::system_variable;
    case token::extension: return segment_kind::extension;
    case token::niladic_name: return segment_kind::niladic_name;
    case token::control: return segment_kind::control;
    case token::special_name: return segment_kind::special_name;
    case token::idiom: return segment_kind::idiom;
    case token::system_operator: return segment_kind::system_operator;
    default: return segment_kind::other;
    }
}

constexpr std::uint8_t bytes_of(unsigned code) {
    switch (code) {
    case token::opaque:
    case token::block:
    case token::extension:
    case token::control: return 0;
    case token::comment:
    case token::keyword_text:
    case token::idiom:
    case token::reference_dot:
    case token::reference_end:
    case token::unrecognised:
    case token::separator: return 3;
    case token::system_function:
    case token::system_variable:
    case token::niladic_name:
    case token::system_operator:
    case token::special_name:
    case token::numeric_vector:
    case token::constant:
    case token::comment_blanks:
    case token::reserved_pair: return 2;
    default: return 1;
    }
}

constexpr std::array<token_property, 256> make_table() {
    std::array<token_property, 256> rows{};
    for (unsigned code = 0; code < 256; ++code) rows[code] = {bytes_of(code), product_dot_follows(code), kind_of(code)};
    return rows;
}

} // namespace

constinit const std::array<token_property, 256> token_properties = make_table();

unsigned tok_token_bytes(const std::uint8_t* code) {
    switch (*code) {
    case token::opaque:
    case token::block: return code[-1] + 2;
    case token::control: return code[-1] == control::line_end ? 7 : 5; // 7: it has two links, see ctrl_link_open_lines
    case token::extension: {
        const unsigned extended = code[-3];
        if (extended == token::opaque || extended == token::block) return (code[-2] << 8 | code[-1]) + 5;
        return 3 + token_properties[extended].bytes;
    }
    default: return token_properties[*code].bytes;
    }
}

unsigned tok_char_token(char32_t c) {
    if (c >= U'0' && c <= U'9') return char_class::digit;
    if ((c >= U'A' && c <= U'Z') || (c >= U'a' && c <= U'z')) return char_class::letter;
    switch (c) {
    case U'×': return token::times;
    case U'÷': return token::divide;
    case U'Þ': return char_class::unknown;
    case U'_':
    case U'∆':
    case U'⍙':
    case U'þ': return char_class::letter;
    case U'\'': return char_class::quote;
    case U'⎕': return char_class::quad;
    case U':': return char_class::colon;
    case U'¯': return char_class::high_minus;
    case U'∇':
    case U'⍵':
    case U'⍺': return char_class::special;
    case U'⍝': return char_class::lamp;
    case U'⋄': return char_class::diamond;
    case U'.': return char_class::dot;
    case U'#': return char_class::hash;
    case U'←': return char_class::arrow;
    case U'{': return char_class::open_brace;
    case U'}': return char_class::close_brace;
    case U'(':
    case U')':
    case U'[':
    case U']': return char_class::group;
    case U'+': return token::plus;
    case U'-': return token::minus;
    case U'⌈': return token::ceiling;
    case U'⌊': return token::floor;
    case U'*': return token::power;
    case U'⍟': return token::log;
    case U'|':
    case U'∣': return token::stile;
    case U'!': return token::factorial;
    case U'○': return token::circle;
    case U'~': return token::tilde;
    case U'∨': return token::or_;
    case U'∧':
    case U'^': return token::and_;
    case U'⍱': return token::nor;
    case U'⍲': return token::nand;
    case U'<': return token::less;
    case U'≤': return token::less_equal;
    case U'=': return token::equal;
    case U'≥': return token::greater_equal;
    case U'>': return token::greater;
    case U'≠': return token::not_equal;
    case U'≡': return token::depth;
    case U'≢': return token::tally;
    case U'⍴': return token::rho;
    case U',': return token::comma;
    case U'⍪': return token::table;
    case U'⍳': return token::iota;
    case U'↑': return token::up;
    case U'↓': return token::down;
    case U'?': return token::roll;
    case U'⍒': return token::grade_down;
    case U'⍋': return token::grade_up;
    case U'⍉': return token::transpose;
    case U'⌽': return token::reverse;
    case U'⊖': return token::reverse_first;
    case U'∊': return token::epsilon;
    case U'⊥': return token::decode;
    case U'⊤': return token::encode;
    case U'⍎': return token::execute;
    case U'⍕': return token::format;
    case U'⌹': return token::domino;
    case U'⊂': return token::enclose;
    case U'⊃': return token::disclose;
    case U'∪': return token::unique;
    case U'∩': return token::intersection;
    case U'⍷': return token::find;
    case U'⌷': return token::squad;
    case U'∘': return token::jot;
    case U'→': return token::branch;
    case U'⍞': return token::quote_quad;
    case U'/': return token::slash;
    case U'⌿': return token::slash_first;
    case U'\\': return token::backslash;
    case U'⍀': return token::backslash_first;
    case U'¨': return token::each;
    case U'⍣': return token::power_operator;
    case U'&': return token::spawn;
    case U'⍨': return token::commute;
    case U'⌶': return token::ibeam;
    case U'⊆': return token::nest;
    case U'⍥': return token::over;
    case U'⊣': return token::left_tack;
    case U'⊢': return token::right_tack;
    case U'⍠': return token::variant;
    case U'⍤': return token::rank_operator;
    case U'⌸': return token::key;
    case U'⌺': return token::stencil;
    case U'⍸': return token::where;
    case U'@': return token::at;
    case U';': return token::semicolon;
    case U'⍬': return token::zilde;
    }
    const bool accented = c >= 0xC0 && c <= 0xFC, circled = c >= 0x24B6 && c <= 0x24CF;
    return accented || circled ? char_class::letter : char_class::unknown;
}

bool tok_is_blank(char32_t c) {
    if (c < 0xA0) return c == U' ' || c == U'\t';
    constexpr char32_t no_break = 0xA0, widest_quad = 0x2000, no_width = 0x200B, narrow = 0x202F, of_formulas = 0x205F;
    constexpr char32_t ideographic = 0x3000;
    return c == no_break || (c >= widest_quad && c <= no_width) || c == narrow || c == of_formulas || c == ideographic;
}

std::size_t tok_name_length(std::u32string_view text) {
    if (text.empty() || tok_char_token(text[0]) != char_class::letter) return 0;
    const auto end = std::find_if_not(text.begin() + 1, text.end(), [](char32_t c) {
        const unsigned kind = tok_char_token(c);
        return kind == char_class::letter || kind == char_class::digit;
    });
    return end - text.begin();
}

} // namespace zalvor
