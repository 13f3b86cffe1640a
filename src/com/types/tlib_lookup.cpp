#include "com/types/tlib_lookup.h"

#include "com/component.h"
#include "runtime/text/text.h"

namespace zalvor {

namespace {

template <class Wanted> tlib_found rows_of(const tlib_interface& of, Wanted wanted) {
    const auto first = [&](const std::vector<tlib_member>& table) -> const tlib_member* {
        for (const tlib_member& row : table)
            if (wanted(row)) return &row;
        return nullptr;
    };
    return {first(of.methods), first(of.properties), first(of.gets), first(of.puts), first(of.object_puts)};
}

} // namespace

const tlib_member* tlib_found::any() const {
    for (const tlib_member* const row : {method, property, get, put, object_put})
        if (row) return row;
    return nullptr;
}

tlib_found tlib_lookup_member(const tlib_interface& of, std::u16string_view name, letter_case as) {
    return rows_of(of, [&](const tlib_member& row) {
        return as == letter_case::exact ? row.name == name : rt_wcsicmp(row.name, name) == 0;
    });
}

tlib_found tlib_lookup_member(const tlib_interface& of, std::int32_t id) {
    return rows_of(of, [&](const tlib_member& row) { return row.id == id; });
}

std::vector<tlib_member>* tlib_table_for(tlib_interface& of, std::uint32_t how) {
    switch (how) {
    case ZALVOR_CALL: return &of.methods;
    case ZALVOR_GET: return &of.gets;
    case ZALVOR_PUT: return &of.puts;
    case ZALVOR_PUT_OBJECT: return &of.object_puts;
    case plain_property: return &of.properties;
    default: return nullptr;
    }
}

const tlib_constant* tlib_lookup_enum_constant(const tlib_enum& of, std::u16string_view text) {
    for (const tlib_constant& one : of.constants)
        if (one.name == text || (!one.help.empty() && one.help == text)) return &one;
    return nullptr;
}

bool tlib_is_callable(const tlib_found& member) {
    const auto takes_some = [](const tlib_member* row, std::size_t beside) {
        return row && row->parameters.size() > beside;
    };
    return member.method || takes_some(member.get, 0) || takes_some(member.put, 1) || takes_some(member.object_put, 1);
}

} // namespace zalvor
