// Services of ⌶ about .NET as such.
#include "codes/err.h"
#include "codes/messages.h"
#include "dotnet/bridge/net_call.h"
#include "dotnet/objects/net_names.h"
#include "dotnet/objects/net_objects.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"

namespace zalvor {

namespace {

std::u16string text_argument() {
    if (!reg.right->is_character()) err_signal(err::domain);
    if (reg.right->rank() > 1) err_signal(err::rank);
    return pock_to_u16(reg.right.get());
}

} // namespace

action net_type_object() {
    const word type = net_find_type(text_argument());
    if (type == 0) err_signal(err::domain);
    net_message request, answer;
    net_call(clr_operation::type_object, request.object(type), answer);
    return give(answer.next_value());
}

action net_load_assembly_ibeam() {
    net_message request, answer;
    net_call(clr_operation::load_assembly, request.text(text_argument()), answer);
    return give(answer.next_value());
}

action net_exception_text_ibeam() {
    constexpr std::int32_t narrow = 2, wide = 4;
    const auto room = word(pock_require_numeric_singleton(reg.right.value, 0, INT32_MAX, why::invalid_right_argument));
    if (reg.left && !reg.left.empty()) {
        const std::int32_t width =
            pock_require_numeric_singleton(reg.left.value, narrow, wide, why::invalid_left_argument);
        if (width != narrow && width != wide) err_signal(err::domain, why::invalid_left_argument);
    }
    return give(pock_from_wstr(net_shortened(net_exception_text(), room)));
}

} // namespace zalvor
