// Asks for the file of a workspace, session, log or source.
#pragma once

#include <string>

namespace zalvor {

enum class file_command {
    load,
    xload,
    save,
    copy,
    pcopy,
    drop, // of workspaces
    load_session,
    save_session,
    select_session,
    load_log,
    save_log,
    select_log,
    open_source,
    save_source,
};

struct chosen_file {
    std::u32string name;  // empty: none
    file_command command; // a check box of the dialog may have changed it
    bool checked = false; // that box. For `save`: the caller is to take away all stops, traces and monitors first
};
chosen_file swin_workspace_file_dialog(file_command command, const std::u32string& proposed = {});

void swin_ask_and_post(file_command command); // it runs at the prompt

std::u32string swin_session_file(); // SESSION_FILE, or def.zse in the user's folder

} // namespace zalvor
