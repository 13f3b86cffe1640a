// What a remote editor can ask for. Each command is a row of one table, and its handler answers under the row's own
// reply name. They run whenever windows are served, also between two lines of a running function, and disturb nothing.
#pragma once

#include "codes/action.h"
#include "ide/remote/link_messages.h"

namespace zalvor {

struct link_command {
    std::string_view name;
    void (*run)(const json_value& arguments, const link_command& self) = nullptr; // null: only the session says it
    // Whether what the interpreter is doing is put aside meanwhile, in an exec_context. That is not for commands which
    // press keys or change the thread.
    bool apart = true;

    std::string reply() const { return "Reply" + std::string(name); }
};

void vimo_dispatch_message(std::string_view text);
action vimo_ibeam_run_message(); // 3553⌶: what one message is answered with, the latest text first

using link_handler = void(const json_value&, const link_command&);

// link_session.cpp
link_handler vimo_cmd_execute, vimo_cmd_set_pw, vimo_cmd_can_accept_input, vimo_cmd_interrupt, vimo_cmd_exit,
    vimo_cmd_get_log, vimo_cmd_save_log;
// link_state.cpp
link_handler vimo_cmd_identify, vimo_cmd_subscribe, vimo_cmd_get_engine_state, vimo_cmd_get_si_stack,
    vimo_cmd_get_threads, vimo_cmd_set_thread, vimo_cmd_get_thread_attributes, vimo_cmd_set_thread_attributes,
    vimo_cmd_pause_all_threads, vimo_cmd_get_configuration, vimo_cmd_set_configuration;
// link_names.cpp
link_handler vimo_cmd_get_language_bar, vimo_cmd_get_syntax_information, vimo_cmd_get_help_information,
    vimo_cmd_tree_list, vimo_cmd_get_autocomplete, vimo_cmd_get_value_tip;
// link_documents.cpp
link_handler vimo_cmd_edit, vimo_cmd_fix_function, vimo_cmd_format_code, vimo_cmd_close_window,
    vimo_cmd_get_window_layout, vimo_cmd_set_line_attributes, vimo_cmd_close_all_windows, vimo_cmd_save_changes,
    vimo_cmd_fix_and_close, vimo_cmd_window_key, vimo_cmd_clear_trace_stop_monitor;

} // namespace zalvor
