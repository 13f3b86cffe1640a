// Saving the active workspace, which stays as it is. Every failure is a refusal, and leaves the file as it was.
#pragma once

#include "files/workspace/image/image_file.h"
#include "system/names/linemarks.h"

namespace zalvor {

enum class saving {
    workspace,    // with its stack; without ⎕SE
    resumable,    // with its stack; when it is loaded, the running statement goes on
    names,        // the global values only
    with_session, // the workspace, its stack and ⎕SE
    only_session, // ⎕SE alone, as a workspace
    session_file, // likewise, as the file with which sessions start
};

struct save_report {
    std::optional<cleared_marks> cleared; // marks on lines, if the workspace asks for that
    workspace_content content;
};
save_report wsfile_save_request(saving what, const std::string& path, overwriting allowed = overwriting::workspaces);

std::u32string wsfile_session_name(std::u32string_view name); // the usual extension of session files is added
void wsfile_save_session(std::u32string_view name);           // under that name
inline std::string wsfile_damaged_session; // what stands there is kept before a session is saved under that path

} // namespace zalvor
