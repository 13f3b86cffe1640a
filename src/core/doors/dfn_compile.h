// Compiling a function to stored bytecode, by 400⌶ or by itself.
#pragma once

#include "codes/action.h"
#include "codes/err.h"
#include "memory/layouts.h"

namespace zalvor {

// How the compiler learns what names outside the function are: not at all, from ⎕NC and ⎕AT, or from functions of the
// user's in a namespace.
enum class bc_context { none, built_in, space };

struct bc_options {
    name_class left_operand = name_class::undefined, right_operand = name_class::undefined;
    bool report = false; // the result register gets a row for each problem
    bc_context context = bc_context::none;
    const slot* space = nullptr;
};

// A function that cannot be compiled stays as it is. Only a report signals WS FULL.
void dfn_compile(const slot& function, const bc_options& how = {});
void bc_uncompile(const slot& function);

// When functions are compiled unasked.
namespace bc_automatic {
enum moment : unsigned { fixed = 1, operator_applied = 2, braces_read = 4, all = 7 };
constexpr unsigned shift = 1;
inline unsigned level() { return reg.compiler_control >> shift & all; }
} // namespace bc_automatic
bool bc_compiles_when(bc_automatic::moment moment);

} // namespace zalvor
