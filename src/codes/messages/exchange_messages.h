// Diagnostic messages about data and functions that come from elsewhere.
#pragma once

#include <cstdint>

namespace zalvor::why {

enum exchange_message : std::uint32_t {
    // Data exchange
    array_is_of_later_version = 618,
    read_function_met_end_of_file,
    read_function_returned_error,
    write_function_terminated_early,
    write_function_returned_error,
    array_cannot_be_serialised,
    incoming_array_is_invalid,
    namespace_is_not_self_contained,
    attempt_to_pass_complex_array,
    decf_will_not_fit_into_double,
    function_too_old_to_convert,
    oo_namespace_cannot_be_serialised,
    gui_object_cannot_be_serialised,
    complex_arrays_are_set_off,

    // Data compression
    compression_invalid_left_argument = 634,
    invalid_compression_library,
    compression_library_takes_no_level,
    data_too_long_for_selected_compressor,
    compression_invalid_right_argument,
    invalid_compressed_data,
    compressed_data_do_not_match_library,
    compression_library_out_of_memory,
    compression_library_failed,
    compression_invalid_level,
    source_of_scripted_object_is_damaged,

    // Name association
    shared_library_could_not_be_loaded = 577,
    bad_parameter_specification,
    specified_function_could_not_be_found,
    callback_is_not_function,
    callback_is_not_function_name,
    null_pointer_for_text_result,
    earlier_asynchronous_call_still_runs,

    // Core to dizoduv conversion. A dizoduv is a core file that holds a workspace
    invalid_workspace_address_in_core = 280,
    core_holds_workspace_of_wrong_length,
    core_is_of_64_bit_apl,
    problem_with_left_argument,
    problem_with_right_argument,
    core_file_is_empty,
    not_enough_address_space_to_map_core_file,
    not_proper_core_file,
    core_lacks_address_block,
    cannot_extract_workspace_information,
    failed_to_completely_write_new_dizoduv,
    operation_not_allowed_in_post_mortem_mode,
    core_of_unsupported_version,
    core_is_of_32_bit_apl,

    // Word expansion, as a shell does it
    expansion_option_unknown = 649,
    expansion_has_more_than_one_number,
    expansion_number_is_no_single,
    expansion_options_are_not_simple,
    expansion_has_other_number_of_results,
    expansion_text_does_not_convert,
    word_expansion_failed,
    right_argument_not_character,
    element_of_right_argument_not_vector,
};

} // namespace zalvor::why
