#include "system/names/textforms.h"

#include "codes/err.h"
#include "core/doors/external.h"
#include "core/functions/function.h"
#include "core/quadsym.h"
#include "memory/values/pockutil.h"
#include "runtime/text/text.h"
#include "session/display/asarray.h"
#include "session/display/source_text.h"
#include "spaces/levels.h"

namespace zalvor {

namespace {

using text_lines = std::vector<std::u32string>;

// Of the private ones and the accessors too, which are no names outside their class.
symtab_entry* function_of_class(std::u16string_view name) {
    const std::vector<std::u16string> path = ns_split_path(rt_trim_blanks(name));
    const space_guard back;
    for (std::size_t i = 0; i + 1 < path.size(); ++i)
        if (!ns_enter_segment(path[i])) return nullptr;
    const bool in_class = path.size() > 1 && ns_current_space()->flags & space_flag::is_class;
    return in_class ? sym_defined_in(oo_class_member_table(ns_current_space()), path.back()) : nullptr;
}

// The function in the right-argument register, or that of the name there. Empty when the name stands for something
// else.
held function_argument() {
    tfn_disclose_representation(reg.right);
    if (!reg.right->is_array()) return pock_share(reg.right.value);
    const std::u16string name = sysfn_text_argument();
    symtab_entry* entry = ns_lookup_dotted(name);
    if (!entry || entry->classified() == name_class::undefined) entry = function_of_class(name);
    if (!entry) return {};
    entry = ns_resolve_alias(entry);
    const bool is_function = entry->classified() == name_class::function || entry->classified() == name_class::op;
    return is_function ? pock_share(sysfn_function_of_name(entry->value)) : held{};
}

held nested_lines(const text_lines& lines) { return pock_from_texts(lines); }

held matrix_of_lines(const text_lines& lines) { return pock_text_matrix(lines); }

// Each line ends with a carriage return, except the closing ∇.
held listing(const text_lines& lines) {
    std::u32string text;
    for (const std::u32string& line : lines) text += (text.empty() ? U"" : U"\r") + line;
    return pock_from_u32str(text);
}

held in_form(slot& function, held (*form)(const text_lines&), text_lines (*lines_of)(held)) {
    if (function.empty() || exec_external_function(function.value)) return form({});
    if (disp_has_lines(function.value)) return form(lines_of(function.value));
    disp_as_array(function); // no text could bring back a derived function: it shows its parts
    return function.give();
}

action give_form(held (*form)(const text_lines&), text_lines (*lines_of)(held)) {
    temp_entry function{function_argument()};
    return give(in_form(function, form, lines_of));
}

text_lines lines_of_function(held function) { return disp_function_lines(function); }

} // namespace

held io_function_representation(held function) {
    temp_entry shown{pock_share(function)};
    return in_form(shown, nested_lines, lines_of_function);
}

action io_quad_nr() { return give_form(nested_lines, lines_of_function); }
action io_quad_cr() { return give_form(matrix_of_lines, lines_of_function); }
action io_quad_vr() { return give_form(listing, disp_listing); }

} // namespace zalvor
