#include "program/tables/ibeams/ibeam_extended.h"

#include "arrays/lookup/itix.h"
#include "arrays/lookup/ix.h"
#include "arrays/search/sets.h"
#include "codes/err.h"
#include "codes/handlers.h"
#include "core/idioms/ideval.h"
#include "core/watch/timing.h"
#include "operators/fast/rank_search.h"
#include "operators/key/key_groups.h"
#include "operators/reduce/fold.h"
#include "system/extended/ibx.h"
#include "system/extended/ibx_args.h"
#include "system/ibeam/same_ibeam.h"

#include <algorithm>

namespace zalvor {

namespace {

template <auto run, auto... arguments> action with() { return run(arguments...); }
template <std::uint8_t& switches> action switch_byte() { return ibx_switch_byte(switches); }

action do_nothing() { return action::act_none; }
action give_empty() { return give(pock_empty_numeric()); }
action switch_timing() {
    si_timing_mode = ibx::right().selector();
    return action::act_none;
}

using enum hash_variant;

struct extended_service {
    std::int32_t number;
    handler run;
    std::int32_t last = number; // of several that mean the same
};
constexpr extended_service extended_services[] = {
    {9001, ibx_rowmatch},
    {9002, ibx_rowmatch_by_index},
    {9003, ibx_select_major_cells},
    {9004, ibx_bool_copy_bits},
    {9005, ibx_select_last_axis},
    {9006, ibx_bool_index_of, 9007},
    {9008, ibx_bool_select_major_cells},
    {9009, ibx_bool_select_last_axis},
    {9010, ibx_box_items},
    {9011, ibx_unbox_items},
    {9012, ibx_fill_copy_probe},
    {9013, ibx_bool_not},
    {9014, ibx_bool_plus_scan},
    {9015, ibx_int16_member},
    {9016, ibx_byte_reverse},
    {9017, ibx_count_not_below_first},
    {9018, ibx_sorted_index_of},
    {9019, ibx_index_by_lists},
    {9020, ibx_count_greater, 9021},
    {9022, ibx_vectors_to_columns},
    {9023, ibx_matrix_transpose},
    {9024, ibx_float_sum},
    {9025, ibx_float_plus_scan},
    {9026, ibx_float_matrix_product},
    {9027, ibx_bool_member},
    {9028, ibx_bool_set_by_table},
    {9029, ibx_index_of_small, 9031},
    {9032, ibx_value_counts},
    {9033, ibx_int8_to_boolean},
    {9034, ibx_small_unique},
    {9035, ibx_bool_index, 9038},
    {9039, ibx_index_generator},
    {9040, ibx_byte_copy},
    {9041, ibx_select_by_coordinates},
    {9042, ibx_squeeze},
    {9043, ibx_bool_times_scalar},
    {9045, ibx_block_sums_at_offset},
    {9048, ibx_int32_double},
    {9049, ibx_sliding_windows},
    {9052, ibx_item_types},
    {9053, ibx_key_distinct_counts, 9054},
    {9055, do_nothing},
    {9056, ibx_mask_times},
    {9057, ibx_min_max_variants},
    {9058, ibx_int32_max_or},
    {9059, ibx_small_int_min},
    {9060, ibx_int8_min},
    {9061, ibx_items_catenable},
    {9062, ibx_int32_hash_ops},
    {9063, ibx_mix},
    {9064, ibx_pattern_fill},
    {9065, with<ibx_int_inner_product, ibx_product::count_equal>},
    {9066, with<ibx_int_inner_product, ibx_product::count_not_above>},
    {9067, with<ibx_int_inner_product, ibx_product::any_equal>},
    {9068, with<ibx_int_inner_product, ibx_product::any_not_above>},
    {9069, ibx_byte_match},
    {9070, with<ibx_bool_assign_by_table, false>},
    {9071, with<ibx_bool_assign_by_table, true>},
    {9072, with<ibx_bool_assign_direct, false>},
    {9073, with<ibx_bool_assign_direct, true>},
    {9074, ibx_reshape_scalar_words},
    {9075, ibx_reshape_scalar_memset},
    {9078, ibx_enclose_cells},
    {9079, ibx_masked_int8_sum},
    {9086, ibx_counting_sort},
    {9087, ibx_counting_grade},
    {9088, give_empty},
    {9090, ibx_min_max},
    {9104, ibx_int32_member},
    {9110, ibx_int32_self_index},
    {9111, ibx_int32_hash_table},
    {9112, ibx_int8_histogram},
    {9113, ibx_int8_from_histogram},
    {9114, ibx_int32_without_scalar},
    {9115, ibx_int32_member},
    {9116, ibx_nub_sieve},
    {9120, ibx_equal_count, 9125},
    {9130, ibx_equal_count, 9135},
    {9170, with<ix_cells_index_of, usual>},
    {9171, with<ix_cells_hash_table, usual>},
    {9174, with<ix_cells_index_of, portable>},
    {9175, with<ix_cells_hash_table, portable>},
    {9180, with<ix_rows_index_of, usual>},
    {9181, with<ix_rows_hash_table, usual>},
    {9182, with<ix_rows_index_of, crc>},
    {9183, with<ix_rows_hash_table, crc>},
    {9184, with<ix_rows_index_of, portable>},
    {9185, with<ix_rows_hash_table, portable>},
    {9186, ix_rows_column_info},
    {9191, ibx_reduce_shortcut_switch},
    {9200, with<itix_index_of, itix_operation::index_of, usual>},
    {9201, with<itix_index_of, itix_operation::index_of, crc>},
    {9202, with<itix_index_of, itix_operation::index_of, portable>},
    {9210, with<itix_index_of, itix_operation::hash_table, usual>},
    {9211, with<itix_index_of, itix_operation::hash_table, crc>},
    {9212, with<itix_index_of, itix_operation::hash_table, portable>},
    {9220, with<itix_index_of, itix_operation::row_hashes, usual>},
    {9221, with<itix_index_of, itix_operation::row_hashes, crc>},
    {9222, with<itix_index_of, itix_operation::row_hashes, portable>},
    {9230, with<itix_index_of, itix_operation::plan, usual>},
    {9231, with<itix_index_of, itix_operation::plan, crc>},
    {9232, with<itix_index_of, itix_operation::plan, portable>},
    {9302, do_nothing, 9314},
    {9400, switch_timing},
    {9401, si_tokeniser_timing},
    {9501, ibx_max_by_type_pair},
    {9502, ibx_bool_plus_bool},
    {9503, ibx_mask_times_wide},
    {9600, ibx_grade_kernel_test},
    {9601, ibx_small_range_grade_test},
    {9603, ibx_identity_grade_test},
    {9604, ibx_index_narrow_test},
    {9606, switch_byte<key_tuning_switches>},
    {9607, switch_byte<rank_tuning_switches>},
    {9608, switch_byte<idiom_tuning_switches>},
    {9609, switch_byte<itix_tuning_switches>},
    {9630, same_unique},
    {9632, same_unique_model},
};
static_assert(std::ranges::is_sorted(extended_services, {}, &extended_service::number), "they are found by bisection");

} // namespace

action ibx_dispatch(std::int32_t number) {
    const auto is_array = [](const slot& s) { return s.is_pocket() && s->is_array(); };
    if (!is_array(reg.right) || (reg.left && !is_array(reg.left))) err_signal(err::domain);
    const auto row = std::ranges::lower_bound(extended_services, number, {}, &extended_service::last);
    if (row == std::end(extended_services) || row->number > number) err_signal(err::domain);
    return row->run();
}

} // namespace zalvor
