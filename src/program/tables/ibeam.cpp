#include "system/ibeam/ibeam.h"
#include "codes/messages.h"
#include "system/distributions/random_dist.h"
#include "system/matrices/factorise.h"

#include "arrays/cat.h"
#include "arrays/lookup/itix.h"
#include "arrays/search/hashedarray.h"
#include "codes/err.h"
#include "codes/handlers.h"
#include "core/doors/isolates.h"
#include "core/doors/triggers.h"
#include "core/errors/status_output.h"
#include "core/functions/fnattr.h"
#include "core/parse.h"
#include "core/quadsym.h"
#include "core/siwalk.h"
#include "core/threads/futures.h"
#include "core/threads/queries.h"
#include "data/exchange/clipboard_values.h"
#include "data/json/json.h"
#include "data/regex/ss.h"
#include "data/serial/serialise_ibeam.h"
#include "data/source/source_kind.h"
#include "data/source/source_links.h"
#include "data/zip.h"
#include "dotnet/bridge/net_call.h"
#include "files/bound/bound_options.h"
#include "files/component/qfile.h"
#include "files/native/pff.h"
#include "files/native/quadmap.h"
#include "files/workspace/ext_ws.h"
#include "files/workspace/wsfns.h"
#include "gui/graphics/images/image_classes.h"
#include "gui/grid/grid_class.h"
#include "gui/objects/object_focus.h"
#include "gui/objects/object_inherit.h"
#include "gui/objects/object_members.h"
#include "gui/windows/coords.h"
#include "ide/documents/edit_services.h"
#include "ide/frame/session_ibeams.h"
#include "ide/help/help_topics.h"
#include "ide/language_bar/bar_items.h"
#include "ide/remote/link_commands.h"
#include "ide/remote/link_start.h"
#include "memory/values/fsup.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "memory/values/unshare.h"
#include "native/na_bind.h"
#include "operators/op.h"
#include "operators/variant.h"
#include "platform/process.h"
#include "program/crash/dump_marker.h"
#include "program/tables/ibeam_extended.h"
#include "program/tables/vocabulary.h"
#include "remote/sockets/heap_map.h"
#include "runtime/syserror.h"
#include "runtime/text/utf.h"
#include "session/channels.h"
#include "session/colouring/colour_codes.h"
#include "session/colouring/source_check.h"
#include "session/commands/command.h"
#include "session/completion/auto_complete.h"
#include "session/editor/lineedit.h"
#include "session/io.h"
#include "spaces/space.h"
#include "spaces/sysvars/quadvar.h"
#include "system/datarep.h"
#include "system/dates/dtformat.h"
#include "system/dates/quadts.h"
#include "system/ibeam/bc_ibeam.h"
#include "system/ibeam/facc_selfcheck.h"
#include "system/ibeam/feature.h"
#include "system/ibeam/ibeam_code.h"
#include "system/ibeam/ibeam_heap.h"
#include "system/ibeam/ibeam_inspect.h"
#include "system/ibeam/memory3.h"
#include "system/ibeam/same_ibeam.h"
#include "system/measure/xref.h"
#include "system/names/space_services.h"
#include "system/names/textforms.h"
#include "system/quadcase.h"
#include "system/sysfns.h"

#include <algorithm>

namespace zalvor {

namespace {

action nothing_found() { return give(pock_bool_zero()); }

action forget_bound_program() {
    bind_release();
    return give(pock_bool_zero());
}

action called_without_left() { return give(exec.modes.monadic_call ? pock_bool_one() : pock_bool_zero()); }

std::int32_t first_item() { return pock_item_int(reg.right.get(), 0, 0); }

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
action execute_outside() { return si_execute(execute_mode::outer_context); } // in the scope that lies ⍺ levels out

action run_command() {
    pock_require_array(reg.right);
    if (!reg.right->is_character()) err_signal(err::domain);
    const std::u32string command = pock_to_u32(reg.right.get());
    if (!command.starts_with(U')')) err_signal(err::domain, why::invalid_right_argument);
    return give(cmd_capture_output(command));
}

action reference_count() { return give(pock_from_u64(reg.right.is_pocket() ? reg.right->count : 0)); }

action private_copy() {
    reg.result.take(reg.right);
    pock_unshare(reg.result);
    return action::act_none;
}

action clock_reading() { return give(pock_from_float(double(os_steady_time()))); }
action clock_frequency() { return give(pock_from_float(1e7)); }

action fail_on_purpose() { // to see what the report of a broken process holds
    if (const std::int32_t code = first_item()) fatal_syserror(code);
    return action::act_none;
}

action workspace_name() { return give(pock_from_u32str(sysfn_wsid_text())); }

action inverted_table_index_of() { return itix_index_of(itix_operation::index_of, hash_variant::usual); }

action join() { // ⍺,⍵
    if (!reg.left.empty()) return prim_catenate();
    reg.result.take(reg.right);
    return action::act_none;
}

action swap_free_cell() { // an integer that belongs to whoever uses it
    static std::int32_t cell = 0;
    const std::int32_t value =
        pock_require_numeric_singleton(reg.right.value, INT32_MIN, INT32_MAX, why::invalid_right_argument);
    return give(pock_from_int(std::exchange(cell, value)));
}

action prime_factors() {
    return exec_run_apl_source(
        apl_source::prime_factors,
        "{⎕ML ⎕IO←1 ⋄ ⍵{⍵,(⍺÷×/⍵)~1}∊⍵{(0=(⍵*⍳⌊⍵⍟⍺)|⍺)/⍵}¨⍬{nxt←⊃⍵ ⋄ msk←0≠nxt|⍵ ⋄ ∧/1↓msk:⍺,⍵ ⋄ "
        "(⍺,nxt)∇ msk/⍵}⍵{(0=⍵|⍺)/⍵}2,(1+2×⍳⌊0.5×⍵*÷2),⍵}");
}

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

action function_structure() {
    if (!reg.right->is_character()) err_signal(err::domain);
    if (reg.right->rank() > 1) err_signal(err::rank);
    const std::u16string name = pock_to_u16(reg.right.get());
    const int basic = sysfn_name_class(name) / 10;
    const symtab_entry* const entry = ns_lookup_dotted(name);
    const bool is_function = basic == int(name_class::function) || basic == int(name_class::op);
    if (!entry || !is_function || !entry->value.is_pocket() || entry->value->kind() != pocket_class::code_cell)
        return give(pock_from_int(basic));
    return give(structure_of(entry->value));
}

enum valence : std::uint8_t { monadic = 1, dyadic = 2, either = 0, takes_cells = 4, variant_allowed = 8 };
struct service {
    std::int32_t number;
    std::uint8_t arguments;
    handler run;
};
constexpr service services[] = {
    {8, dyadic, inverted_table_index_of},
    {10, monadic, ibeam_code_e_magnitude},
    {16, either | takes_cells, io_hex_pocket_dump},
    {20, monadic, xref_workspace},
    {60, monadic, tok_tokenise_ibeam},
    {85, dyadic, si_execute_with_mode},
    {86, dyadic, execute_outside},
    {88, monadic, run_command},
    {102, monadic | takes_cells, reference_count},
    {127, monadic, ws_scrub_free_memory},
    {150, monadic, map_list_names},
    {160, monadic, ibeam_setting},
    {161, monadic, ibeam_configured_settings},
    {180, monadic, io_quad_cr},
    {181, monadic, ibeam_stored_representation},
    {182, dyadic, ibeam_retype_to_dr},
    {183, monadic, function_structure},
    {200, monadic, sess_colour_source},
    {201, monadic, sess_colour_code_table},
    {210, monadic, clock_reading},
    {211, monadic, clock_frequency},
    {219, dyadic, ibeam_zip_bytes},
    {220, dyadic, ibeam_serialise},
    {300, monadic, private_copy},
    {400, either, bc_ibeam},
    {511, monadic, ibeam_dmx_mode},
    {600, monadic, ibeam_trap_flags},
    {666, either, ibeam_function_as_c},
    {667, monadic, prime_factors},
    {685, dyadic, ibeam_dump_to_core},
    {700, either, iso_ibeam},
    {702, either, fut_ibeam},
    {739, monadic, ibeam_temporary_folder},
    {800, either, ibeam_run_now},
    {801, dyadic, ibeam_nested_parser},
    {819, either, ibeam_case_map},
    {900, either, called_without_left},
    {911, monadic, win_help_url},
    {912, monadic, win_help_table},
    {950, monadic, na_list_libraries},
    {1010, either, io_script_echo_ibeam},
    {1050, dyadic, ibeam_change_switch},
    {1051, monadic, sess_queue_input_lines},
    {1052, monadic, ibeam_line_editor},
    {1111, monadic, scal_par_ibeam_threads},
    {1112, monadic, scal_par_ibeam_min_size},
    {1159, dyadic, io_set_stamps},
    {1200, dyadic | variant_allowed, sysfn_format_date_time},
    {1201, dyadic, sysfn_date_time_ibeam},
    {1234, monadic, ibeam_hex_items},
    {1300, monadic, fail_on_purpose},
    {1301, monadic, si_stack_probe},
    {1400, monadic, ns_single_ref_spaces},
    {1401, monadic, ibeam_previous_space},
    {1500, either, hash_array_ibeam},
    {1739, monadic, ibeam_temporary_names},
    {2000, either, ws_memory_stats},
    {2002, monadic, ws_compact_to},
    {2003, monadic, ibeam_rover_switch},
    {2005, monadic, ibeam_heap_map},
    {2007, monadic, trig_suppress_ibeam},
    {2008, monadic, trig_indexers_ibeam},
    {2020, either, sess_ac_ibeam},
    {2022, monadic, ibeam_refresh_session},
    {2024, either, ibeam_edit_window},
    {2030, monadic, gui_focus_cycle},
    {2031, monadic, ibeam_vocabulary_table},
    {2032, dyadic, img_bitmap_from_bytes},
    {2033, monadic, grid_set_header_style},
    {2034, monadic, win_set_dpi_percentage},
    {2035, monadic, gui_set_pixel_type},
    {2036, monadic, ibeam_show_status_switch},
    {2050, monadic, darith_ibeam_complex_switch},
    {2099, monadic, forget_bound_program},
    {2104, monadic, rt_module_file_name},
    {2106, monadic, nothing_found},
    {2107, monadic, ide_status_echo_ibeam},
    {2108, monadic, ibeam_status_text},
    {2200, monadic, clip_ibeam},
    {2250, monadic, net_bridge_status},
    {2328, monadic, ibeam_drop_typed_ahead},
    {2329, monadic, cmd_options_ibeam},
    {2330, monadic, cmd_count_ibeam},
    {2350, monadic, sess_ac_ibeam_set_user_commands},
    {2400, monadic, ibeam_compiler_switch},
    {2401, monadic, ibeam_expose_root},
    {2410, monadic, sess_langbar_json_ibeam},
    {2450, monadic, weak_ref_new_ibeam},
    {2451, monadic, weak_ref_target_ibeam},
    {2452, monadic, weak_ref_release_ibeam},
    {2453, monadic, weak_ref_list},
    {2454, monadic, weak_ref_clear_ibeam},
    {2456, monadic, ibeam_previous_space},
    {2500, monadic, thr_states_ibeam},
    {2501, monadic, thr_parking_ibeam},
    {2502, monadic, thr_end_servers_ibeam},
    {2503, monadic, thr_interrupt_mask_ibeam},
    {2505, monadic, thr_label_ibeam},
    {2506, monadic, thr_priority_ibeam},
    {2704, monadic, cmd_continue_switch},
    {3002, monadic, ibeam_verify_checksums},
    {3003, monadic, ibeam_default_span},
    {3004, monadic, ibeam_default_checksums},
    {3005, monadic, ibeam_default_journal},
    {3006, monadic, ibeam_default_properties},
    {3008, monadic, ibeam_ignored_file_switch},
    {3009, monadic, ibeam_ignored_file_option},
    {3010, monadic, ibeam_tie_kinds},
    {3317, monadic, ibeam_substitute_user},
    {3320, monadic, ibeam_transaction_id},
    {3321, monadic, ibeam_transaction_touch},
    {3322, monadic, nothing_found},
    {3323, dyadic, ibeam_outside_transaction},
    {3500, either, vimo_ibeam_show_html},
    {3501, either, vimo_ibeam_connected},
    {3502, monadic, vimo_ibeam_link},
    {3503, monadic, vimo_ibeam_msgbox},
    {3504, monadic, vimo_ibeam_user_token},
    {3550, monadic, vimo_ibeam_parse},
    {3551, dyadic, vimo_ibeam_fetch},
    {3552, either, vimo_ibeam_build},
    {3553, monadic, vimo_ibeam_run_message},
    {3554, monadic, vimo_ibeam_raw_fields},
    {3600, monadic, workspace_name},
    {3601, either, sysfn_wsext_candidates},
    {3602, either, sysfn_cfext_candidates},
    {3700, dyadic, pff_make_link},
    {3701, dyadic, pff_make_link},
    {3749, monadic | takes_cells, ibeam_make_cell},
    {4014, monadic, ibeam_process_id},
    {4070, monadic, ibeam_settings_places},
    {4074, monadic, feat_report},
    {4454, either, ibeam_search_state},
    {4455, dyadic, ss_search},
    {5170, either, ws_swap_global_value},
    {5174, monadic, ibeam_list_items_of_file},
    {5175, monadic, ibeam_classify_text},
    {5176, monadic, ibeam_list_file_links},
    {5177, monadic, ibeam_list_linked_items},
    {5178, monadic, ibeam_unlink_item},
    {5179, monadic, ibeam_link_info},
    {5200, dyadic, prim_interval_index_from_grade},
    {5201, dyadic, sysfn_signal_message_ibeam},
    {5977, monadic, ibeam_empty_lengths},
    {7162, dyadic, json_name_convert},
    {7357, either, join},
    {7466, monadic, facc_selfcheck_ibeam},
    {7639, monadic, ibeam_swap_frame_value},
    {8415, monadic, mat_svd_ibeam},
    {8417, monadic, mat_eigen_ibeam},
    {8468, monadic, same_ibeam_hash_bits},
    {8469, monadic, same_ibeam_direct_limit},
    {8659, either, xws_ibeam_8659},
    {8666, either, xws_ibeam_8666},
    {8667, either, xws_save},
    {8668, either, xws_ibeam_8668},
    {8669, either, xws_save},
    {8674, monadic, pock_externalise},
    {8792, dyadic, map_anonymous},
    {8803, monadic, si_stack_with_kinds},
    {8835, monadic, io_turnaround_ibeam},
    {10000, monadic, swap_free_cell},
    {10001, either, ibeam_select_file},
    {11005, monadic, ws_pocket_tree_list},
    {12000, dyadic | variant_allowed, scal_kernel_ibeam},
    {16808, dyadic, dist_sample},
    {25600, monadic, ibeam_int8_display_table},
    {49374, monadic, ibeam_function_info},
    {50100, monadic, si_line_counts},
};

constexpr std::int32_t withdrawn[] = {19,   101,  155,  701,  1060, 1100, 1113, 2040, 3000, 3001, 3007,
                                      3400, 3401, 3402, 3403, 4008, 5046, 7159, 7160, 7161, 16807};
constexpr std::int32_t unsupported[] = {73, 75, 3011, 4000, 4001, 4002, 4007, 4010, 4011, 4012, 4013, 14671, 39000};

// Numbers whose services belong to layers that aren't there yet.
constexpr std::int32_t reserved[] = {
    2010, 2011, 2012, 2014, 2015, 2016, 2017, 2018, 2019, 2023, 2041, 2100, 2101, 2102, 2103, 2105, 2300, 2455, 2520,
};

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
    const std::u16string digits = utf16_from_utf8(std::to_string(number));
    if (holds(withdrawn, number)) err_signal(err::domain, why::i_beam_function_withdrawn, digits);
    if (holds(unsupported, number)) err_signal(err::domain, why::i_beam_function_not_supported, digits);
    if (holds(reserved, number)) err_signal(err::nonce);
    err_signal(err::domain, why::invalid_i_beam_function_selection);
}

} // namespace zalvor
