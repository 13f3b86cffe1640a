/*
 * Carries a call to another program's object and brings back its result or its error.
 * com_argument_list shapes what APL gave into a nested vector, and com_invoke_member converts
 * that, makes the call and lets com_collect_results fill the slot. A failing status or an
 * unsuitable value comes back as a com_outcome, for the caller to signal; other errors pass
 * straight through. During the call itself ocx_immediate_events is switched, so that events the
 * object raises meanwhile can be answered.
 */
#include "com/client/com_calls.h"

#include "codes/err.h"
#include "codes/messages/object_messages.h"
#include "com/client/bare_interface.h"
#include "com/client/com_arguments.h"
#include "com/client/last_error.h"
#include "com/client/ole_client_class.h"
#include "com/values/from_value.h"
#include "core/doors/away.h"
#include "core/errors/qem.h"
#include "memory/heap/memory1.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "memory/values/unshare.h"
#include "spaces/space.h"
#include "spaces/sysvars/quadvar.h"

namespace zalvor {

com_callbacks ocx_immediate_events = com_callbacks::while_session_waits;

namespace {

bool is_put(const com_member_desc& member) { return member.how & (ZALVOR_PUT | ZALVOR_PUT_OBJECT); }

std::span<const tlib_parameter> parameters_of(const com_member_desc& member) {
    return member.row ? std::span<const tlib_parameter>(member.row->parameters) : std::span<const tlib_parameter>();
}

// A property that is described as such has no parameters but its new value.
void build(com_arguments& arguments, const com_member_desc& member, const slot& given) {
    if (!member.row) return arguments.com_build_late_args(given);
    // com_build_typed_args returns at once for a member without parameters, so the new value would
    // get lost. The type declared as the result serves as that of the one parameter.
    const bool lacks_value = is_put(member) && member.row->parameters.empty() && member.row->result;
    if (!lacks_value) return arguments.com_build_typed_args(given, member.row->parameters);
    const tlib_parameter value{.name = {}, .type = *member.row->result};
    arguments.com_build_typed_args(given, {&value, 1});
}

// Whether the call has a result. "Nothing" is one if 2041⌶ has set a value for it, or the member may return any type.
bool counts(const zalvor_value& result, const com_member_desc& member) {
    // Setting a property has no result, but arguments written back are still collected.
    if (is_put(member)) return false;
    if (result.type != ZALVOR_VT_EMPTY && result.type != ZALVOR_VT_VOID) return true;
    return com_substitute(substitute::of_nothing) ||
           (member.row && member.row->result && member.row->result->code == ZALVOR_VT_VARIANT);
}

const tlib_type* declared_result(const com_member_desc& member) {
    return member.row && member.row->result ? &*member.row->result : nullptr;
}

void com_collect_results(com_variant& result, const com_member_desc& member, const com_arguments& arguments,
                         slot& into) {
    // The common case: a lone result goes into the slot without a list being built.
    if (!arguments.has_places() && result.type != ZALVOR_VT_EMPTY && result.type != ZALVOR_VT_VOID && !is_put(member))
        return into.set(com_variant_to_array(result, declared_result(member)));
    held_list all;
    if (counts(result, member)) {
        // Gets here only for a member described as returning any type, since without a substitute
        // nothing else makes an empty result count.
        if (result.type == ZALVOR_VT_EMPTY && !com_substitute(substitute::of_nothing)) result.type = ZALVOR_VT_NULL;
        all.push(com_variant_to_array(result, declared_result(member)));
    }
    arguments.collect_places(all, parameters_of(member));
    // Without values the slot is emptied, and one value stands by itself. A result of 5 with 'ab'
    // written back gives the two items 5 and 'ab'.
    if (all.empty()) return into.release();
    if (all.size() == 1) return into.set(all.pop());
    into.set(all.finish());
    pock_simplify(into);
}

struct events_at_once { // while an object is being called
    // The earlier value is kept, not a fixed one, so calls within calls unwind properly, also when
    // an error ends the block.
    const com_callbacks before = std::exchange(ocx_immediate_events, com_callbacks::at_once);
    ~events_at_once() { ocx_immediate_events = before; }
};

} // namespace

void com_outcome::signal() const {
    text.empty() ? err_signal(err::domain) : err_signal(err::domain, why::ole_text_alone, text);
}

com_outcome com_invoke_member(object_number client, const ole_client& of, const com_member_desc& member,
                              const slot& arguments, slot& result) {
    const com_object object = of.object; // the call may end the client
    const auto described = of.interface;
    if (!object) err_signal(err::value);
    try {
        com_arguments given;
        build(given, member, arguments);
        com_variant answer;
        com_fault fault;
        // The answer and the fault are filled by the callee, so both are declared outside the
        // block of the call. A put offers no room for an answer.
        zalvor_call call{member.id, member.how, given.count(), given.first(), is_put(member) ? nullptr : &answer,
                         &fault};
        std::int32_t status;
        {
            // Both guards last just for the calls in this block: the interrupt check and all
            // conversion of results come after they have ended.
            const events_at_once meanwhile;
            const exec_away outside;
            status = object->invoke(object.get(), &call);
            // An object that can't be called by number may still be a bare interface, with a
            // function at the member's place. If it isn't, the same status comes back and is
            // treated as a failure below.
            if (status == ZALVOR_E_NOTIMPL) status = com_call_vtable(object, member.row, call);
        }
        // This goes before the status: an interrupted event callback sets the pending interrupt,
        // which is to end the call rather than some error the object made of it.
        ws_meet_interrupt();
        if (status < 0) return {false, ocx_record_last_error(client, status, fault)};
        com_collect_results(answer, member, given, result);
        return {true, {}};
    } catch (const apl_error& error) { // a value that cannot be converted
        // This covers arguments on their way out and results on their way in, as both are
        // converted inside the try.
        const bool of_conversion =
            error.number == err::domain || error.number == err::length || error.number == err::rank;
        if (!of_conversion) throw;
        return {false, dmx_message_text(error.message, error.text)};
    }
}

held com_no_arguments() {
    // An empty nested vector still has room for one item, its prototype, which is filled with an
    // empty text.
    temp_entry none{pock_new(element_type::nested, 1, 0)};
    *none->items() = pock_empty_text();
    return none.give();
}

held com_argument_list(const slot& given, const tlib_member* row) {
    constexpr int splits_values = 2;
    const auto one = [&] {
        temp_entry list{pock_new(element_type::nested, 1, 1)};
        *list->items() = pock_share(given.value);
        return list.give();
    };
    if (!given) return com_no_arguments();
    // A simple scalar becomes the only item. An enclosed text is not simple and is split below, so
    // ⊂'ab' passes 'ab' as one argument.
    if (!given->is_array() || given->is_simple_scalar()) return one();
    const bool is_text = given->is_character() && given->rank() <= 1;
    // Without a description, matrices and texts go whole and other vectors item by item, whatever
    // ⎕WX says.
    bool whole = given->rank() > 1 || is_text;
    if (row) {
        const auto required = std::ranges::count_if(row->parameters, [](const auto& p) { return !p.optional; });
        const bool splits = pock_item_int(sysfn_sysvar_slot(sysvar::wx)->get(), 0, 0) & splits_values;
        // If the bit is set in ⎕WX, even texts and matrices are split. If not, 'ab' goes whole to
        // a method that requires one argument, but as 'a' and 'b' to one that requires two.
        whole = !splits && (given->rank() > 1 || (is_text && required <= 1));
    }
    if (whole) return one();
    temp_entry list;
    const word count = given->item_count();
    list.set(pock_new(element_type::nested, 1, count));
    // The places are cleared before any item is fetched, so the list can be released if that fails
    // halfway. An empty list has one place too, for its prototype.
    std::fill_n(list->items(), std::max<word>(count, 1), held{});
    temp_entry source{pock_share(given.value)};
    for (word i = 0; i < count; ++i) {
        const held item = pock_item_at(source, i);
        list->items()[i] = item;
    }
    return list.give();
}

} // namespace zalvor
