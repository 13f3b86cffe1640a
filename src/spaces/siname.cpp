#include "spaces/stack.h"

namespace zalvor {

namespace {

// Line 0 of a function's code holds the token value of its own name, in the form that labels have.
unsigned own_name_index(const code_pocket::line& header) {
    constexpr unsigned last_direct = 3984 + token::first_name;
    const unsigned code = header.label();
    return code <= last_direct && code >= token::first_name ? code - token::first_name : 4095 - code;
}

} // namespace

std::u16string si_function_name(held function) {
    if (!function.is_pocket()) return {};
    if (function->kind() == pocket_class::function) {
        const auto f = function.as<function_object>();
        const unsigned index = own_name_index(f->lines()->lines()[0]);
        const auto names = f->names.as<pocket_list>();
        return index < names->size() ? std::u16string((*names)[index].as<symtab_entry>()->text()) : std::u16string();
    }
    if (is_dfn(function) && function.as<dfn_frame>()->name.is_pocket())
        return std::u16string(function.as<dfn_frame>()->name.as<symtab_entry>()->text());
    return {};
}

} // namespace zalvor
