// What the running session obeys among the user's options. Everybody reads these variables, and nobody the settings
// behind them: those are read together, at the start and whenever the user has changed some.
#pragma once

#include <cstdint>
#include <string_view>

namespace zalvor {

namespace trap_flag {
enum : std::int32_t { no_traps = 1, quiet_while_suspended = 2, affirm_errors_pass = 4 };
}
namespace skip_flag { // lines that the tracer passes over
enum : std::int32_t { empty = 1, comments = 2, declarations = 4 };
}
namespace thread_option {
enum : std::int32_t { auto_refresh = 1, pause_on_error = 2 };
}

// Whole numbers all, since the rows of option_rows.h say what each may be; their usual values are there too.
struct session_options {
    // Source text.
    std::int32_t tab_stops, longest_plain_number, auto_indent, auto_format, add_class_headers;

    // The editor.
    std::int32_t double_click_edit, wrap_search, wrap_search_box, line_editor;
    std::int32_t confirm_close, confirm_fix, confirm_abort, confirm_closeall;
    std::int32_t status_on_edit, toolbars_on_edit, rulers_on_edit, dockable_edit_windows;
    std::int32_t full_script_normal, full_script_suspended; // 0: only functions, 1: everything
    std::int32_t url_highlight;

    // Where windows open, in characters.
    std::int32_t edit_rows, edit_cols; // 0: as many as the session has
    std::int32_t edit_first_x, edit_first_y, edit_offset_x, edit_offset_y;
    std::int32_t trace_first_x, trace_first_y, trace_offset_x, trace_offset_y;

    // The tracer. In vurevav_mode each text stands in a window of its own.
    std::int32_t trace_on_error, trace_level_warn, single_trace, vurevav_mode, vurevav_save_position, session_on_top;
    std::int32_t skip_lines;

    // The session.
    std::int32_t right_alt_types_symbols, auto_pw, keyboard_delay, use_external_help, confirm_session_delete;
    std::int32_t value_tips, value_tip_delay;
    std::int32_t complete, complete_prefix, complete_history, complete_history_size, complete_rows, complete_cols;
    std::int32_t complete_files, complete_input;
    std::int32_t complete_key1, complete_key2, cancel_key1, cancel_key2, common_key, evaluate_key; // hot_key numbers

    // What no page shows.
    std::int32_t trap_flags, thread_flags;
    std::int32_t show_status_on_error; // the Status window comes up by itself
    std::int32_t focus_trace_on_error; // the tracer gets the focus
    std::int32_t highlight_matches;    // all that a search would find in an editor
};
extern session_options cfg_options; // the usual values until they have been read

void cfg_load_trace_options(); // all of them, anew

// Where traced calls share a frame, one window for each thread is enough: the user chooses the level there.
inline bool cfg_has_one_tracer() { return cfg_options.single_trace || !cfg_options.vurevav_mode; }

inline bool cfg_session_on_top() { return cfg_options.vurevav_mode && cfg_options.session_on_top; }

// Whoever shows what an option changes is told after each reading.
inline void (*cfg_options_changed)() = nullptr;

// For other programs: the answers are result codes.
enum class option_answer { done = 0, unknown = 1, bad_value = 2, not_offered = 3 };
struct named_option {
    option_answer result;
    std::int32_t value = 0;
};
named_option cfg_get_option_by_name(std::string_view name);
option_answer cfg_set_option_by_name(std::string_view name, std::string_view value);

} // namespace zalvor
