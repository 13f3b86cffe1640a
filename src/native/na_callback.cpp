#include "native/na_callback.h"

#include "codes/messages/exchange_messages.h"
#include "codes/messages/general_messages.h"
#include "core/errors/dmx.h"
#include "core/threads/sync.h"
#include "memory/values/pockutil.h"
#include "native/iface/na_iface.h"
#include "native/na_bind.h"
#include "native/na_state.h"
#include "runtime/text/utf.h"
#include "session/display/source_text.h"
#include "spaces/space.h"
#include "spaces/thread.h"

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <cstdio>
#include <map>

namespace zalvor {

namespace {

[[gnu::tls_model("initial-exec")]] thread_local na_callbacks* innermost_call = nullptr;

bool is_function(held value) {
    return is_tfn(value) || is_dfn(value) || na_is_association(value) || (value.is(pocket_class::code_cell));
}

// The text of a function, or else a name that is never used again.
std::u16string identity_of(held function) {
    static unsigned without_text = 0;
    std::u16string text;
    if (disp_has_lines(function))
        for (const std::u32string& line : disp_function_lines(function)) text += utf16_from_utf32(line) + u'\n';
    return text.empty() ? u"function " + utf16_digits(++without_text) : text;
}

struct callback_target {
    held function;
    std::u16string identity; // its full name, or what stands for a function that was given itself
};

callback_target na_callback_target(held argument) {
    if (argument.is_pocket() && argument->is_nested() && argument->rank() == 0) argument = *argument->items(); // ⎕OR
    if (is_function(argument)) return {argument, identity_of(argument)};
    if (!argument.is_pocket() || !argument->is_character()) err_signal(err::domain, why::callback_is_not_function);
    const std::u16string name = pock_to_u16(argument.get());
    const symtab_entry* const entry = ns_lookup_dotted(name);
    if (!entry || entry->classified() == name_class::undefined) err_signal(err::value, why::callback_is_not_function);
    if (entry->classified() != name_class::function) err_signal(err::domain, why::callback_is_not_function);
    return {entry->value, ns_full_name(ns_deref_space(reg.current_space)) + u'.' + name};
}

std::int64_t as_answer(slot& result) { // of a function that gave one whole number
    std::int64_t answer = 0;
    if (result.is_pocket() && result->is_numeric() && result->item_count() == 1)
        err_guard([&] { answer = pock_int(result); });
    return answer;
}

} // namespace

struct na_kept_entry {
    std::u16string function; // the identity of its target
    foreign_function address = nullptr;
    std::atomic<unsigned> calls = 0;  // under way that it was passed to
    std::atomic<bool> missed = false; // meanwhile another thread called it, and no APL code ran
    std::atomic<bool> reported = false;
};

namespace {

na_kept_entry& entry_of(const std::u16string& function, unsigned arguments) {
    // A library may call until the very end, so these outlive everything.
    static auto& entries = *new std::map<std::pair<std::u16string, unsigned>, na_kept_entry>;
    na_kept_entry& entry = entries[{function, arguments}];
    if (entry.address) return entry;
    entry.function = function;
    entry.address = os_make_entry(arguments, na_callbacks::enter, &entry);
    if (!entry.address) err_signal(err::limit, why::out_of_memory);
    return entry;
}

std::u16string complaint_about(const na_kept_entry& entry) {
    return u"A library has called " + entry.function + u" after the call that it was passed to";
}

} // namespace

na_callbacks::na_callbacks() : outer_(std::exchange(innermost_call, this)) {}
na_callbacks::~na_callbacks() {
    for (const binding& one : bindings_) --one.entry->calls;
    innermost_call = outer_;
}

foreign_function na_callbacks::na_bind_callback(const na_spec& spec, held argument) {
    const callback_target target = na_callback_target(argument);
    if (na_is_association(target.function)) return na_binding_of(target.function.as<na_assoc>())->address;
    na_kept_entry& entry = entry_of(target.identity, unsigned(spec.members.size()));
    functions_.push_shared(target.function);
    bindings_.push_back({&entry, &spec});
    if (entry.calls++ == 0) entry.missed = false;
    return entry.address;
}

void na_callbacks::raise_failures() {
    if (error_) {
        std::swap(reg.error_value, error_name_.value);
        err_signal(error_, why::none, error_message_);
    }
    if (outlived_) err_signal(err::domain, why::none, complaint_about(*outlived_));
    for (const binding& one : bindings_)
        if (one.entry->missed)
            err_signal(err::domain, why::none, u"A library has called " + one.entry->function + u" on another thread");
}

std::int64_t na_callbacks::enter(void* called, std::span<const std::int64_t> arguments) noexcept {
    const auto entry = static_cast<na_kept_entry*>(called);
    for (na_callbacks* call = innermost_call; call; call = call->outer_) {
        const auto bound = std::ranges::find(call->bindings_, entry, &binding::entry);
        if (bound != call->bindings_.end()) return call->run(bound - call->bindings_.begin(), arguments);
    }
    if (innermost_call)
        innermost_call->outlived_ = entry;
    else if (entry->calls != 0)
        entry->missed = true;
    else if (!entry->reported.exchange(true))
        std::fprintf(stderr, "\n%s\n", utf8_from_utf16(complaint_about(*entry)).c_str());
    return 0;
}

std::int64_t na_callbacks::run(std::size_t position, std::span<const std::int64_t> arguments) noexcept {
    if (error_) return 0;
    const na_outside_guard outside;
    const int last_error = errno;
    std::int64_t answer = 0;
    try {
        const temp_entry function{pock_share(functions_[position])};
        if (bindings_[position].form->members[0].type == na_type::array_slot)
            na_array_callback_entry(function, reinterpret_cast<slot*>(arguments[0]),
                                    reinterpret_cast<slot*>(arguments[1]));
        else
            answer = na_callback_entry(function, arguments);
    } catch (...) { // while its argument was made
        error_ = err_from_exception().number;
    }
    errno = last_error;
    return answer;
}

void na_callbacks::note_error(std::uint32_t error) {
    error_ = error == err::interrupt_at_line ? std::uint32_t(err::interrupt) : error;
    const auto record = thr_running()->diagnostics.as<dmx_record>();
    if (!record) return;
    error_message_ = dmx_reason();
    error_name_.share(record->signalled_text);
}

bool na_callbacks::run_apl_from_native(const slot& function, const slot* argument, slot& result) {
    const std::uint32_t error =
        sync_call_while_waiting({.kind = caller_kind::native_library}, nullptr, argument, function, &result);
    if (error != 0) note_error(error);
    return error == 0;
}

std::int64_t na_callbacks::na_callback_entry(const slot& function, std::span<const std::int64_t> numbers) {
    // Decimals have room for all 64 bits.
    temp_entry argument{pock_new(element_type::decf_bid, 1, numbers.size())}, result;
    std::ranges::transform(numbers, argument->data<decimal_value>(), dec_from_int64);
    return run_apl_from_native(function, &argument, result) ? as_answer(result) : 0;
}

void na_callbacks::na_array_callback_entry(const slot& function, const slot* argument, slot* result) {
    temp_entry given{argument ? pock_share(argument->value) : held{}}, answer;
    if (given) iface_check_made(given);
    if (run_apl_from_native(function, given ? &given : nullptr, answer) && result) result->take(answer);
}

} // namespace zalvor
