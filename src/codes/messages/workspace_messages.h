// Diagnostic messages about workspaces that are saved, loaded and copied. Their numbers are those of their texts in
// core/errors/message_texts.inc, and never change.
#pragma once

#include <cstdint>

namespace zalvor::why {

enum workspace_message : std::uint32_t {
    // Load and save
    windows_are_open = 717,
    variables_are_shared,
    session_namespace_has_external_connection,
    in_session_namespace,
    state_indicator_contains_session_namespace,
    ole_clients_are_attached,
    threads_are_running,
    mapped_files_are_present,
    root_is_referenced_by_session_namespace,
    session_namespace_is_referenced_by_root,
    external_calls_are_active,
    there_are_pendent_compiled_functions,
    external_workspace_is_present,
    workspace_file_exists,
    file_exists_and_is_no_workspace,
    workspace_file_not_created,
    open_file_limit_has_been_reached,
    workspace_write_failed,
    workspace_not_found,
    file_is_no_workspace,
    workspace_too_large,
    session_object_shares_variable,
    insufficient_resources,
    workspace_is_of_later_version,
    cannot_load_conference_edition_workspace,
    workspace_of_other_architecture = 743,
    dm_references_session_namespace = 746,
    post_mortem_workspace_is_loaded = 749,
    post_mortem_workspace_must_stay,
    post_mortem_workspace_cannot_be_saved,
    external_workspace_already_exists,
    workspace_load_failed = 754,
    name_not_found,
    name_not_copied,
    workspace_predates_version_11_0,
    workspace_references_externalised_data,
    workspace_needs_64_bit_version,
    workspace_stack_is_of_old_version,
    workspace_was_saved_by_another_session = 817,

    // External workspace
    needs_64_bit_vurevav_edition = 663,
    unexpected_data = 665,
    filename_should_be_vector,
    left_argument_should_be_slot_identifier,
    monadic_use_needs_empty_vector,
    slot_and_file_name_expected,
    vector_of_file_names_expected,
    more_filenames_than_are_supported,
    existing_files_not_unloaded,
    list_of_names_contains_invalid_name,
    list_of_names_must_be_vectors_or_matrix,
    list_of_names_must_be_character,
    no_memory_statistics,
    too_many_memory_statistics,
    external_workspace_unusable,
    external_workspace_at_unsuitable_address,
    external_workspace_failed_to_map,
    other_external_workspace_already_loaded,
    external_workspaces_failed_to_initialize,

    // A session that a remote editor has started
    disabled_in_this_environment = 761,

    // Externalise data
    refs_are_not_allowed,

    // The stack
    too_many_calls_inside_each_other = 818,
};

} // namespace zalvor::why
