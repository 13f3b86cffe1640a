#include "codes/token_codes.h"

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
    case 104:
    case 105:
    case token::optional_open:
    case token::optional_close:
    case 110: return segment_kind::none;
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
    case 105: return 2;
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
    case token::control: return code[-1] == control::line_end ? 7 : 5;
    case token::extension: {
        const unsigned extended = code[-3];
        if (extended == token::opaque || extended == token::block) return (code[-2] << 8 | code[-1]) + 5;
        return 3 + token_properties[extended].bytes;
    }
    default: return token_properties[*code].bytes;
    }
}

} // namespace zalvor
