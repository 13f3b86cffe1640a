// What scalar functions, ≡, ⍋ and ⍒ do with .NET's objects.
#include "codes/err.h"
#include "codes/token_codes.h"
#include "dotnet/bridge/net_call.h"
#include "dotnet/net_callbacks.h"
#include "dotnet/objects/net_objects.h"
#include "memory/values/pockutil.h"
#include "spaces/doors/net_doors.h"
#include "spaces/space.h"

#include <algorithm>

namespace zalvor {

namespace {

bool is_lost(held value) { // with a workspace that was loaded: it equals nothing but itself
    return ns_is_space(value) && !net_is_object(value) && net_is_class(pock_object_handle_of(value));
}

} // namespace

// False leaves the registers as they were, so that the caller can go on with its usual treatment.
bool scal_ref_dyadic(unsigned code) {
    if (!pock_object_handle_of(reg.left.value) && !pock_object_handle_of(reg.right.value)) return false; // the usual
    // The codes up to ≠ are those of arithmetic, logic and comparisons.
    const bool known = code <= token::not_equal && !is_lost(reg.left.value) && !is_lost(reg.right.value);
    // One .NET object is enough, on either side: an object plus 1 goes to .NET. A lost operand or
    // a code beyond not_equal does not.
    if (!known || !(net_is_object(reg.left.value) || net_is_object(reg.right.value))) return false;
    net_message request, answer;
    net_call(clr_operation::dyadic_operator, request.number(std::int32_t(code)).value(reg.left).value(reg.right),
             answer);
    reg.result.set(answer.next_value());
    return true;
}

bool scal_ref_match(held a, held b) {
    // The parameters are bare values that could move if APL ran meanwhile. While this guard lives,
    // net_run_apl_callback refuses to call functions on this thread.
    const net_without_callbacks nothing_moves;
    const net_place *const type = net_place_of(a), *const other = net_place_of(b);
    // Two places match by name alone, without a call. A place and an object go on to the next
    // test.
    if (type && other) return type->name == other->name;
    if (!net_is_object(a) || !net_is_object(b)) return false;
    net_message request, answer;
    request.number(token::equal).object(net_handle_of_value(a)).object(net_handle_of_value(b));
    net_call(clr_operation::dyadic_operator, request, answer);
    return answer.next_flag();
}

bool scal_ref_monadic(unsigned code) {
    if (!net_is_object(reg.right.value)) return false;
    net_message request, answer;
    net_call(clr_operation::monadic_operator, request.number(std::int32_t(code)).value(reg.right), answer);
    reg.result.set(answer.next_value());
    return true;
}

bool scal_ref_grade(bool ascending, word origin) {
    const pocket* const given = reg.right.get();
    // Empty arrays must leave here, since all_of is true for no items at all.
    if (!given->is_nested() || given->item_count() == 0) return false;
    const held* const items = reg.right->items();
    if (!std::all_of(items, items + given->item_count(), net_is_object)) return false;
    // Checked last, so a matrix with only .NET objects is a RANK ERROR, while one that also holds
    // a number goes back to the caller with false.
    if (given->rank() != 1) err_signal(err::rank);
    net_message request, answer;
    // The origin goes along because the indices in the answer are used as they come.
    net_call(clr_operation::grade, request.value(reg.right).number(ascending).number(std::int32_t(origin)), answer);
    reg.result.set(answer.next_value());
    return true;
}

} // namespace zalvor
