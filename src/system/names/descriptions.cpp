#include "system/names/descriptions.h"

#include "core/doors/callin.h"
#include "core/doors/external.h"
#include "core/quadsym.h"
#include "memory/values/fsup.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "runtime/text/text.h"
#include "runtime/text/utf.h"
#include "session/display/disp.h"
#include "session/display/source_text.h"
#include "spaces/space.h"

namespace zalvor {

namespace {

std::u16string_view element_word(element_type type) {
    using enum element_type;
    if (is_character(type)) return u"char";
    switch (type) {
    case boolean: return u"bool";
    case float64: return u"double";
    case nested: return u"nested";
    case cmpx: return u"complex";
    case rats: return u"rational";
    case decf_dpd:
    case decf_bid: return u"decimal";
    default: return u"int";
    }
}

std::u16string describe_array(pocket* array) {
    if (array->is_nested() && array->rank() == 0 && disp_has_lines(array->items()[0]))
        return u"Object rep of " + si_function_name(array->items()[0]);
    constexpr std::u16string_view by_rank[] = {u"Scalar: ", u"Vector: ", u"Matrix: ", u"Array: "};
    std::u16string text(by_rank[std::min<std::size_t>(array->rank(), std::size(by_rank) - 1)]);
    for (unsigned axis = 0; axis < array->rank(); ++axis)
        text += utf16_digits(array->shape()[axis]) + (axis + 1 < array->rank() ? u'x' : u' ');
    return text.append(element_word(array->element()));
}

} // namespace

std::u16string_view sym_class_word(const symtab_entry* entry) {
    constexpr int instance = 92, a_class = 94; // refined name classes
    switch (entry->classified()) {
    case name_class::undefined: return u"Undefined";
    case name_class::label: return u"Label";
    case name_class::variable: return u"Variable";
    case name_class::function: return u"Function";
    case name_class::op: return u"Operator";
    case name_class::method: return u"Method";
    case name_class::property: return u"Property";
    case name_class::system: return u"Session";
    case name_class::space:
        if (sysfn_entry_class(entry) == a_class) return u"Class";
        return sysfn_entry_class(entry) == instance ? u"Instance" : u"Namespace";
    default: return u"";
    }
}

std::u16string sym_describe_value(const symtab_entry* entry) {
    switch (entry->classified()) {
    case name_class::label: return u"Label ";
    case name_class::variable:
    case name_class::property:
        return entry->value->is_array() ? describe_array(entry->value.get())
                                        : sym_describe_shared_variable(entry->value);
    case name_class::function:
    case name_class::op:
    case name_class::method: return sym_describe_function(entry->value);
    case name_class::space: return std::u16string(sym_class_word(entry));
    default: return {};
    }
}

std::u16string sym_describe_function(held function) {
    if (na_is_association(function)) return pock_to_u16(function.as<na_assoc>()->declaration.get());
    if (const held defined = sysfn_function_of_name(function); disp_has_lines(defined)) {
        const std::vector<std::u32string> lines = disp_function_lines(defined, false);
        if (lines.empty()) return u"Locked";
        const std::u16string heading = utf16_from_utf32(lines[0]);
        return std::u16string(rt_trim_blanks(
            std::u16string_view(heading).substr(0, heading.find_first_of(is_tfn(defined) ? u";⍝" : u"⍝"))));
    }
    temp_entry shown{pock_share(function)};
    const exec_context aside;
    reg.right.take(shown);
    disp_format_array(disp_mode::format);
    shown.take(reg.result);
    const std::u16string rows = pock_to_u16(shown.get());
    return rows.substr(0, shown->rank() == 0 ? 1 : shown->shape()[shown->rank() - 1]);
}

std::int64_t sym_value_size(const slot& entry) {
    const auto value = [&] { return entry.value.as<symtab_entry>()->value; };
    if (entry.empty() || value().empty()) return 0;
    std::int64_t bytes = -1;
    err_guard([&] {
        if (value().is_pocket() && value()->is_plain() && value()->count == 1) pock_squeeze(value().get());
        bytes = std::int64_t(sysfn_value_size(value())) + entry->block_words() * sizeof(word);
    });
    return bytes;
}

bool sym_is_cell_variable(const symtab_entry* entry) {
    return entry->classified() == name_class::variable && exec_is_cell(entry->value) &&
           exec_kind_of(entry->value).store;
}

} // namespace zalvor
