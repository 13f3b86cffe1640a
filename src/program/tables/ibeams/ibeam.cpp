#include "codes/handlers.h"

#include "arrays/cat.h"
#include "arrays/lookup/itix.h"
#include "codes/err.h"
#include "codes/messages/general_messages.h"
#include "core/quadsym.h"
#include "files/bound/bound_options.h"
#include "memory/values/fsup.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "memory/values/unshare.h"
#include "operators/op.h"
#include "operators/variant.h"
#include "platform/process.h"
#include "program/tables/ibeams/ibeam_extended.h"
#include "runtime/syserror.h"
#include "runtime/text/utf.h"
#include "session/commands/command.h"
#include "spaces/space.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>

namespace zalvor {

#define IBEAM(number, arguments, routine) action routine();
#include "program/tables/ibeams/ibeam_services.inc"
#undef IBEAM

action ibeam_nothing_found() { return give(pock_bool_zero()); }

action ibeam_forget_bound_program() {
    bind_release();
    return give(pock_bool_zero());
}

action ibeam_called_without_left() { return give(exec.modes.monadic_call ? pock_bool_one() : pock_bool_zero()); }

static std::int32_t first_item() { return pock_item_int(reg.right.get(), 0, 0); }

// The flag in ⍺ chooses between the two forms of ⍎ that ask for a value, or for none.
action si_execute_with_mode() {
    pock_require_array(reg.left, why::invalid_left_argument);
    if (reg.left->rank() > 1) err_signal(err::rank, why::invalid_left_argument);
    bool flag;
    {
        local_acc first(reg.left, value_type::boolean, why::invalid_left_argument);
        first.next();
        flag = first.boolean;
    }
    reg.left.release();
    return si_execute(flag ? execute_mode::shy_value_required : execute_mode::value_required);
}
action ibeam_execute_outside() {
    return si_execute(execute_mode::outer_context);
} // in the scope that lies ⍺ levels out

action ibeam_run_command() {
    pock_require_array(reg.right);
    if (!reg.right->is_character()) err_signal(err::domain);
    const std::u32string command = pock_to_u32(reg.right.get());
    if (!command.starts_with(U')')) err_signal(err::domain, why::invalid_right_argument);
    return give(cmd_capture_output(command));
}

action ibeam_reference_count() { return give(pock_from_u64(reg.right.is_pocket() ? reg.right->count : 0)); }

action ibeam_private_copy() {
    reg.result.take(reg.right);
    pock_unshare(reg.result);
    return action::act_none;
}

action ibeam_clock_reading() { return give(pock_from_float(double(os_steady_time()))); }
action ibeam_clock_frequency() { return give(pock_from_float(1e7)); }

action ibeam_fail_on_purpose() { // to see what the report of a broken process holds
    if (const std::int32_t code = first_item()) fatal_syserror(code);
    return action::act_none;
}

action ibeam_workspace_name() { return give(pock_from_u32str(sysfn_wsid_text())); }

action ibeam_inverted_table_index_of() { return itix_index_of(itix_operation::index_of, hash_variant::usual); }

action ibeam_join() { // ⍺,⍵
    if (!reg.left.empty()) return prim_catenate();
    reg.result.take(reg.right);
    return action::act_none;
}

action ibeam_swap_free_cell() { // an integer that belongs to whoever uses it
    static std::int32_t cell = 0;
    const std::int32_t value =
        pock_require_numeric_singleton(reg.right.value, INT32_MIN, INT32_MAX, why::invalid_right_argument);
    return give(pock_from_int(std::exchange(cell, value)));
}

action ibeam_prime_factors() {
    return exec_run_apl_source(
        apl_source::prime_factors,
        "{⎕ML ⎕IO←1 ⋄ ⍵{⍵,(⍺÷×/⍵)~1}∊⍵{(0=(⍵*⍳⌊⍵⍟⍺)|⍺)/⍵}¨⍬{nxt←⊃⍵ ⋄ msk←0≠nxt|⍵ ⋄ ∧/1↓msk:⍺,⍵ ⋄ "
        "(⍺,nxt)∇ msk/⍵}⍵{(0=⍵|⍺)/⍵}2,(1+2×⍳⌊0.5×⍵*÷2),⍵}");
}

namespace {

// The parts of a derived function as the classes of what they are: 2 array, 3 function, 4 operator, 9 namespace.
held structure_of(held value, unsigned depth = 0) {
    constexpr unsigned deepest = 1000;
    if (depth == deepest) err_signal(err::limit);
    if (value.is_immediate()) return pock_from_int(int(name_class::function));
    if (value->kind() != pocket_class::code_cell) return pock_from_int(int(ns_value_class(value)));
    const temp_entry keep{pock_share(value)};
    const auto cell = [&] { return keep.value.as<code_cell>(); };
    if (cell()->left.empty() && cell()->right.empty()) return pock_from_int(int(name_class::op));
    const held code = cell()->code;
    if (code.empty() || code == held::immediate(cell_code::in_space)) return structure_of(cell()->left, depth + 1);
    temp_entry parts[3];
    unsigned count = 0;
    if (cell()->left) parts[count++].set(structure_of(cell()->left, depth + 1));
    const bool fork = cell()->type & code_cell::train;
    parts[count++].set(fork ? structure_of(cell()->code, depth + 1) : pock_from_int(int(name_class::op)));
    if (cell()->right) parts[count++].set(structure_of(cell()->right, depth + 1));
    temp_entry together{pock_new(element_type::nested, 1, count)};
    for (unsigned i = 0; i < count; ++i) together->items()[i] = parts[i].give();
    pock_simplify(together);
    return together.give();
}

} // namespace

action ibeam_function_structure() {
    const std::u16string name = sysfn_text_argument();
    const int basic = sysfn_name_class(name) / 10;
    const symtab_entry* const entry = ns_lookup_dotted(name);
    const bool is_function = basic == int(name_class::function) || basic == int(name_class::op);
    if (!entry || !is_function || !entry->value.is_pocket() || entry->value->kind() != pocket_class::code_cell)
        return give(pock_from_int(basic));
    return give(structure_of(entry->value));
}

namespace {

enum valence : std::uint8_t { monadic = 1, dyadic = 2, either = 0, takes_cells = 4, variant_allowed = 8 };
struct service {
    std::int32_t number;
    std::uint8_t arguments;
    handler run;
};
constexpr service services[] = {
#define IBEAM(number, arguments, routine) {number, arguments, routine},
#include "program/tables/ibeams/ibeam_services.inc"
#undef IBEAM
};
static_assert(std::ranges::is_sorted(services, {}, &service::number),
              "ibeam_services.inc is in the order of the numbers");

// These lists are in the order of the numbers, too: `holds` searches by bisection.
constexpr std::int32_t withdrawn[] = {19,   101,  155,  701,  1060, 1100, 1113, 2040, 3000, 3001, 3007,
                                      3400, 3401, 3402, 3403, 4008, 5046, 7159, 7160, 7161, 16807};
constexpr std::int32_t unsupported[] = {73, 75, 3011, 4000, 4001, 4002, 4007, 4010, 4011, 4012, 4013, 14671, 39000};

// Numbers whose services belong to layers that aren't there yet.
constexpr std::int32_t reserved[] = {2023, 2455};

std::int32_t service_number() {
    constexpr auto wrong = why::invalid_i_beam_function_selection;
    const held operand = reg.function.as<code_cell>()->left;
    if (!operand.is_pocket() || !operand->is_array()) err_signal(err::syntax, wrong);
    if (operand->item_count() != 1) err_signal(err::length, wrong);
    if (!operand->is_numeric()) err_signal(err::domain, wrong);
    return pock_require_numeric_singleton(operand, INT32_MIN, INT32_MAX, wrong);
}

void check_arguments(unsigned wanted) {
    if (wanted & monadic && reg.left) err_signal(err::syntax, why::function_does_not_take_left_argument);
    if (wanted & dyadic && reg.left.empty()) err_signal(err::syntax, why::function_requires_left_argument);
    if (!(wanted & takes_cells)) {
        exec_resolve_cell(reg.left);
        exec_resolve_cell(reg.right);
    }
    if (!(wanted & variant_allowed)) op_variant_reject_options();
}

template <class List> bool holds(const List& list, std::int32_t number) {
    return std::binary_search(std::begin(list), std::end(list), number);
}

} // namespace

action ibeam_dispatch() {
    const std::int32_t number = service_number();
    if (ibx_is_extended(number)) return ibx_dispatch(number);
    const auto row = std::lower_bound(std::begin(services), std::end(services), number,
                                      [](const service& s, std::int32_t n) { return s.number < n; });
    if (row != std::end(services) && row->number == number) {
        check_arguments(row->arguments);
        return row->run();
    }
    check_arguments(either);
    const std::u16string digits = utf16_digits(number);
    if (holds(withdrawn, number)) err_signal(err::domain, why::i_beam_function_withdrawn, digits);
    if (holds(unsupported, number)) err_signal(err::domain, why::i_beam_function_not_supported, digits);
    if (holds(reserved, number)) err_signal(err::nonce);
    err_signal(err::domain, why::invalid_i_beam_function_selection);
}

} // namespace zalvor
