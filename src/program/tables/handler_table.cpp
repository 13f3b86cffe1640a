// Which routine runs which function. A function that stands in no row answers NONCE ERROR.
#include "codes/handlers.h"

#include "arrays/cat.h"
#include "arrays/dfs.h"
#include "arrays/enlist.h"
#include "arrays/matrices/matdiv.h"
#include "arrays/nest.h"
#include "arrays/numbers/baserep.h"
#include "arrays/numbers/deal.h"
#include "arrays/partition.h"
#include "arrays/replicate.h"
#include "arrays/rotate.h"
#include "arrays/search/find.h"
#include "arrays/search/grade.h"
#include "arrays/search/interval.h"
#include "arrays/search/match.h"
#include "arrays/search/sets.h"
#include "arrays/search/where.h"
#include "arrays/select/pick.h"
#include "arrays/shape.h"
#include "arrays/takedrop.h"
#include "arrays/transpose.h"
#include "codes/function_codes.h"
#include "core/assign.h"
#include "core/bracket.h"
#include "core/exec.h"
#include "core/functions/function.h"
#include "data/regex/qrx.h"
#include "memory/regs.h"
#include "scalar/scal.h"
#include "session/display/disp.h"
#include "session/display/fmt.h"
#include "spaces/stack.h"

namespace zalvor {

#define FUNCTION(name, code, monadic, dyadic) action monadic(), dyadic();
#define NILADIC(name, code, routine) action routine();
#include "codes/system_names.inc"

namespace {

action left_argument() {
    reg.result.take(reg.left);
    return action::act_none;
}
action right_argument() {
    reg.result.take(reg.right);
    return action::act_none;
}
action execute() { return si_execute(execute_mode::plain); }

struct row {
    unsigned code;
    handler monadic, dyadic;
};
constexpr auto needs_left = exec_stub_needs_left, no_left = exec_stub_no_left;

constexpr row primitives[] = {
    {token::none, exec_stub_value_error, exec_stub_value_error},

    {token::plus, scal_monadic_conjugate, scal_single_plus},
    {token::minus, scal_monadic_negate, scal_single_minus},
    {token::times, scal_monadic_direction, scal_single_times},
    {token::divide, scal_monadic_reciprocal, scal_single_divide},
    {token::ceiling, scal_monadic_ceiling, scal_single_max},
    {token::floor, scal_monadic_floor, scal_single_min},
    {token::power, scal_monadic_exp, scal_power},
    {token::log, scal_monadic_log, scal_log},
    {token::stile, scal_monadic_magnitude, scal_single_residue},
    {token::factorial, scal_monadic_factorial, scal_binomial},
    {token::circle, scal_monadic_pi_times, scal_circle},
    {token::tilde, scal_monadic_not, prim_without},
    {token::roll, scal_monadic_roll, prim_deal},
    {token::or_, needs_left, scal_single_or},
    {token::and_, needs_left, scal_single_and},
    {token::nor, needs_left, scal_single_nor},
    {token::nand, needs_left, scal_single_nand},
    {token::less, needs_left, scal_single_less},
    {token::less_equal, needs_left, scal_single_less_equal},
    {token::equal, needs_left, scal_single_equal},
    {token::greater_equal, needs_left, scal_single_greater_equal},
    {token::greater, needs_left, scal_single_greater},
    {token::not_equal, same_nub_sieve, scal_single_not_equal},

    {token::rho, prim_shape, prim_reshape},
    {token::comma, prim_ravel, prim_catenate},
    {token::table, prim_table, prim_catenate_first},
    {token::tally, prim_tally, prim_not_match},
    {token::depth, prim_depth_monadic, prim_match},
    {token::iota, prim_index_generator, prim_index_of},
    {token::enclose, prim_enclose, prim_partitioned_enclose},
    {token::grade_up, grade_up, grade_up_collating},
    {token::grade_down, grade_down, grade_down_collating},
    {token::squad, idx_materialise, idx_squad},
    {token::epsilon, prim_enlist_or_type, prim_membership},
    {token::decode, needs_left, prim_decode},
    {token::encode, needs_left, prim_encode},
    {token::where, prim_where, prim_interval_index},
    {token::disclose, prim_first_or_mix, idx_pick},
    {token::up, prim_mix_or_first, prim_take},
    {token::down, prim_split, prim_drop},
    {token::nest, prim_nest, prim_partition},
    {token::unique, same_unique, prim_union},
    {token::find, needs_left, prim_find},
    {token::intersection, needs_left, prim_intersection},
    {token::reverse, prim_reverse_last, prim_rotate_last},
    {token::reverse_first, prim_reverse_first, prim_rotate_first},
    {token::transpose, prim_transpose, prim_transpose_dyadic},
    {token::domino, mat_divide, mat_divide},

    {token::execute, execute, execute},
    {token::format, disp_monadic_format, fmt_dyadic_format},
    {token::branch, si_branch, no_left},
    {token::left_tack, right_argument, left_argument},
    {token::right_tack, right_argument, right_argument},
    {token::jot, needs_left, no_left},

    {token::assign, exec_bind_operator_operand, iass_assign_handler},
    {token::slash, exec_bind_operator_operand, prim_replicate_last},
    {token::slash_first, exec_bind_operator_operand, prim_replicate_first},
    {token::backslash, exec_bind_operator_operand, prim_expand_last},
    {token::backslash_first, exec_bind_operator_operand, prim_expand_first},
    {token::open_bracket, exec_bind_axis, idx_bracket_index},
};

constexpr row system_functions[] = {
#define FUNCTION(name, code, monadic, dyadic) {code, monadic, dyadic},
#define WITHDRAWN(code) {code, exec_stub_no_function, exec_stub_no_function},
#include "codes/system_names.inc"
};

struct niladic_row {
    unsigned code;
    handler run;
};
constexpr niladic_row niladic_names[] = {
#define NILADIC(name, code, routine) {code, routine},
#include "codes/system_names.inc"
};

constexpr auto build_niladic_table() {
    std::array<handler, niladic_count> table{};
    for (handler& h : table) h = exec_stub_not_built;
    for (const niladic_row& r : niladic_names) table[r.code % niladic_count] = r.run;
    return table;
}

constexpr auto build_table() {
    std::array<handler_pair, handler_count> table{};
    for (handler_pair& pair : table) pair = {exec_stub_not_built, exec_stub_not_built};
    for (const row& r : primitives) table[r.code] = {r.monadic, r.dyadic};
    for (const row& r : system_functions) table[sysfn_function_code(r.code)] = {r.monadic, r.dyadic};
    return table;
}

} // namespace

constinit const std::array<handler, niladic_count> niladic_table = build_niladic_table();
constinit const std::array<handler_pair, handler_count> handler_table = build_table();
constinit const handler op_sysop_search_start = rx_operator, op_sysop_search_resume = rx_operator_resume;

} // namespace zalvor
