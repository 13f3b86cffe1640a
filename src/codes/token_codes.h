// Tokenised lines: one byte for each token, operands to its left, read from the right end.
//
// A name is one byte: first_name plus its place in the line's name table. Constants and the texts of comments stand in
// that table, too. So x+3 ⍝ sum becomes, behind the line start, the bytes
//
//     112    2    1 87      1 94             0 2 13
//     x      +    3         one blank        the comment
//
// Below, [i] is a place in the name table, and so is [hi][lo] unless something else is said. [c] is the code of a
// system name, and [k] a `special`. An operand beyond 255 stands in an extension, to the right of its token.
//
// `opaque` and `block` hold bytes that are passed over; only a `block` may have more than 255. The scanner writes
// neither, but code that comes from a file or a peer may have them.
#pragma once

#include <array>
#include <cstdint>
#include <string_view>

namespace zalvor {

// A function value below 512 in a register or an operand is one of these codes, a system function or an idiom.
namespace token {
enum code : std::uint8_t {
    none = 0,
    plus = 2,
    minus,
    times,
    divide,
    ceiling,
    floor,
    power,
    log,
    stile,
    factorial,
    circle,
    comment = 13, // [hi][lo]
    tilde = 14,
    or_,
    and_,
    nor,
    nand,
    less,
    less_equal,
    equal,
    greater_equal,
    greater,
    not_equal,
    opaque = 25,        // [n bytes][n]
    keyword_text = 26,  // [hi][lo]
    idiom = 27,         // [length][id]
    reference_dot = 28, // [hi][lo] bytes of the segment to its left
    reference_end = 29, // [hi][lo] likewise; a direct function as last segment has none
    depth = 30,
    tally,
    rho,
    comma,
    table,
    iota,
    up,
    down,
    roll,
    grade_down,
    grade_up,
    transpose,
    reverse,
    reverse_first,
    epsilon,
    decode,
    encode,
    execute,
    format,
    domino,
    enclose,
    disclose,
    unique,
    intersection,
    find,
    squad,
    jot = 56,
    branch,
    assign,
    quad,
    quote_quad,
    system_function = 61, // [c]
    system_variable = 62, // [c]
    niladic_name = 63,    // [c]
    slash = 64,
    slash_first,
    backslash,
    backslash_first,
    product_dot = 68,
    system_operator = 69, // [c]
    each = 71,
    power_operator,
    spawn,
    commute,
    ibeam,
    special_name = 76, // [k]
    parent_space = 77,
    root_space = 78,
    nest = 79,
    over = 80,
    unrecognised = 81, // [hi][lo]
    left_tack = 82,
    right_tack,
    variant,
    rank_operator,
    numeric_vector = 86, // [i]
    constant = 87,       // [i]
    key = 89,
    stencil = 91,
    where = 92,
    at = 93,
    comment_blanks = 94, // [n]
    extension = 95,      // [hi][lo] the operand of the token to its left
    open_parenthesis = 96,
    close_parenthesis,
    open_bracket,
    close_bracket,
    semicolon,
    block = 101,     // [n bytes][n]
    separator = 102, // [lo][hi] bytes of the statement to its left
    line_start = 103,
    reserved_single = 104,
    reserved_pair = 105, // [n]
    label_end = 106,
    zilde = 107,
    optional_open = 108,
    optional_close = 109,   // braces around optional parts of a fixed header
    running_function = 110, // only in compiled code
    control = 111,          // [depth][hi][lo][keyword]: [hi][lo] links to another keyword, see syntax/ctrl_match.h
    first_name = 112,
};
} // namespace token

// Codes of system functions count down: ⎕C, 0x70B in system_names.inc, has the operand 0x0B and the function code 0xE4.
constexpr unsigned first_system_function = 112;
constexpr unsigned system_function_code(unsigned operand) { return 0xEF - operand; }
constexpr unsigned first_system_operator = 0xF0, variant_operator = 252;
constexpr unsigned first_idiom = 256;

// Operands of special_name tokens. The last two mean ⍺⍺ and ⍵⍵ as well. The scanner writes neither, but code that comes
// from a file or a peer may have them.
enum class special : std::uint8_t {
    alpha,
    omega,
    del,
    alpha_alpha,
    omega_omega,
    del_del,
    operand_alpha,
    operand_omega
};

// Keyword codes of control tokens that the scanner writes by itself; the others stand in the keyword table.
namespace control {
enum code : std::uint8_t {
    clause_end = 17,
    open_brace = 27,
    guard,
    diamond,
    close_brace,
    close_monadic_operator,
    close_dyadic_operator,
    default_left,
    error_guard,
    line_end,
};
} // namespace control

// What a token may be as a segment of a dotted reference.
enum class segment_kind : std::uint8_t {
    none,
    name,
    primitive,
    monadic_operator,
    slash,
    open_parenthesis,
    open_bracket,
    close_parenthesis,
    close_bracket,
    root_space,
    parent_space,
    system_function,
    system_variable,
    extension,
    niladic_name,
    control,
    special_name,
    idiom,
    system_operator,
    other,
};

struct token_property {
    std::uint8_t bytes; // of the whole token; 0: see tok_token_bytes
    bool product_dot;   // a dot right after this token is an inner or outer product
    segment_kind kind;
};
extern const std::array<token_property, 256> token_properties;

// Bytes of the token whose code byte this is, extensions, blocks and control tokens included.
unsigned tok_token_bytes(const std::uint8_t* code);

// Classes of characters; those below `first_class` are the tokens of primitives.
namespace char_class {
enum code : std::uint8_t {
    unknown = token::unrecognised,
    digit = 112,
    quote,
    quad,
    letter,
    colon,
    high_minus,
    special,
    lamp,
    diamond,
    dot,
    hash,
    arrow,
    open_brace,
    close_brace,
    group,
    first_class = digit,
};
}
unsigned tok_char_token(char32_t c);
bool tok_is_blank(char32_t c); // also those of web pages, and of the space bar while right Alt is held
std::size_t tok_name_length(std::u32string_view text); // of the APL name at its start, or 0

} // namespace zalvor
