// f⍠options. The operator only keeps the options on the stack while f runs; f reads them first thing, before it pushes
// a frame of its own:
//
//     enum class csv_option { principal, invert, separator };
//     constexpr option_keyword_row<csv_option> csv_options[] = {
//         {csv_option::invert, U"Invert"},
//         {csv_option::separator, U"Separator"},
//     };
//     op_variant_options_each(csv_options, principal_option::allowed, [&](csv_option option, slot& value) {
//         switch (option) {
//         case csv_option::principal:
//         case csv_option::invert: settings.invert = op_variant_integer(value, 0, 2); break;
//         ...
//
// The system functions that take options are listed in variant.cpp; an I-beam says `variant_allowed` in its row.
#pragma once

#include "spaces/stack.h"

#include <functional>
#include <string_view>

namespace zalvor {

namespace cell_code { // of the system operators; their frames have these entry types
enum : unsigned { quad_replace = 249, quad_search = 250, quad_opt = 251, quad_variant = 252 };
}

// The name of an option, or a keyword that is an option's value. Option number 0 is the principal one, which a lone
// value sets; it needs no row.
template <class Number = int> struct option_keyword_row {
    Number number;
    std::u32string_view name;
};
enum class principal_option { none, allowed };
enum class keyword_role { option, value };

// Values of options. Whatever else they are: DOMAIN ERROR, "bad option value".
std::u32string op_variant_text(const slot& value);                                       // character scalar or vector
std::int32_t op_variant_integer(const slot& value, std::int32_t low, std::int32_t high); // scalar
bool op_variant_boolean(const slot& value);

[[noreturn]] void op_variant_unknown_keyword(std::u32string_view text, keyword_role role);

// The number of the row that spells the text in the slot exactly; DOMAIN ERROR when there is none.
template <class Table>
auto op_variant_match_keyword(const Table& table, const slot& keyword, keyword_role role = keyword_role::value) {
    const std::u32string text = op_variant_text(keyword);
    for (const auto& row : table)
        if (row.name == text) return row.number;
    op_variant_unknown_keyword(text, role);
}

// Every option as it was written; the name of a lone value is an empty slot.
using option_visitor = std::function<void(const slot& name, slot& value)>;
void op_variant_walk(const si_frame* from, principal_option principal, const option_visitor& visit);

// Calls handler(number, slot& value) for each option in the order of writing. The handler may allocate, and take the
// value out of its slot.
template <class Table, class Handler>
void op_variant_options_each(const Table& table, principal_option principal, Handler&& handler,
                             const si_frame* from = si_top()) {
    using number = decltype(std::begin(table)->number);
    op_variant_walk(from, principal, [&](const slot& name, slot& value) {
        handler(name.empty() ? number{} : op_variant_match_keyword(table, name, keyword_role::option), value);
    });
}

void op_variant_reject_options(const si_frame* from = si_top()); // DOMAIN ERROR under ⍠

action op_variant_sysop_start();

} // namespace zalvor
