// The services from 9000⌶ on, for code that knows how its arrays are stored: each does a primitive's work for
// particular element types, and refuses others. Where several numbers once stood for several ways to write one loop,
// they keep their demands and share the loop.
#pragma once

#include "codes/action.h"

namespace zalvor {

// Selection and rearrangement.
action ibx_select_major_cells();
action ibx_bool_select_major_cells();
action ibx_select_last_axis();
action ibx_bool_select_last_axis();
action ibx_bool_index();
action ibx_index_by_lists();
action ibx_index_generator();
action ibx_select_by_coordinates();
action ibx_enclose_cells();
action ibx_byte_reverse();
action ibx_matrix_transpose();
action ibx_sliding_windows();
action ibx_vectors_to_columns();
action ibx_items_catenable();
action ibx_mix();
action ibx_reshape_scalar_words();
action ibx_reshape_scalar_memset();

// Booleans. The first four change their argument where it lies, for all who hold it.
action ibx_bool_copy_bits();
action ibx_bool_set_by_table();
action ibx_bool_assign_by_table(bool value);
action ibx_bool_assign_direct(bool value);
action ibx_bool_index_of();
action ibx_bool_member();
action ibx_bool_not();
action ibx_int8_to_boolean();
action ibx_bool_plus_scan();
action ibx_bool_plus_bool();
action ibx_bool_times_scalar();
action ibx_mask_times();
action ibx_mask_times_wide();
action ibx_masked_int8_sum();

// Searches, counts of values, order.
action ibx_int16_member();
action ibx_int32_member();
action ibx_index_of_small();
action ibx_sorted_index_of();
action ibx_int32_self_index();
action ibx_int32_hash_ops();
action ibx_int32_hash_table();
action ibx_int32_without_scalar();
action ibx_small_unique();
action ibx_nub_sieve();
action ibx_key_distinct_counts();
action ibx_value_counts();
action ibx_int8_histogram();
action ibx_int8_from_histogram();
action ibx_counting_sort();
action ibx_counting_grade();
action ibx_grade_kernel_test();
action ibx_small_range_grade_test();
action ibx_identity_grade_test();
action ibx_index_narrow_test();

// Products, sums and extremes.
enum class ibx_product { count_equal, count_not_above, any_equal, any_not_above };
action ibx_rowmatch();
action ibx_rowmatch_by_index();
action ibx_int_inner_product(ibx_product which);
action ibx_float_matrix_product();
action ibx_count_not_below_first();
action ibx_count_greater();
action ibx_equal_count();
action ibx_float_sum();
action ibx_float_plus_scan();
action ibx_int32_double();
action ibx_block_sums_at_offset();
action ibx_min_max_variants();
action ibx_int32_max_or();
action ibx_small_int_min();
action ibx_int8_min();
action ibx_min_max();
action ibx_max_by_type_pair();

// Storage: types, bytes and words.
action ibx_box_items();
action ibx_unbox_items();
action ibx_fill_copy_probe();
action ibx_pattern_fill();
action ibx_byte_copy();
action ibx_byte_match();
action ibx_item_types();
action ibx_squeeze();

} // namespace zalvor
