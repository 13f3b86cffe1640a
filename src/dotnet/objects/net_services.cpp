// Services of ⌶ about .NET as such.
#include "codes/err.h"
#include "codes/messages/general_messages.h"
#include "core/quadsym.h"
#include "dotnet/bridge/net_call.h"
#include "dotnet/net_domains.h"
#include "dotnet/net_names.h"
#include "dotnet/objects/net_objects.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "spaces/doors/net_doors.h"

#include <map>

namespace zalvor {

// Only a type that net_find_type knows gets as far as .NET: a 0 ends in DOMAIN ERROR before any
// request is made.
action net_type_object() {
    const word type = net_find_type(sysfn_text_argument());
    if (type == 0) err_signal(err::domain);
    net_message request, answer;
    net_call(clr_operation::type_object, request.object(type), answer);
    return give(answer.next_value());
}

// The checks run from nested to rank to length, so items 0 and 1 are sure to be there when they
// are read. A simple argument is a DOMAIN ERROR, whatever its length.
action net_using_handle_ibeam() {
    if (!reg.right->is_nested()) err_signal(err::domain);
    if (reg.right->rank() != 1) err_signal(err::rank);
    if (reg.right->item_count() != 2) err_signal(err::length);
    const word type = net_handle_of_value(reg.right->items()[0]);
    if (type == 0) err_signal(err::domain);
    temp_entry value{pock_share(reg.right->items()[1])};
    net_message request, answer;
    net_call(clr_operation::make_value, request.value(value).object(type), answer);
    return give(answer.next_value());
}

// Counts are added up by type name over all domains: 3 objects in one and 2 in another give one
// row with 5. The map also puts the rows in the order of their names.
action net_type_info() {
    std::map<std::u16string, std::int32_t> counts;
    for (const clr_domain domain : net_all_domains()) {
        net_message request, answer;
        net_call(clr_operation::count_objects, request.in_domain(domain), answer);
        // The answer holds the number of types, then a name and a count for each, so the reads
        // must keep this order.
        for (word types = answer.next_number(); types-- != 0;) {
            const std::u16string name = answer.next_text();
            counts[name] += std::int32_t(answer.next_number());
        }
    }
    temp_entry table{pock_new_matrix(element_type::nested, counts.size(), 2)};
    // Without counts the table has 0 rows, and this item is its prototype.
    if (counts.empty()) *table->items() = pock_empty_text();
    word next = 0;
    for (const auto& [name, count] : counts) {
        const held text = pock_from_wstr(name); // may move the table
        table->items()[next++] = text;
        const held number = pock_from_int(count);
        table->items()[next++] = number;
    }
    return give(table.give());
}

action net_load_assembly_ibeam() {
    net_message request, answer;
    net_call(clr_operation::load_assembly, request.text(sysfn_text_argument()), answer);
    return give(answer.next_value());
}

action net_exception_text_ibeam() {
    constexpr std::int32_t narrow = 2, wide = 4; // bytes of a character, as ⍺ may say: the text is the same for both
    // The longest length that the caller wants, from 0 up.
    const auto room = word(pock_require_numeric_singleton(reg.right.value, 0, INT32_MAX, why::invalid_right_argument));
    if (reg.left && !reg.left.empty()) {
        const std::int32_t width =
            pock_require_numeric_singleton(reg.left.value, narrow, wide, why::invalid_left_argument);
        // The range check above lets 3 through, which is neither of the widths.
        if (width != narrow && width != wide) err_signal(err::domain, why::invalid_left_argument);
    }
    return give(pock_from_wstr(net_shortened(net_exception_text(), room)));
}

} // namespace zalvor
