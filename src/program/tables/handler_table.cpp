// Which routine runs which function. A function that stands in no row answers NONCE ERROR.
#include "classes/oo_core.h"
#include "classes/oo_ctors.h"
#include "classes/oo_lookup.h"
#include "codes/handlers.h"

#include "arrays/baserep.h"
#include "arrays/cat.h"
#include "arrays/deal.h"
#include "arrays/dfs.h"
#include "arrays/enlist.h"
#include "arrays/matdiv.h"
#include "arrays/mixed.h"
#include "arrays/nest.h"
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
#include "arrays/takedrop.h"
#include "arrays/transpose.h"
#include "codes/function_codes.h"
#include "core/assign.h"
#include "core/bracket.h"
#include "core/errors/qem.h"
#include "core/exec.h"
#include "core/functions/fnattr.h"
#include "core/functions/function.h"
#include "core/quadsym.h"
#include "core/siwalk.h"
#include "core/threads/lifetime.h"
#include "core/threads/queries.h"
#include "core/threads/token_pool.h"
#include "data/csv/csv.h"
#include "data/json/json.h"
#include "data/regex/qrx.h"
#include "data/source/name_attributes.h"
#include "data/source/script_source.h"
#include "data/text/textfile.h"
#include "data/xml/xml.h"
#include "dotnet/objects/net_objects.h"
#include "files/component/qfile.h"
#include "files/component/quadxt.h"
#include "files/native/pff.h"
#include "files/native/qnfiles.h"
#include "files/native/quadmap.h"
#include "files/workspace/wsfns.h"
#include "gui/events/qdq.h"
#include "gui/events/qnq.h"
#include "gui/objects/object_create.h"
#include "gui/objects/object_get.h"
#include "gui/objects/object_set.h"
#include "gui/screens/qsr.h"
#include "ide/documents/quad_ed.h"
#include "memory/regs.h"
#include "native/na_bind.h"
#include "remote/processors/ap.h"
#include "remote/shared/quad_sv.h"
#include "scalar/scal.h"
#include "session/channels.h"
#include "session/display/disp.h"
#include "session/display/fmt.h"
#include "session/keys/function_keys.h"
#include "spaces/stack.h"
#include "system/datarep.h"
#include "system/dates/quadts.h"
#include "system/measure/quad_profile.h"
#include "system/names/linemarks.h"
#include "system/names/quad_ns.h"
#include "system/names/space_services.h"
#include "system/names/textforms.h"
#include "system/quadcase.h"
#include "system/shell.h"
#include "system/sysfns.h"

namespace zalvor {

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

// By the code in the table of system names.
constexpr row system_functions[] = {
    {0x774, exec_fix_function_default, no_left}, // ⎕FX
    {0x749, sysfn_ed, sysfn_ed},
    {0x741, exec_stub_no_function, exec_stub_no_function},
    {0x747, exec_stub_no_function, exec_stub_no_function},
    {0x75C, exec_stub_no_function, exec_stub_no_function},
    {0x760, exec_stub_no_function, exec_stub_no_function},
    {0x77D, exec_stub_no_function, exec_stub_no_function},
    {0x776, sysfn_pfkey, sysfn_pfkey},
    {0x73B, na_associate, na_associate},
    {0x765, ns_quad_ns, ns_quad_ns},
    {0x748, gui_sysfn_wc, gui_sysfn_wc},
    {0x746, gui_sysfn_wg, gui_sysfn_wg},
    {0x745, gui_sysfn_ws, gui_sysfn_ws},
    {0x743, gui_sysfn_wn, gui_sysfn_wn},
    {0x763, ns_quad_cs, ns_quad_cs},
    {0x71F, ns_quad_df, ns_quad_df},
    {0x72E, ns_quad_export, ns_quad_export},
    {0x772, sysfn_quad_or, no_left},
    {0x723, sysfn_fix, sysfn_fix},
    {0x720, sysfn_src, no_left},
    {0x724, oo_sysfn_new, no_left},
    {0x721, oo_sysfn_class, oo_sysfn_class_cast},
    {0x722, oo_sysfn_instances, no_left},
    {0x768, si_quad_state, no_left},
    {0x775, fmt_quad_fmt, fmt_quad_fmt},
    {0x70F, sysfn_csv, sysfn_csv},
    {0x710, sysfn_json, sysfn_json},
    {0x71A, sysfn_xml, sysfn_xml},
    {0x712, sysfn_nget, sysfn_nget},
    {0x711, needs_left, sysfn_nput},
    {0x71E, sysfn_quad_ucs, sysfn_quad_ucs},
    {0x72F, sysfn_data_representation, sysfn_data_representation},
    {0x75A, needs_left, sysfn_fcreate},
    {0x74C, needs_left, sysfn_ftie},
    {0x74D, needs_left, sysfn_fstie},
    {0x74B, sysfn_funtie, no_left},
    {0x758, needs_left, sysfn_ferase},
    {0x754, needs_left, sysfn_frename},
    {0x74F, sysfn_fsize, no_left},
    {0x750, sysfn_fresize, sysfn_fresize},
    {0x756, sysfn_flib, no_left},
    {0x75B, needs_left, sysfn_fappend},
    {0x751, needs_left, sysfn_freplace},
    {0x752, sysfn_fread, no_left},
    {0x759, sysfn_fdrop, no_left},
    {0x753, sysfn_frdci, no_left},
    {0x74E, needs_left, sysfn_fstac},
    {0x755, sysfn_frdac, no_left},
    {0x757, sysfn_fhold, no_left},
    {0x71D, needs_left, sysfn_fprops},
    {0x71C, needs_left, sysfn_fcopy},
    {0x718, sysfn_fhist, no_left},
    {0x71B, sysfn_fchk, sysfn_fchk},
    {0x75D, sysfn_quad_xt, sysfn_quad_xt},
    {0x732, needs_left, sysfn_ntie},
    {0x739, needs_left, sysfn_ncreate},
    {0x731, sysfn_nuntie, no_left},
    {0x738, needs_left, sysfn_nerase},
    {0x736, needs_left, sysfn_nrename},
    {0x733, sysfn_nsize, no_left},
    {0x734, needs_left, sysfn_nresize},
    {0x737, sysfn_nread, no_left},
    {0x73A, needs_left, sysfn_nappend},
    {0x735, needs_left, sysfn_nreplace},
    {0x729, needs_left, sysfn_nlock},
    {0x730, sysfn_nxlate, sysfn_nxlate},
    {0x728, map_sysfn, map_sysfn},
    {0x717, sysfn_ninfo, sysfn_ninfo},
    {0x713, sysfn_nexists, no_left},
    {0x714, sysfn_nparts, sysfn_nparts},
    {0x716, sysfn_ndelete, sysfn_ndelete},
    {0x715, sysfn_mkdir, sysfn_mkdir},
    {0x70D, needs_left, sysfn_ncopy},
    {0x70E, needs_left, sysfn_nmove},
    {0x70B, sysfn_quad_c, sysfn_quad_c},
    {0x70C, needs_left, sysfn_dt},
    {0x74A, ap_quad_sh, ap_start_processor},
    {0x76A, ap_quad_sh, ap_start_processor},
    {0x70A, needs_left, sysfn_atx},
    {0x73F, sv_quad_svo, sv_quad_svo},
    {0x740, sv_quad_svc, sv_quad_svc},
    {0x73C, sv_quad_svs, no_left},
    {0x73D, sv_quad_svr, no_left},
    {0x73E, sv_quad_svq, no_left},
    {0x72D, io_quad_at, io_quad_at},
    {0x75E, sysfn_vfi, sysfn_vfi},
    {0x75F, sysfn_size, no_left},
    {0x761, io_quad_vr, no_left},
    {0x762, scr_sr, scr_sr},
    {0x767, sysfn_quad_signal, sysfn_quad_signal},
    {0x764, sysfn_trace, sysfn_trace},
    {0x766, sysfn_stop, sysfn_stop},
    {0x769, sysfn_quad_shadow, no_left},
    {0x76B, io_quad_save, io_quad_save},
    {0x771, io_quad_load, no_left},
    {0x77B, sysfn_cy, sysfn_cy},
    {0x76C, sysfn_refs, no_left},
    {0x76F, sysfn_monitor, sysfn_monitor},
    {0x719, sysfn_profile, sysfn_profile},
    {0x770, sysfn_lock, sysfn_lock},
    {0x76D, sysfn_nl, sysfn_nl},
    {0x76E, sysfn_nc, no_left},
    {0x773, io_quad_nr, no_left},
    {0x777, scr_kl, no_left},
    {0x778, sysfn_ex, no_left},
    {0x779, sysfn_quad_em, no_left},
    {0x77A, sysfn_quad_dl, no_left},
    {0x744, evt_qdq, no_left},
    {0x742, evt_qnq, evt_qnq},
    {0x725, thr_treq, thr_treq},
    {0x726, thr_tput, thr_tput},
    {0x727, thr_tget, thr_tget},
    {0x72A, thr_tsync, no_left},
    {0x72B, thr_tkill, thr_tkill},
    {0x72C, thr_quad_tcnums, no_left},
    {0x77C, io_quad_cr, no_left},
    {0x77E, needs_left, io_quad_arbout},
    {0x77F, needs_left, io_quad_arbin},
};

struct niladic_row {
    unsigned code;
    handler run;
};
constexpr niladic_row niladic_names[] = {
    {0x716, si_quad_lc},
    {0x724, si_quad_si},
    {0x725, si_quad_stack},
    {0x728, si_quad_nsi},
    {0x72B, si_quad_xsi},
    {0x734, si_quad_rsi},
    {0x710, sysfn_alphabet},
    {0x711, sysfn_accounting},
    {0x714, sysfn_digits},
    {0x715, sysfn_error_number},
    {0x717, sysfn_off},
    {0x719, sysfn_terminal_controls},
    {0x71A, sysfn_time_stamp},
    {0x71B, sysfn_workspace_available},
    {0x71E, sysfn_account_name},
    {0x71F, sysfn_file_system_available},
    {0x720, sysfn_fnames},
    {0x721, sysfn_fnums},
    {0x729, sysfn_nnames},
    {0x72A, sysfn_nnums},
    {0x723, sysfn_diagnostic_message},
    {0x726, sysfn_screen_size},
    {0x72C, sysfn_thread_number},
    {0x72D, thr_quad_tnums},
    {0x730, thr_quad_tpool},
    {0x72E, net_current_exception},
    {0x72F, sysfn_null},
    {0x731, sysfn_this},
    {0x732, oo_sysfn_base},
    {0x712, sysfn_atomic_vector},
    {0x51D, sysfn_underscored_alphabet},
    {0x713, sysfn_clear},
    {0x35, exec_stub_no_function},
};

constexpr auto build_niladic_table() {
    std::array<handler, 64> table{};
    for (handler& h : table) h = exec_stub_not_built;
    for (const niladic_row& r : niladic_names) table[r.code & 63] = r.run;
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

constinit const std::array<handler, 64> niladic_table = build_niladic_table();
constinit const std::array<handler_pair, handler_count> handler_table = build_table();
constinit const handler op_sysop_search_start = rx_operator, op_sysop_search_resume = rx_operator_resume;

} // namespace zalvor
