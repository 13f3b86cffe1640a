// Diagnostic messages about compiled functions, futures and what watches a program. What they say is in
// core/errors/message_texts.inc. Workspaces keep the numbers, so none ever changes.
#pragma once

#include <cstdint>

namespace zalvor::why {

enum tool_message : std::uint32_t {
    // Profiling
    timer_change_needs_cleared_data = 632,
    no_timer_in_use,

    // Isolates and futures
    future_has_no_value = 645,
    future_text_alone,
    invalid_assignment_into_isolate,
    isolate_function_is_not_valid,

    // Compiler
    nameclass_changed_since_compilation = 715,
    bytecode_of_previous_version,

    // Development environment
    editor_can_only_be_used_within_session = 683,
};

} // namespace zalvor::why
