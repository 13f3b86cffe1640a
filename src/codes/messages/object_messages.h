// Diagnostic messages about objects: of forms, of other programs, of .NET. What they say is in
// core/errors/message_texts.inc. Workspaces keep the numbers, so none ever changes.
#pragma once

#include <cstdint>

namespace zalvor::why {

enum object_message : std::uint32_t {
    // GUI
    gui_text_in_two_parts = 114,
    bad_property_at_position,
    font_specifier_must_be_text_or_ref,
    rtftext_must_be_vector_of_8_bit_characters,
    dq_object_belongs_to_other_thread,
    invalid_gui_property_name,
    character_array_expected_at_position,
    number_or_icon_expected_at_position,
    object_does_not_fit_type_of_file,
    object_does_not_take_property,
    object_name_is_too_long,
    event_names_unknown_object_or_event,
    object_could_not_be_created,
    incompatible_comctl32_dll_is_loaded,
    specified_file_is_of_wrong_type,
    mdi_child_limit_reached,
    scroll_property_out_of_range,
    cannot_clone_gui_namespace,
    cannot_exclusively_lock_clipboard,

    // OLE
    ole_text_alone = 604,
    clsid_is_not_in_valid_format,
    cannot_resolve_name_to_clsid,
    server_has_no_class_factory,
    server_has_no_type_library,
    server_has_no_running_instance,
    server_gives_no_idispatch,
    ole_out_of_memory,
    ole_object_not_created,
    property_needs_indexers,
    server_gives_no_iunknown,
    cannot_set_readonly_property,
    cannot_convert_type_of_argument,
    result_of_object_call_not_saved,

    // .NET interface
    net_object_gives_only_idispatch = 148,
    net_exception_occurred,
    net_framework_lacks_function,
    type_has_no_constructors,
    cant_fork_with_active_bridge,
    array_of_refs_required,

    // Data binding
    binding_types_cannot_be_redefined = 658,
    databound_name_is_too_long,
    databound_array_keeps_its_rank,
    databound_matrix_keeps_its_columns,
    databound_array_has_rank_above_two,
};

} // namespace zalvor::why
