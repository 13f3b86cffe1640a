/*
 * Turns the items of an APL argument into the array of variants that a call passes, and reads back
 * what the callee wrote. The two build methods walk the items, one matching them to described
 * parameters by position or name, the other passing each as any type. Both store through put,
 * which fills gaps and gives each by-reference parameter a variant of its own. The object must
 * outlive the call, as the callee gets pointers into it, and collect_places is of use only
 * afterwards.
 */
#include "com/client/com_arguments.h"

#include "codes/err.h"
#include "codes/messages/object_messages.h"
#include "com/types/tlib_texts.h"
#include "com/values/from_value.h"
#include "com/values/to_value.h"
#include "memory/values/pockutil.h"
#include "runtime/text/text.h"

#include <algorithm>
#include <functional>

namespace zalvor {

namespace {

// In COM automation an omitted optional argument is passed as an error value with this code, so
// the later arguments keep their positions.
com_variant left_out() {
    com_variant value;
    value.type = ZALVOR_VT_ERROR;
    value.i4 = ZALVOR_PARAMETER_NOT_FOUND;
    return value;
}

// ('name' value): the parameter of that name, in whatever letter case.
std::optional<std::size_t> com_named_arg_param(const slot& item, std::span<const tlib_parameter> parameters) {
    // The name must be a character vector, so a one-letter name given as a scalar doesn't count. A
    // pair whose text matches no parameter is passed on as an ordinary value.
    const bool is_pair = item && item->is_array() && item->is_nested() && item->rank() == 1 && item->item_count() == 2;
    if (!is_pair || !item->items()[0]->is_character() || item->items()[0]->rank() != 1) return {};
    const std::u16string name = pock_to_u16(item->items()[0].get());
    const auto found = std::ranges::find_if(
        parameters, [&](const tlib_parameter& one) { return !one.name.empty() && rt_wcsicmp(one.name, name) == 0; });
    return found == parameters.end() ? std::nullopt : std::optional(std::size_t(found - parameters.begin()));
}

bool may_be_left_out(const tlib_parameter& parameter) { return parameter.optional; }

held argument_at(const slot& given, word i) { return given->is_nested() ? given->items()[i] : given.value; }

com_variant converted(slot& value, const tlib_parameter& to) {
    try {
        return com_array_to_variant(value, to.type);
    } catch (const apl_error& error) {
        // Only these three errors, and only without a message of their own, are reworded to tell
        // which argument is at fault; others go on unchanged.
        const bool is_unsuitable =
            error.number == err::domain || error.number == err::length || error.number == err::rank;
        if (!is_unsuitable || error.message) throw;
        const std::u16string which = to.name.empty() ? u"The value" : u"Argument " + to.name;
        err_signal(err::domain, why::ole_text_alone, which + u" can't be a " + tlib_type_text(to.type));
    }
}

void check_count(word given, std::size_t least, std::size_t most) {
    if (given >= least && given <= most) return;
    // With 1 given and 2 to 3 allowed the text ends in "needed: 2 to 3"; where both limits are 2,
    // it ends in "needed: 2".
    const std::u16string range = least == most ? u"" : rt_qprintf(u"%lu to ", least);
    err_signal(err::length, why::ole_text_alone,
               rt_qprintf(u"Number of arguments: %lu; needed: ", given) + range + rt_qprintf(u"%lu", most));
}

} // namespace

void com_arguments::put(std::size_t position, slot& value, const tlib_parameter& as) {
    while (position >= passed_.size()) passed_.push_back(left_out());
    // The loop above has made passed_ long enough, so 3 put at position 2 of an empty list leaves
    // positions 0 and 1 as left out.
    com_variant& passed = passed_[position] = converted(value, as);
    if (!(as.type.code & ZALVOR_VT_BYREF)) return;
    // The variant is allocated by itself, so its address stays valid when places_ grows. The
    // argument is then just a pointer to it, with the type of the value it leads to.
    com_variant* const place = places_.emplace_back(std::make_unique<com_variant>(std::move(passed))).get();
    passed.type = std::uint16_t(ZALVOR_VT_BYREF | place->type);
    passed.place = place;
}

void com_arguments::com_build_typed_args(const slot& given, std::span<const tlib_parameter> parameters) {
    const word count = given->item_count();
    const auto required = std::size_t(std::ranges::count_if(parameters, std::not_fn(may_be_left_out)));
    if (parameters.empty()) return; // a member without parameters gets none, whatever is given
    // Empty and named items are counted like others.
    check_count(count, required, parameters.size());
    std::size_t position = 0;
    passed_.reserve(count);
    for (word i = 0; i < count; ++i, ++position) {
        temp_entry item{pock_share(argument_at(given, i))};
        // The position moves on all the same, and the next put fills the gap. An empty item at the
        // end is thus not passed at all: 1 and an empty item make one argument.
        if (!item) continue;
        if (const auto named = com_named_arg_param(item, parameters)) { // items behind it are for the next parameters
            position = *named;
            // The value gets a reference of its own before the pair that holds it is let go.
            item.set(pock_share(item->items()[1]));
        }
        // The count alone can't rule this out: with parameters A and B, the items ('B' 1) and 2
        // would put the 2 at position 2.
        if (position >= parameters.size()) err_signal(err::length);
        put(position, item, parameters[position]);
    }
}

void com_arguments::com_build_late_args(const slot& given) {
    for (word i = 0; i < given->item_count(); ++i) {
        // Names aren't looked for here, since there are no parameters to match; a pair is passed
        // as a value.
        temp_entry item{pock_share(argument_at(given, i))};
        if (item) put(i, item, {.type = {.code = ZALVOR_VT_VARIANT}});
    }
}

void com_arguments::collect_places(held_list& into, std::span<const tlib_parameter> parameters) const {
    // The values come in the order of the arguments, whatever the order in which the places were
    // made.
    for (std::size_t i = 0; i < passed_.size(); ++i)
        if (passed_[i].type & ZALVOR_VT_BYREF)
            into.push(com_variant_to_array(*passed_[i].place, i < parameters.size() ? &parameters[i].type : nullptr));
}

} // namespace zalvor
