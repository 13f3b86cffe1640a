/*
 * Carries out a call from another program on a member of a served namespace. srv_invoke_member
 * looks up the name in the current namespace, which must already be the server's, and either reads
 * or sets a variable or runs a function. Arguments are converted by the types declared for the
 * member, or without a type if there are none, and results go back the same way. An error in the
 * function becomes fault details for the client, and a function that ends normally can still
 * report a failure through LastError. Callbacks that would run at once are put off meanwhile.
 */
#include "com/server/served_call.h"

#include "codes/err.h"
#include "com/client/com_calls.h"
#include "com/client/last_error.h"
#include "com/types/tlib_texts.h"
#include "com/values/from_value.h"
#include "com/values/to_value.h"
#include "core/doors/callin.h"
#include "core/errors/dmx.h"
#include "core/errors/qem.h"
#include "core/threads/sync.h"
#include "gui/classes/codes/foreign_codes.h"
#include "memory/heap/memory1.h"
#include "memory/values/fsup.h"
#include "memory/values/nested_vector.h"
#include "memory/values/pockutil.h"
#include "memory/values/unshare.h"
#include "runtime/text/utf.h"
#include "spaces/levels.h"
#include "spaces/thread.h"

namespace zalvor {

namespace {

// Null if the member has no declaration or its declaration names no result; callers then fall back
// to VT_VARIANT.
const tlib_type* result_type(const served_member& member) {
    return member.declared && member.declared->result ? &*member.declared->result : nullptr;
}

void give_result(const served_member& member, slot& value, zalvor_call& call) {
    // The client may not want a result, and a function without one leaves value empty.
    if (!call.result || !value) return;
    const tlib_type any{.code = ZALVOR_VT_VARIANT}, *const type = result_type(member);
    *call.result = com_array_to_variant(value, type && type->code != ZALVOR_VT_VOID ? *type : any).give();
}

// A single argument as it is, several as a vector. Those that are left out at the end don't count.
held srv_args_from_dispparams(const served_member& member, const zalvor_call& call) {
    // Of a value followed by two arguments of type VT_ERROR only the value counts, so it is passed
    // as it is and not as a vector. One left out in the middle stays, or the later ones would
    // move.
    std::uint32_t count = call.count;
    while (count && call.arguments[count - 1].type == ZALVOR_VT_ERROR) --count;
    const auto argument = [&](word i) {
        // Arguments beyond the declared parameters are converted without a type.
        const bool typed = member.declared && i < member.declared->parameters.size();
        return com_variant_to_array(call.arguments[i], typed ? &member.declared->parameters[i].type : nullptr);
    };
    if (count == 0) return {};
    if (count == 1) return argument(0);
    temp_entry all{pock_vector_of(count, argument)};
    pock_simplify(all);
    return all.give();
}

// What the session would show of it: DOMAIN ERROR: Divide by zero. And where: Half[1].
std::u16string latest_error() {
    std::u16string text = dmx_error_text();
    if (text.empty()) text = sysfn_error_message(err::interrupt); // which has no name where it stops at a line
    if (const std::u16string reason = dmx_reason(); !reason.empty()) text += u": " + reason;
    // Without diagnostics there is no line to point to, and the message stands alone.
    if (thr_running()->diagnostics.empty()) return text;
    const temp_entry lines{dmx_property_value(thr_running()->diagnostics.as<dmx_record>(), dmx_property::dm)};
    if (!lines->is_nested() || lines->item_count() < 2) return text;
    const std::u16string line = pock_to_u16(lines->items()[1].get());
    // The second line of the DM begins with the function and line number. In "Half[1] 1÷0" the "]
    // " is at 6, so the first 7 characters, Half[1], are added in parentheses.
    const std::size_t end = line.find(u"] ");
    return end == line.npos ? text : text + u" (" + line.substr(0, end + 1) + u")";
}

std::int32_t srv_fill_excepinfo(object_number server, std::uint32_t error, zalvor_fault* fault) {
    // With no place for details the client gets just the status; otherwise ZALVOR_EXCEPTION tells
    // it to look at the fault.
    if (!fault) return ZALVOR_E_FAIL;
    fault->code = std::int32_t(error);
    fault->description = com_new_text(utf8_from_utf16(latest_error()));
    fault->source = com_new_text(utf8_from_utf16(server ? ole_progid_text(server) : u"zalvor"));
    return ZALVOR_EXCEPTION;
}

std::int32_t srv_call_function(object_number server, const served_member& member, const symtab_entry* entry,
                               zalvor_call& call) {
    const std::uint32_t header_flags = entry->value.as<function_object>()->header_flags();
    const bool takes_right = header_flags & header::right, gives_result = header_flags & header::result;
    // The function is held by a reference of its own, as it may replace or erase its own name
    // while it runs.
    const temp_entry function{pock_share(entry->value)};
    const temp_entry right{srv_args_from_dispparams(member, call)};
    // It is wrong both ways: arguments for a function that takes none, and none for one that needs
    // them.
    if (takes_right != bool(right)) return ZALVOR_E_INVALIDARG;
    temp_entry result;
    const call_options how{.kind = caller_kind::com_event, .result_expected = gives_result, .quiet = true};
    const std::uint32_t error = sync_call_while_waiting(how, nullptr, takes_right ? &right : nullptr, function,
                                                        gives_result ? &result : nullptr);
    if (error) {
        // The fault is filled straight away, while the diagnostics still describe this error.
        const std::int32_t status = srv_fill_excepinfo(server, error, call.fault);
        // Whoever waits for the function in this session, its caller or one further out, isn't to go on either.
        if (err_is_interrupt(error)) ws_interrupt_pending = true;
        return status;
    }
    // Only the conversion of the result is guarded here; errors inside the function were dealt
    // with above.
    try {
        give_result(member, result, call);
        return ZALVOR_S_OK;
    } catch (const apl_error& failed) {
        // A full workspace, a request or an interrupt says nothing about the value, so these go on
        // as they are. So does any error when there is no fault to describe it in.
        const bool is_of_value =
            failed.number != err::ws_full && !failed.is_request() && !err_is_interrupt(failed.number);
        if (!is_of_value || !call.fault) throw;
        const std::u16string type = result_type(member) ? tlib_type_text(*result_type(member)) : u"VT_VARIANT";
        const std::u16string& name = member.function.empty() ? member.name : member.function;
        call.fault->description = com_new_text(utf8_from_utf16(u"The result of " + name + u" can't be a " + type));
        return ZALVOR_TYPE_MISMATCH;
    }
}

// Reading is tested first, so a call marked as both GET and PUT reads. A variable takes no
// arguments when read and exactly one when set.
std::int32_t srv_access_variable(const served_member& member, symtab_entry* entry, zalvor_call& call) {
    if (call.how & ZALVOR_GET) {
        if (call.count != 0) return ZALVOR_BAD_COUNT;
        temp_entry value{pock_share(entry->value)};
        give_result(member, value, call);
        return ZALVOR_S_OK;
    }
    if (!(call.how & (ZALVOR_PUT | ZALVOR_PUT_OBJECT))) return ZALVOR_E_FAIL;
    if (call.count != 1) return ZALVOR_BAD_COUNT;
    // The new value is converted before the entry is touched, so a failed conversion leaves the
    // variable as it was. After the swap value holds the old contents, which are released at the
    // end, before the reference to the entry.
    temp_entry name{pock_share(entry)}, value{com_variant_to_array(call.arguments[0], result_type(member))};
    std::swap(name.value.as<symtab_entry>()->value, value.value);
    return ZALVOR_S_OK;
}

// The function may say by LastError what went wrong.
std::int32_t told_by_function(object_number server, zalvor_call& call) {
    temp_entry told{pock_share(gui_stored(server, prop::last_error))};
    if (!told) return ZALVOR_S_OK;
    // A client without a fault still gets the status; the details go into unread and are dropped.
    com_fault unread;
    return ocx_exception_to_excepinfo(told, call.fault ? *call.fault : unread);
}

} // namespace

std::int32_t srv_invoke_member(object_number server, const served_member& member, zalvor_call& call) {
    // The destructor restores the earlier setting on each way out, exceptions included, so calls
    // within calls unwind in order.
    const struct events_wait {
        const com_callbacks before = std::exchange(ocx_immediate_events, com_callbacks::later);
        ~events_wait() { ocx_immediate_events = before; }
    } meanwhile;
    // An old LastError is cleared first, or told_by_function would report it as the outcome of
    // this call.
    if (server && gui_stored(server, prop::last_error)) {
        temp_entry none;
        gui_store(server, prop::last_error, none);
    }
    // A member can be carried out by a function of another name. In that case the test below of
    // whether the name itself is seen doesn't apply.
    symtab_entry* const entry = sym_lookup(member.function.empty() ? member.name : member.function, insert::no);
    const name_class is = entry ? entry->classified() : name_class::undefined;
    if (is == name_class::undefined) return ZALVOR_MEMBER_NOT_FOUND;
    const bool is_seen = is == name_class::variable ? member.seen_as_variable : member.seen_as_function;
    if (member.function.empty() && !is_seen) return ZALVOR_MEMBER_NOT_FOUND;
    // Variables held in a cell, shared or external, are not served: they fall through to the next
    // line and fail there.
    if (is == name_class::variable && !exec_is_cell(entry->value)) return srv_access_variable(member, entry, call);
    if (is != name_class::function || !is_tfn(entry->value)) return ZALVOR_E_FAIL;
    const std::int32_t status = srv_call_function(server, member, entry, call);
    // The function may have destroyed its own server, so that is tested before LastError is read.
    // After a failure LastError isn't consulted, which keeps the fault already filled in.
    return status == ZALVOR_S_OK && gui_is_live(server) ? told_by_function(server, call) : status;
}

} // namespace zalvor
