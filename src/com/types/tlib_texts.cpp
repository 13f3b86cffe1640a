#include "com/types/tlib_texts.h"

#include "com/types/type_names.h"
#include "memory/values/nested_vector.h"
#include "memory/values/pockutil.h"

namespace zalvor {

namespace {

held text_value(const std::u16string& text) { return text.empty() ? pock_empty_text() : pock_from_wstr(text); }

held pair_of(const std::u16string& first, const std::u16string& second) {
    return pock_strand([&] { return text_value(first); }, [&] { return text_value(second); });
}

} // namespace

std::u16string tlib_type_text(const tlib_type& type) {
    const std::uint16_t kind = type.code & vt::base;
    if ((kind == ZALVOR_VT_DISPATCH || kind == vt::coclass) && !type.name.empty()) return type.name;
    if (kind != vt::user_defined && kind != vt::structure) return com_vartype_name(type.code);
    std::u16string text;
    if (type.code & ZALVOR_VT_BYREF) text += u"VT_PTR to ";
    if (type.code & ZALVOR_VT_ARRAY) text += u"VT_ARRAY of ";
    return text + (type.name.empty() ? u"VT_UNSUPPORTED" : type.name);
}

held tlib_member_signature(const tlib_member& member, signature_form form) {
    const std::u16string type = member.result ? tlib_type_text(*member.result) : u"";
    const word before = form == signature_form::property ? 2 : 1;
    return pock_vector_of(before + member.parameters.size(), [&](word i) {
        if (i < before) {
            if (form == signature_form::method) return pair_of(member.help, type);
            return text_value(i == 0 ? type : member.help);
        }
        const tlib_parameter& one = member.parameters[i - before];
        return pair_of(one.optional ? u"[" + one.name + u"]" : one.name, tlib_type_text(one.type));
    });
}

held tlib_pairs_value(const name_pairs& pairs) {
    temp_entry list{pock_vector_of(pairs.size(), [&](word i) { return pair_of(pairs[i].first, pairs[i].second); })};
    if (pairs.empty()) { // what such a pair would be
        temp_entry prototype{pair_of({}, {})};
        std::swap(*list->items(), prototype.value);
    }
    return list.give();
}

held tlib_enum_names(const tlib_library& library) {
    return pock_vector_of(library.enums.size(), [&](word i) { return text_value(library.enums[i].name); });
}

held tlib_enum_constants(const tlib_enum& of) {
    return pock_vector_of(of.constants.size(), [&](word i) {
        const tlib_constant& one = of.constants[i];
        return pock_strand([&] { return text_value(one.name); }, [&] { return pock_from_float(one.value); },
                           [&] { return text_value(one.help); });
    });
}

held tlib_enum_matrix(const tlib_enum& of) {
    constexpr word columns = 3;
    const word rows = of.constants.size();
    temp_entry matrix{pock_new_matrix(element_type::nested, rows, columns)};
    if (rows == 0) *matrix->items() = pock_empty_text();
    word next = 0;
    const auto append = [&](held made) { matrix->items()[next++] = made; };
    for (const tlib_constant& one : of.constants) {
        append(text_value(one.name));
        append(text_value(one.help));
        append(pock_from_float(one.value));
    }
    return matrix.give();
}

} // namespace zalvor
