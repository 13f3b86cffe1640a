/*
 * Runs what .NET asks of APL, and finds the full names of functions that .NET is to call. A
 * request comes in as a message on any thread, goes through `sync_` functions or the data
 * bindings, and its answer leaves in the same message with a status. `forbidden` turns most
 * requests away while a net_without_callbacks exists on that thread.
 */
#include "dotnet/calls/net_callbacks.h"

#include "codes/err.h"
#include "core/threads/sync.h"
#include "dotnet/binding/data_bindings.h"
#include "dotnet/bridge/net_messages.h"
#include "dotnet/objects/net_objects.h"
#include "dotnet/types/hosted_types.h"
#include "gui/objects/callers_space.h"
#include "memory/values/pockutil.h"
#include "spaces/space.h"

namespace zalvor {

namespace {

thread_local bool forbidden = false;

// In the space #.Shop the text Run becomes #.Shop.Run. The result depends on the current space, so
// callers enter the right one first.
std::u16string full_name(std::u16string_view text) {
    return ns_full_name(ns_deref_space(reg.current_space)) + u'.' + std::u16string(text);
}

// Spares ordinary texts the lookup: one with a blank and no dot is turned away unless it begins
// with #.
bool may_name_function(std::u16string_view text) {
    return ns_is_name(text) || text.starts_with(u'#') || text.find(u'.') != text.npos;
}

// The name is read at once, the argument only when `argument` is called; it follows the name in
// the message.
std::int32_t call_function(net_message& question, net_message& answer) {
    const callback_request request{.name = question.next_text(),
                                   .kind = caller_kind::dotnet,
                                   .argument = [&] { return question.next_value(); },
                                   .result = [&](slot& result) { answer.value(result); }};
    const std::int32_t status = sync_native_callback(request);
    if (status == sync_no_function) return std::int32_t(err::value);
    return status < 0 ? std::int32_t(err::interrupt) : status;
}

} // namespace

// Scopes may be nested: the former state comes back at the end, not simply false.
net_without_callbacks::net_without_callbacks() : before_(std::exchange(forbidden, true)) {}
net_without_callbacks::~net_without_callbacks() { forbidden = before_; }

std::u16string net_future_function(std::u16string_view text) {
    const in_callers_space names(below_assignment());
    return full_name(text);
}

std::u16string net_function_named(std::u16string_view text) {
    if (!may_name_function(text)) return {};
    const in_callers_space names(si_top());
    const symtab_entry* const entry = ns_lookup_dotted(text);
    return entry && entry->classified() == name_class::function ? full_name(text) : u"";
}

// Takes the message's content over and leaves the answer in its place. NONCE ERROR remains the
// status of whatever is forbidden or unknown. Bringing a workspace is allowed even while callbacks
// are forbidden.
std::int32_t net_run_apl_callback(clr_callback what, clr_message* message) noexcept {
    net_message question(std::exchange(*message, {})), answer;
    std::int32_t status = std::int32_t(err::nonce);
    if (what == clr_callback::call_function && !forbidden) status = call_function(question, answer);
    if (what == clr_callback::bound_data_changed && !forbidden) status = db_change_from_dotnet(question);
    if (what == clr_callback::use_member && !forbidden)
        status = sync_post_request([&] { net_serve_hosted_call(question, answer); });
    if (what == clr_callback::bring_workspace) status = sync_post_request([&] { net_bring_workspace(question); });
    if (status == clr_exception) {
        // What had been written before the exception must go, so that the answer begins with the
        // exception's object.
        answer.size = 0;
        sync_post_request([&] { answer.object(net_latest_exception()); });
    }
    if (status == 0 && answer.size == 0) answer.nothing();
    *message = answer.give();
    return status;
}

} // namespace zalvor
