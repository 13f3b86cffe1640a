/*
 * Runs what .NET asks of APL and sends back a result or a failure. net_run_apl_callback is the way
 * in: it takes the message as a question, chooses the handler by kind and puts the answer in the
 * question's place. The functions called are described by net_function records, made when a name
 * or binding is handed to .NET, and are looked up when the call comes. Errors are noted while they
 * are current and written to the answer later. A flag for each thread refuses calls while a
 * net_without_callbacks lives.
 */
#include "dotnet/net_callbacks.h"

#include "codes/err.h"
#include "core/doors/away.h"
#include "core/threads/sync.h"
#include "dotnet/binding/data_bindings.h"
#include "dotnet/bridge/net_call.h"
#include "dotnet/bridge/net_places.h"
#include "dotnet/bridge/net_workers.h"
#include "dotnet/net_messages.h"
#include "dotnet/objects/net_objects.h"
#include "dotnet/types/hosted_types.h"
#include "gui/events/callbacks.h"
#include "gui/making/callers_space.h"
#include "gui/objects/object_names.h"
#include "memory/values/pockutil.h"
#include "spaces/space.h"
#include "spaces/space_paths.h"

#include <optional>

namespace zalvor {

namespace {

// Belongs to one thread, so callbacks that arrive on others are still served.
thread_local bool forbidden = false;

// A rough first test: #.f and a.b pass here, and the lookup that follows decides whether they
// exist.
bool may_name_function(std::u16string_view text) {
    return ns_is_name(text) || text.starts_with(u'#') || text.find(u'.') != text.npos;
}

net_function function_here(const std::u16string& text) {
    temp_entry callback{pock_from_wstr(text)};
    pock_object_name_arg(callback);
    net_function named = net_function_of_binding(callback.value);
    // The name may have been changed by now, so the text as it was written is kept beside it.
    named.written = text;
    return named;
}

std::int32_t call_function(net_message& question, net_message& answer, clr_job job) {
    net_failure failure;
    // The question holds name, place and argument in this order. The argument is read last, when
    // the callback asks for it.
    net_function named{{}, question.next_text()};
    named.place = question.next_number();
    callback_request request = net_call_of(named);
    request.argument = [&] { return question.next_value(); };
    request.result = [&](slot& result) { answer.value(result); };
    request.failed = [&] { failure.note(); };
    request.is_unwanted = net_end_of(job);
    const std::int32_t status = sync_native_callback(request);
    // Told only after the callback has ended, as it replaces whatever result was already in the
    // answer.
    if (status != 0) failure.tell(answer);
    // A missing function becomes a VALUE ERROR; this must be settled before the other negative
    // numbers turn into an interrupt. Zero and positive numbers pass unchanged.
    if (status == sync_no_function) return std::int32_t(err::value);
    return status < 0 ? std::int32_t(err::interrupt) : status;
}

} // namespace

// Keeps the earlier state and puts it back at the end, so that an inner guard does not lift the
// ban of an outer one.
net_without_callbacks::net_without_callbacks() : before_(std::exchange(forbidden, true)) {}
net_without_callbacks::~net_without_callbacks() { forbidden = before_; }

net_function net_future_function(const std::u16string& text) {
    const in_callers_space names(below_assignment());
    return function_here(text);
}

net_function net_function_named(const std::u16string& text) {
    if (!may_name_function(text)) return {};
    const in_callers_space names(si_top());
    const symtab_entry* const entry = ns_lookup_dotted(text);
    if (!entry || (entry->classified() != name_class::function && entry->classified() != name_class::method)) return {};
    // A function that is no tfn has no such header to read here, and is taken to have a result and
    // a right argument.
    const std::uint32_t flags = is_tfn(entry->value) ? entry->value.as<function_object>()->header_flags()
                                                     : std::uint32_t(header::result | header::right);
    net_function named = function_here(text);
    named.takes_argument = flags & header::right;
    named.gives_result = flags & header::result;
    return named;
}

net_function net_function_of_binding(held callback) {
    if (!callback->is_nested()) {
        std::u16string shown = pock_to_u16(callback.get());
        // Copied first, because the next step changes the shown name in place.
        const std::u16string name = shown;
        ns_make_name_relative(shown);
        return {shown, name};
    }
    const std::u16string name = pock_to_u16(callback->items()[0].get());
    // A nested callback is more than a name, so the whole value is put in a place. Its number
    // travels through .NET and leads net_call_of back to it.
    return {name, name, net_place_callback(temp_entry{pock_share(callback)})};
}

callback_request net_call_of(const net_function& named) {
    // Captures a copy, because the request outlives this call. The search runs with each callback
    // and not now.
    const auto find = [named] {
        temp_entry function, callback{named.place ? pock_share(net_placed(named.place)) : pock_from_wstr(named.name)};
        evt_find_callback(callback.value, function);
        return function.give();
    };
    return {.name = {}, .find = find, .kind = caller_kind::dotnet, .argument = {}, .result = {}};
}

void net_show_space(net_message& question, net_message& answer) {
    const held space = net_placed(question.next_number());
    // The answer stays empty, and net_run_apl_callback then sends nothing in its stead.
    if (!space) return;
    const held shown = ns_deref_space(space)->display_form;
    answer.text(shown && shown->is_character() ? pock_to_u16(shown.get()) : ns_full_name(ns_deref_space(space)));
}

// Must run while the error is still the current one. The exception is held only if that is what
// the error was; otherwise 0 makes tell send the texts.
void net_failure::note() {
    err_report_fill(report_);
    exception_ = err_number() == std::uint32_t(err::exception) ? net_hold_exception() : 0;
}

void net_failure::tell(net_message& answer) const {
    // No message means that no error was noted, and the answer is left alone.
    if (report_.message.empty()) return;
    answer.size = 0;
    if (exception_)
        answer.object(exception_);
    else
        answer.texts({report_.message, report_.stack, report_.source, report_.name, report_.reason});
}

std::int32_t net_run_apl_callback(clr_callback what, std::int32_t in_job, clr_message* message) noexcept {
    // Answered before the message is touched, so this question leaves it as it is.
    if (what == clr_callback::is_unwanted) return net_is_unwanted(clr_job(in_job));
    std::optional<exec_back> meanwhile;
    if (sync_is_own_thread()) meanwhile.emplace();
    // The message is moved out and an empty one left behind; the answer takes its place at the
    // end.
    net_message question(std::exchange(*message, {})), answer;
    const auto job = clr_job(in_job);
    // This stays if the kind is unknown, or if it would call APL while that is forbidden.
    std::int32_t status = std::int32_t(err::nonce);
    if (what == clr_callback::call_function && !forbidden) status = call_function(question, answer, job);
    if (what == clr_callback::bound_data_changed && !forbidden) status = db_change_from_dotnet(question);
    if (what == clr_callback::use_member && !forbidden) status = net_serve_hosted_call(question, answer, job);
    // Showing a space and bringing a workspace are posted as requests and do not heed the ban.
    if (what == clr_callback::show_space) status = sync_post_request([&] { net_show_space(question, answer); });
    if (what == clr_callback::bring_workspace) status = sync_post_request([&] { net_bring_workspace(question); });
    // Only when no handler has written the exception itself.
    if (status == clr_exception && answer.size == 0) sync_post_request([&] { answer.object(net_hold_exception()); });
    if (status == 0 && answer.size == 0) answer.nothing();
    *message = answer.give();
    return status;
}

} // namespace zalvor
