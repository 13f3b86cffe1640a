// Function application: every call of a function, whatever its origin, comes through here.
#include "arrays/select/selassi.h"
#include "codes/function_codes.h"
#include "codes/messages/general_messages.h"
#include "core/cells/resolve.h"
#include "core/doors/bytecode.h"
#include "core/idioms/idiom.h"
#include "core/parse.h"
#include "core/watch/aplmon.h"
#include "memory/heap/mapped.h"
#include "memory/values/fsup.h"
#include "operators/op.h"
#include "operators/operands/operand_body.h"
#include "runtime/syserror.h"
#include "spaces/doors/net_doors.h"
#include "spaces/records/class_records.h"
#include "spaces/space.h"

#include <array>
#include <cstdlib>

namespace zalvor {

namespace {

// Derived functions apply their operands on the machine stack this deep; then the loop takes over.
constexpr unsigned deepest_application = 7;

struct application_depth { // counts on every way out, transfers included
    application_depth() { ++exec.derived_depth; }
    ~application_depth() { --exec.derived_depth; }
};

// A debug setting: operands are applied by the loop, so that every operator's way of resuming is taken.
const bool always_resume = std::getenv("ZALVOR_RESUME") != nullptr;

enum argument_role : std::uint8_t { monadic_right = 1, left = 2, dyadic_right = 4 };

// Which functions take a namespace, and where.
const auto takes_spaces = [] {
    std::array<std::uint8_t, handler_count> roles_of{};
    const auto allow = [&](unsigned roles, std::initializer_list<unsigned> codes) {
        for (const unsigned code : codes) roles_of[code] = std::uint8_t(roles);
    };
    const auto system = [](std::u16string_view name) { return sysfn_function_code(name); };
    using namespace token;
    allow(monadic_right,
          {format, nest, system(u"FMT"), system(u"DQ"), system(u"NEW"), system(u"INSTANCES"), system(u"SRC")});
    allow(left, {execute, system(u"SIGNAL"), system(u"FAPPEND"), system(u"FREPLACE"), system(u"WG"), system(u"WS"),
                 system(u"TPUT")});
    allow(monadic_right | dyadic_right, {rho,
                                         up,
                                         down,
                                         transpose,
                                         reverse,
                                         reverse_first,
                                         enclose,
                                         disclose,
                                         squad,
                                         assign,
                                         slash,
                                         slash_first,
                                         backslash,
                                         backslash_first,
                                         system(u"NS"),
                                         system(u"CS"),
                                         system(u"WC"),
                                         system(u"WN"),
                                         system(u"JSON"),
                                         system(u"DT"),
                                         system(u"C")});
    allow(left | dyadic_right,
          {none,          times,   divide,    ceiling, floor,  stile,  tilde,        less, less_equal, equal,
           greater_equal, greater, not_equal, iota,    decode, encode, intersection, find, where,      open_bracket});
    allow(monadic_right | left | dyadic_right, {plus, minus, depth, tally, comma, token::table, epsilon, unique,
                                                left_tack, right_tack, system(u"DR"), system(u"CLASS"), system(u"DF")});
    return roles_of;
}();

// Functions that may select in (S x)←v.
constexpr auto selects = [] {
    std::array<bool, handler_count> known{};
    using namespace token;
    for (const unsigned code : {rho, comma, token::table, up, down, transpose, reverse, reverse_first, epsilon,
                                disclose, squad, slash, slash_first, backslash, backslash_first})
        known[code] = true;
    return known;
}();

void exec_check_ref_argument(slot& s, argument_role role, unsigned function) {
    if (selassi_is_proxy(s) && (role == left || !selects[function])) err_signal(err::syntax);
    if (s->kind() == pocket_class::cell) {
        exec_resolve_cell(s);
        if (s.empty()) err_signal(err::value);
    }
    if (!ns_is_space(s.value) || takes_spaces[function] & role) return;
    if (function <= token::not_equal && net_is_object(s.value)) return; // a scalar function is what its type says
    err_signal(err::domain, role == left ? why::invalid_left_argument : why::invalid_right_argument);
}

inline void prepare(slot& s, argument_role role, unsigned function) {
    if (s.is_pocket() && !s->is_array()) [[unlikely]]
        exec_check_ref_argument(s, role, function);
}

action apply_coded(unsigned function) {
    const handler_pair& row = handler_table[function];
    if (reg.left.empty()) {
        prepare(reg.right, monadic_right, function);
        return row.monadic();
    }
    if (function != token::assign && function != token::open_bracket) { // these two take places and any value
        prepare(reg.left, left, function);
        prepare(reg.right, dyadic_right, function);
    }
    return row.dyadic();
}

// Operators through which a selection may go.
bool is_selective(held code) {
    return code.bits == token::each || code.bits == token::open_bracket || code.bits == cell_code::wrapped;
}

action apply_cell() {
    const auto cell = reg.function.as<code_cell>();
    if (cell->type & code_cell::not_applicable) err_signal(err::syntax);
    if (selassi_is_proxy(reg.right) && !is_selective(cell->code)) err_signal(err::syntax);
    if (exec.derived_depth == deepest_application) return action::act_apply_code_cell;
    const application_depth depth;
    return op_apply_derived(cell->code);
}

action call_with_values() {
    if (selassi_is_proxy(reg.right)) err_signal(err::syntax);
    const answer<bool> called = bc_try_call();
    return called.value || called.go != action::act_none ? called.go : exec_call_function();
}

action end_application() {
    map_meet_lost_page();
    pock_release(reg.function);
    reg.left.release();
    reg.right.release();
    return action::act_none;
}

action apply_to_values() {
    const held function = reg.function;
    if (function.bits < handler_count) [[likely]] {
        PASS_ON(apply_coded(unsigned(function.bits)));
        if (function.bits >= first_system_function) exec_check_result_given();
        if (reg.result.is_pocket() && map_is_mapped(reg.result.get())) [[unlikely]]
            exec_leave_file(function.bits);
    } else if (!function.is_pocket()) {
        PASS_ON(idiom_apply(unsigned(function.bits) - first_idiom));
    } else {
        switch (function->kind()) {
        case pocket_class::code_cell:
            PASS_ON(apply_cell());
            exec_check_result_given();
            break;
        case pocket_class::function:
        case pocket_class::external: return call_with_values();
        case pocket_class::record:
            if (!is_dfn(function)) err_signal(err::syntax);
            return call_with_values();
        default: err_signal(err::syntax);
        }
    }
    return end_application();
}

std::optional<idiom> idiom_in_register() {
    if (reg.function.is_pocket()) return op_unmarked_idiom(reg.function, !reg.left.empty());
    return reg.function.bits >= first_idiom ? std::optional(idiom(reg.function.bits - first_idiom)) : std::nullopt;
}

// An idiom counts as one function, whatever it applies.
action apply_monitored_idiom(idiom which) {
    const aplmon_level level = sysfn_aplmon_begin_idiom(which);
    {
        const aplmon_pause pause;
        PASS_ON(apply_to_values());
    }
    sysfn_aplmon_end(level);
    return action::act_none;
}

action apply_monitored() {
    if (const std::optional<idiom> known = idiom_in_register()) {
        if (reg.function.is(pocket_class::code_cell)) return apply_monitored_idiom(*known);
        if (idiom_evaluate(*known)) return end_application();
    }
    const held function = reg.function;
    const bool is_primitive =
        function.is_pocket() ? function->kind() == pocket_class::code_cell : function.bits != token::execute;
    if (!is_primitive) return apply_to_values();
    const aplmon_level level = sysfn_aplmon_begin();
    PASS_ON(apply_to_values());
    sysfn_aplmon_end(level);
    return action::act_none;
}

inline action apply_now() {
    if (exec_cells_abound()) [[unlikely]]
        PASS_ON(exec_resolve_arguments());
    return aplmon_active ? apply_monitored() : apply_to_values();
}

} // namespace

bool exec_takes_space(unsigned function, bool on_left, bool dyadic) {
    const argument_role right = dyadic ? dyadic_right : monadic_right;
    return takes_spaces[function] & (on_left ? left : right);
}

bool exec_needs_result() { return exec.modes.result_expected && exec.modes.result_expected != result_welcome; }

void exec_check_result_given() {
    if (reg.result.empty() && exec_needs_result() && !si_begins_stack(si_top()))
        err_signal(err::value, why::no_result_where_one_was_expected);
}

namespace {

// An operator on an empty array applies its operand to the prototype. The prototype of instances is a cell that only
// names their class. A function that runs APL code may enter the instance, so one is made here.
void complete_prototype(slot& argument) {
    if (exec_is_cell(argument.value) && argument->subtype() == indirect::no_namespace &&
        argument.value.as<prototype_cell>()->of_class)
        exec_resolve_cell(argument);
}

} // namespace

action exec_apply_function(bool from_executor) {
    if (from_executor) {
        if (reg.function.bits == token::open_bracket && !reg.left.empty()) [[unlikely]]
            return exec_index_strand();
        if (reg.right.empty()) return exec_function_without_argument();
        if (reg.function.is(pocket_class::code_cell) && exec_needs_operand()) return exec_bind_operator_operand();
        return apply_now();
    }
    if (reg.left.empty() && exec_is_hybrid(reg.function)) err_signal(err::syntax, why::function_requires_left_argument);
    if (reg.function.is_pocket()) {
        complete_prototype(reg.right);
        complete_prototype(reg.left);
    }
    if (always_resume) return action::act_apply_then_resume;
    return apply_now();
}

action exec_apply_from_loop() { return apply_now(); }

action exec_stub_needs_left() { err_signal(err::syntax, why::function_requires_left_argument); }
action exec_stub_no_left() { err_signal(err::syntax, why::function_does_not_take_left_argument); }
action exec_stub_no_function() { err_signal(err::syntax); }
action exec_stub_not_built() { err_signal(err::nonce); }
action exec_stub_value_error() { err_signal(err::value); }

} // namespace zalvor
