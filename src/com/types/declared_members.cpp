#include "com/types/declared_members.h"

#include "codes/err.h"
#include "com/types/type_reader.h"
#include "memory/values/pockutil.h"

namespace zalvor {

namespace {

std::u16string text_of(held value) {
    if (!value->is_array() || !value->is_character()) err_signal(err::domain);
    if (value->rank() > 1) err_signal(err::rank);
    const std::u16string text = pock_to_u16(value.get());
    return text.substr(std::min(text.find_first_not_of(u' '), text.size()));
}

tlib_parameter ocx_parse_param_desc(held item, const tlib_library& names) {
    if (!item->is_array()) err_signal(err::domain);
    if (item->rank() != 1) err_signal(err::rank);
    const bool is_pair = item->is_nested() && item->item_count() == 2;
    if (item->is_nested() && item->item_count() > 2) err_signal(err::length);
    tlib_parameter one;
    if (is_pair) one.name = text_of(item->items()[0]);
    const std::optional<tlib_type> type =
        com_parse_type_string(text_of(item->is_nested() ? item->items()[is_pair] : item), names);
    if (!type) err_signal(err::domain);
    one.type = *type;
    one.optional = one.name.starts_with(u'[');
    if (one.optional) one.name = one.name.substr(1, one.name.find(u']') - 1);
    return one;
}

} // namespace

tlib_member ocx_parse_member_info(std::u16string name, slot& value, const tlib_library& names) {
    if (!value || !value->is_array() || value->rank() > 1) err_signal(err::domain);
    tlib_member member{.name = std::move(name)};
    if (value->is_character()) {
        member.result = ocx_parse_param_desc(value.value, names).type;
        return member;
    }
    if (value->item_count() == 0) return member;
    if (!value->is_nested()) err_signal(err::domain);
    const tlib_parameter result = ocx_parse_param_desc(value->items()[0], names);
    member.help = result.name;
    member.result = result.type;
    for (word i = 1; i < value->item_count(); ++i)
        member.parameters.push_back(ocx_parse_param_desc(value->items()[i], names));
    return member;
}

} // namespace zalvor
