// The keywords of control structures and scripts, and the structure codes inside direct functions.
#pragma once

#include <cstdint>
#include <string_view>

namespace zalvor {

constexpr std::size_t longest_word = 31; // of keywords and ⎕ names

namespace control {
// Saved code holds these numbers. The ones left out are marks that the scanner writes by itself, see
// codes/token_codes.h, or stand for nothing.
enum keyword : std::uint8_t {
    if_ = 0,
    and_if,
    or_if,
    else_if,
    else_,
    end_if,
    while_,
    end_while,
    repeat,
    until,
    end_repeat,
    for_,
    in,
    end_for,
    select,
    case_,
    case_list,
    end_select = 18,
    end,
    until_and = 21, // these two: an :AndIf and an :OrIf behind :Until
    until_or,
    go_to,
    return_,
    continue_,
    leave,
    trap = 36,
    end_trap,
    hold,
    end_hold,
    with,
    end_with,
    in_each,
    access = 43,
    implements,
    require,
    pragma = 47,
    signature,
    attribute,
    class_,
    end_class,
    interface,
    end_interface,
    namespace_,
    end_namespace,
    property,
    end_property,
    field = 60,
    definition,
    include,
    using_,
    section,
    end_section,
    disposable,
    end_disposable,
};
constexpr unsigned count = 68;
} // namespace control

struct keyword_row {
    std::u16string_view text; // upper case, without the colon; empty for codes that nobody types
    std::u16string_view display;
    std::uint8_t code;
    bool starts_statement;
    bool ends_statement;       // nothing but a comment may follow it
    std::int8_t indent_before; // of its own line
    std::uint8_t indent_after;
};

const keyword_row* tok_keyword_row(unsigned code);
const keyword_row* tok_keyword_by_text(std::u32string_view word); // a-z count as upper case

} // namespace zalvor
