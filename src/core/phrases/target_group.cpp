// Parentheses to the left of ←: places, as in (a b)←v and (2↑x)←v, or a function that modifies, as in x(f@i)←v.
#include "core/assign.h"
#include "core/parse.h"
#include "operators/op.h"
#include "spaces/symtab.h"
#include "syntax/keywords.h"

namespace zalvor {

namespace {

// The last byte of a token says what it is. Its operands lie to the left of that, and so does the next token.
const symtab_entry* name_at(const std::uint8_t* token) {
    if (*token >= token::first_name) return exec_name_here(*token - token::first_name);
    if (*token != token::extension || token[-3] != token::first_name) return nullptr;
    return exec_name_here(unsigned(token[-2]) << 8 | token[-1]);
}

bool is_function_class(name_class c) { return c == name_class::function || c == name_class::op; }

// Whether the token may belong to a strand, which an operator to its left would take whole.
bool is_in_strand(const std::uint8_t* token) {
    switch (*token) {
    case token::constant:
    case token::numeric_vector:
    case token::zilde:
    case token::quad:
    case token::quote_quad:
    case token::system_variable:
    case token::niladic_name:
    case token::special_name:
    case token::root_space:
    case token::parent_space:
    case token::close_parenthesis:
    case token::close_bracket:
    case token::reference_end: return true;
    case token::extension:
        if (token[-3] == token::constant || token[-3] == token::numeric_vector) return true;
        [[fallthrough]];
    default: const symtab_entry* const name = name_at(token); return name && !is_function_class(name->classified());
    }
}

const std::uint8_t* before_group(const std::uint8_t* token) { // at the start of the line when nothing opens it
    unsigned open = 0;
    do {
        open += *token == token::close_parenthesis || *token == token::close_bracket;
        open -= *token == token::open_parenthesis || *token == token::open_bracket;
        token -= tok_token_bytes(token);
    } while (open != 0 && *token != token::line_start);
    return token;
}

const std::uint8_t* before_part(const std::uint8_t* token) {
    if (*token == token::close_parenthesis || *token == token::close_bracket) return before_group(token);
    return *token == token::reference_end ? tok_before_reference(token) : token - tok_token_bytes(token);
}

bool is_dyadic_operator(const std::uint8_t* token) {
    switch (*token) {
    case token::jot:
    case token::power_operator:
    case token::over:
    case token::rank_operator:
    case token::at:
    case token::stencil:
    case token::variant:
    case token::system_operator:
    case token::product_dot: return true;
    case token::control: return token[-1] == control::close_dyadic_operator;
    default: break;
    }
    const symtab_entry* const name = name_at(token);
    if (!name || name->classified() != name_class::op) return false;
    const held definition = exec_unwrapped(name->value);
    return op_is_dyadic_definition(definition.is(pocket_class::code_cell) ? definition.as<code_cell>()->code
                                                                          : definition);
}

} // namespace

const symtab_entry* exec_name_here(unsigned index) {
    const auto written = (*reg.name_table.as<pocket_list>())[index].as<symtab_entry>();
    const auto table = reg.current_table.as<symtab_entry>();
    return written->owner == table->owner ? written : sym_find_plain(table, written);
}

// a.b.c from its right end.
const std::uint8_t* tok_before_reference(const std::uint8_t* token) {
    do token -= 3 + (unsigned(token[-2]) << 8 | token[-1]);
    while (*token == token::reference_dot);
    return token;
}

bool exec_group_ends_in_operand() {
    const std::uint8_t* token = token_pointer();
    if (!is_in_strand(token)) return false;
    while (is_in_strand(token)) token = before_part(token);
    return is_dyadic_operator(token);
}

} // namespace zalvor
