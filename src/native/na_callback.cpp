#include "native/na_callback.h"

#include "core/doors/callin.h"
#include "memory/values/pockutil.h"
#include "native/iface/na_iface.h"
#include "native/na_state.h"
#include "spaces/space.h"

#include <cerrno>

namespace zalvor {

namespace {

[[gnu::tls_model("initial-exec")]] thread_local na_callbacks* innermost = nullptr;

// Whole numbers and addresses arrive in the same places whether or not the caller knew their number.
template <unsigned Position> std::int64_t thunk(void* first, ...) {
    std::va_list others;
    va_start(others, first);
    const std::int64_t answer = innermost ? innermost->run(Position, first, others) : 0;
    va_end(others);
    return answer;
}

constexpr auto thunks = []<unsigned... Position>(std::integer_sequence<unsigned, Position...>) {
    return std::array{thunk<Position>...};
}
(std::make_integer_sequence<unsigned, na_most_callbacks>{});

bool is_function(held value) {
    return is_tfn(value) || is_dfn(value) || na_is_association(value) ||
           (value.is_pocket() && value->kind() == pocket_class::code_cell);
}

held na_callback_target(held argument) {
    if (argument.is_pocket() && argument->is_nested() && argument->rank() == 0) argument = *argument->items(); // ⎕OR
    if (is_function(argument)) return argument;
    if (!argument.is_pocket() || !argument->is_character()) err_signal(err::domain, msg::callback_not_function);
    const symtab_entry* const entry = ns_lookup_dotted(pock_to_u16(argument.get()));
    if (!entry || entry->classified() == name_class::undefined) err_signal(err::value, msg::callback_not_function);
    if (entry->classified() != name_class::function) err_signal(err::domain, msg::callback_not_function);
    return entry->value;
}

std::int64_t as_answer(slot& result) { // of a function that gave one whole number
    std::int64_t answer = 0;
    if (result.is_pocket() && result->is_numeric() && result->item_count() == 1)
        err_guard([&] { answer = pock_int(result); });
    return answer;
}

} // namespace

na_callbacks::na_callbacks() : outer_(std::exchange(innermost, this)) {}
na_callbacks::~na_callbacks() { innermost = outer_; }

foreign_function na_callbacks::na_bind_callback(const na_spec& spec, held argument) {
    functions_.push_shared(na_callback_target(argument));
    forms_.push_back(&spec);
    if (na_is_association(functions_.back())) return na_binding_of(functions_.back().as<na_assoc>())->address;
    return reinterpret_cast<foreign_function>(thunks[forms_.size() - 1]);
}

void na_callbacks::raise_interrupt() const {
    if (interrupted_) err_signal(err::interrupt);
}

std::int64_t na_callbacks::run(unsigned position, void* first, std::va_list others) noexcept {
    if (position >= forms_.size() || interrupted_) return 0;
    const std::vector<na_spec>& declared = forms_[position]->members;
    void* arguments[na_most_callback_arguments] = {first};
    for (std::size_t i = 1; i < declared.size(); ++i) arguments[i] = va_arg(others, void*);

    const na_outside_guard outside;
    const int last_error = errno;
    std::int64_t answer = 0;
    try {
        const temp_entry function{pock_share(functions_[position])};
        if (declared[0].type == na_type::array_slot)
            na_array_callback_entry(function, static_cast<slot*>(arguments[0]), static_cast<slot*>(arguments[1]));
        else
            answer = na_callback_entry(function, {arguments, declared.size()});
    } catch (...) { // while its argument was made
        interrupted_ = err_from_exception().number == err::interrupt;
    }
    errno = last_error;
    return answer;
}

bool na_callbacks::run_apl_from_native(const slot& function, const slot* argument, slot& result) {
    const std::uint32_t error =
        exec_call_from_outside({.kind = caller_kind::native_library}, nullptr, argument, function, &result);
    interrupted_ = error == err::interrupt || error == err::interrupt_at_line;
    return error == 0;
}

std::int64_t na_callbacks::na_callback_entry(const slot& function, std::span<void* const> numbers) {
    temp_entry argument{pock_new(element_type::decf_bid, 1, numbers.size())}, result;
    std::ranges::transform(numbers, argument->data<decimal_value>(),
                           [](void* number) { return dec_from_int64(reinterpret_cast<std::int64_t>(number)); });
    return run_apl_from_native(function, &argument, result) ? as_answer(result) : 0;
}

void na_callbacks::na_array_callback_entry(const slot& function, const slot* argument, slot* result) {
    temp_entry given{argument ? pock_share(argument->value) : held{}}, answer;
    if (given) iface_check_made(given);
    if (run_apl_from_native(function, given ? &given : nullptr, answer) && result) result->take(answer);
}

} // namespace zalvor
